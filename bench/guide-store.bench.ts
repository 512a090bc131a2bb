import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { openScript } from '../e2e/script-page';

/** How fast a library is listed, and a long guide opened and saved; with the page's longest pause. */
export default async function guideStore(): Promise<void> {
  const profile = await mkdtemp(join(tmpdir(), 'veldo-bench-'));
  const run = async (...calls: string[]) => {
    const { page, close } = await openScript('page/guides/testing/store-load.ts', profile);
    for (const call of calls) console.log(call, await page.evaluate(`script.${call}`));
    await close();
  };
  await run('fill(500, 20)');
  await run('list()', 'list()');
  await run('fill(2000, 30)');
  await run('list()', 'list()', 'openAndSave(200, 300_000)');
  await rm(profile, { recursive: true, force: true });
}
