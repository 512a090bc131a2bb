import { afterEach, beforeEach, expect, test } from 'vitest';
import { type Program, startProgram } from './driver';

let program: Program;
beforeEach(async () => {
  program = await startProgram();
});
afterEach(() => program?.stop());

/** Lets the page crash, and gives the box that then shows. */
async function crash() {
  const page = await program.page('index.html');
  await page.getByTitle('Close').waitFor();
  const devTools = await page.context().newCDPSession(page);
  void devTools.send('Page.crash').catch(() => {});
  return program.dialog();
}

test('a page that has crashed can be loaded anew', async () => {
  const box = await crash();
  expect(box.message).toContain('The page has stopped working.');
  const before = program.output.length;
  await box.answer('Reload');
  // The page tells at its start who is signed in.
  await expect.poll(() => program.output.slice(before)).toContain('isLoggedIn: false');
});

test('the window of a page that has crashed can be closed', async () => {
  const box = await crash();
  await box.answer('Close');
  expect(await program.ended()).toBe(0);
});
