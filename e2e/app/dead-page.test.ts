import { expect, test } from 'vitest';
import type { Program } from '../support/driver';
import { startSignedOut } from '../support/fixture';

/** Crashes the page, and returns the native dialog that reports it. */
async function crash(program: Program) {
  const page = await program.page('index.html');
  await page.getByTitle('Close').waitFor();
  const devTools = await page.context().newCDPSession(page);
  // A crashed page never replies.
  devTools.send('Page.crash').catch(() => undefined);
  return program.dialog();
}

test('a crashed page can be reloaded', async () => {
  const { program } = await startSignedOut();
  const box = await crash(program);
  expect(box.message).toContain('The page has stopped working.');
  const before = program.output.length;
  await box.answer('Reload');
  // The page logs the sign-in state when it starts.
  await expect.poll(() => program.output.slice(before)).toContain('isLoggedIn: false');
});

test('the window of a crashed page can be closed', async () => {
  const { program } = await startSignedOut();
  const box = await crash(program);
  await box.answer('Close');
  expect(await program.ended()).toBe(0);
});
