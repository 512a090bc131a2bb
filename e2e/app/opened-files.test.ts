/*
 * Opens guide files as the operating system does, by starting a second copy of the program with
 * their paths. The running copy has to take them over and show the outcome. The cases follow one
 * another in one session, so the guide imported first is still there when the others are refused.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, onTestFinished, test } from 'vitest';
import { sampleGuide } from '#model/guide/testing/sample-guide';
import { startSignedOut } from '../support/fixture';
import { createPerson } from '../support/person';
import { expectTranslated } from '../support/untranslated';

const folder = mkdtempSync(join(tmpdir(), 'veldo-files-'));
afterAll(() => rmSync(folder, { recursive: true, force: true }));

function writeJson(name: string, content: unknown): string {
  const file = join(folder, name);
  writeFileSync(file, JSON.stringify(content));
  return file;
}

test('guide files opened by the OS wait until the library shows', async () => {
  const { program, page } = await startSignedOut();
  const ann = await createPerson(program, { lang: 'en' });
  onTestFinished(ann.close);
  const guide = sampleGuide({ title: 'From a friend' });
  // Nobody is signed in yet, so the file has to be kept until Ann's library is ready.
  await program.startSecondCopy([writeJson('friend.veld', { guides: [guide], folders: [] })]);
  await ann.signIn();
  await page.getByRole('heading', { name: 'From a friend', level: 1 }).waitFor();
  await expectTranslated(page);

  // This path was never written. The viewer is still open, and the message is looked for after the
  // return to the library.
  await program.startSecondCopy([join(folder, 'gone.veld')]);
  await program.click(page.getByRole('button', { name: 'Back to Library' }));
  await page.getByText('File import failed. gone.veld').waitFor();

  // Two guides in one file make it a backup, which must be refused here. The list therefore keeps
  // the one guide from before.
  await program.startSecondCopy([writeJson('all.veld', { guides: [guide, guide], folders: [] })]);
  const refusal = page.getByRole('alertdialog', { name: 'Backup File Detected' });
  await refusal.getByText('"Import VELDO"').waitFor();
  const list = page.getByRole('list', { name: 'All guides' });
  expect(await list.getByRole('listitem').count()).toBe(1);
});
