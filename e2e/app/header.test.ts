/*
 * Tests the header and what its account menu opens: pins, search, the update banner, the profile
 * and the zoom. Each test starts a program of its own and works through clicks and keys, then
 * waits for the visible result. Positions matter in several steps, because a control that is
 * scrolled away or covered cannot be used as a person would use it.
 */
import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { expect, onTestFinished, test } from 'vitest';
import { startScriptedAi } from '#standin/ai/service';
import { accountButton, recordedSteps, startSignedIn, waitForView } from '../support/fixture';
import { password } from '../support/person';
import { openPicker, pressFinish } from '../support/recorder';

test('pins are dragged and saved; the header slides away, and Ctrl+F brings its search back', async () => {
  const { program, page, openGuide } = await startSignedIn({
    guides: [
      { title: 'Long guide', steps: recordedSteps(3) },
      { title: 'Other guide', steps: [{ title: 'Feed the zebra' }] },
    ],
  });
  await program.click(page.locator('#tutorial-create-new-guide'));
  // The locator is resolved again at each use. Once the first button reads Unpin, the exact name
  // no longer matches it, and the same locator finds the next button to pin.
  const pin = page.getByRole('button', { name: 'Pin', exact: true }).first();
  await program.click(pin);
  // Without this wait the second click could hit the first button again and undo the pin.
  await page.getByRole('button', { name: 'Unpin', exact: true }).waitFor();
  await program.click(pin);
  await program.press('Escape');
  const record = await program.placeOf(page.getByTitle('Record Screen'));
  const blank = await program.placeOf(page.getByTitle('Blank Document'));
  const start = { ...record, x: record.x + 8 };
  // The pointer travels in small steps at both ends: 8 pixels away from the start, then from 4
  // pixels before the target, over it, to 2 pixels past.
  await program.drag(record, start, { ...blank, x: blank.x - 4 }, blank, {
    ...blank,
    x: blank.x + 2,
  });
  await expect.poll(() => page.evaluate('localStorage.pinnedShortcuts')).toBe('["blank","record"]');

  await openGuide('Long guide');
  await page.getByText('Long guide - VELDO').waitFor();
  // The wheel acts on what lies under the pointer, so the pointer first moves down from the header
  // into the guide. Button 5 is one notch downwards.
  await program.run('xdotool', 'mousemove_relative', '0', '200');
  await program.run('xdotool', 'click', '--repeat', '30', '--delay', '20', '5');
  // The account button stands for the whole header. A negative value means that it has left
  // through the top of the window.
  const headerTop = async () => (await accountButton(page).boundingBox())?.y;
  await expect.poll(headerTop).toBeLessThan(0);
  await program.press('ctrl+f');
  await expect.poll(headerTop).toBeGreaterThan(32);
  await program.type('zebra');
  await page.getByRole('option', { name: 'Other guide' }).waitFor();
  await program.press('Down', 'Return');
  await page.getByText('Other guide - VELDO').waitFor();
  // Opening a result must also empty the search field.
  expect(await page.getByPlaceholder('Search guides...').inputValue()).toBe('');

  await program.click(page.getByRole('button', { name: 'Go to home page' }));
  await waitForView(page, 'library');
  await program.press('ctrl+2');
  await waitForView(page, 'viewer');
});

test('the update banner and the undo bar cover no control of the smallest window', async () => {
  // The version is far above the program's own, so the banner has an update to announce.
  const manifest = { version: '99.0.0', downloadUrl: 'https://veldo.example' };
  const server = createServer((_, response) => response.end(JSON.stringify(manifest)));
  // Port 0 lets the system choose a free port, which can be read once the server is listening.
  await once(server.listen(0, '127.0.0.1'), 'listening');
  onTestFinished(() => void server.close());
  const { port } = server.address() as AddressInfo;
  const ai = await startScriptedAi({ VERSION_MANIFEST_URL: `http://127.0.0.1:${port}` });
  onTestFinished(ai.close);
  const { program, page, openGuide, setSmallestWindow } = await startSignedIn({
    env: ai.env,
    guides: [{ title: 'Tea', steps: [{ title: 'Boil' }] }],
  });
  const click = (name: string) => program.click(page.getByRole('button', { name, exact: true }));
  await setSmallestWindow();
  await page.getByText('(99.0.0)').waitFor();
  await openGuide('Tea');
  await click('Change Style');
  await program.click(page.getByRole('menuitem', { name: 'Switch to formal tone' }));
  await page.getByRole('button', { name: 'Undo' }).waitFor();

  // The banner and the undo bar are both showing now. If either lay over one of the next controls,
  // it would take the click and a later step would time out.
  await click('Change Style');
  await program.press('Escape');
  await program.click(page.getByPlaceholder('Search guides...'));
  await click('Back to Library');
  await waitForView(page, 'library');
  expect(await page.getByText('(99.0.0)').isVisible()).toBe(true);
});

test('a user changes name, password and address, and signs in with the new ones', async () => {
  const { program, page } = await startSignedIn();
  await program.click(accountButton(page));
  await program.click(page.getByRole('menuitem', { name: 'My Profile' }));
  // Fills in one section of the profile. The triple click selects the old value of the first
  // field, tabs in `typed` move on to further fields, and the final newline submits.
  async function submit(section: string, typed: string, confirmation: string) {
    await program.click(page.getByRole('button', { name: section, exact: true }));
    await program.click(page.getByRole('dialog').locator('input:visible').first(), { times: 3 });
    await program.type(`${typed}\n`);
    await page.getByText(confirmation).waitFor();
  }
  await submit('Name', 'Zoe', 'Name updated successfully.');
  await expect.poll(() => accountButton(page).textContent()).toBe('Z');
  // The three values are the current password, the new one and its repetition.
  await submit('Password', `${password}\tsecret-2\tsecret-2`, 'Password updated successfully.');
  await submit('Email', 'zoe@firm.example\tsecret-2', 'A verification link has been sent');
  // The confirmation link carries this code, which identifies its page among those that are open.
  const confirmation = await program.page('oobCode=');
  await program.click(confirmation.getByRole('button'));
  await confirmation.getByRole('status').waitFor();
  await confirmation.close();

  // The change has ended the session, so the right password must not be called wrong.
  await program.click(page.getByRole('button', { name: 'Password', exact: true }));
  await program.click(page.getByRole('dialog').locator('input:visible').first());
  await program.type('secret-2\tsecret-3\tsecret-3\n');
  await waitForView(page, 'auth');
  await program.click(page.getByLabel('Email'), { times: 3 });
  // The change to secret-3 was not carried out, so secret-2 still belongs to the new address.
  await program.type('zoe@firm.example\tsecret-2\n');
  await waitForView(page, 'library');
});

test('the zoom outlasts a recording', async () => {
  const { program, page } = await startSignedIn();
  // The zoom of the page scales its device pixel ratio, so one number shows both the step and its
  // survival.
  const zoom = () => page.evaluate(() => devicePixelRatio);
  await program.click(accountButton(page));
  await program.click(page.getByTitle('Zoom +'));
  await expect.poll(zoom).toBeCloseTo(0.99);
  await program.press('Escape');

  await openPicker(program);
  await program.click(page.locator('[data-source^="screen:"]'));
  const recorder = await program.page('view=recorder');
  // Finishing is possible once the button is enabled, so an earlier attempt could be lost.
  await recorder.getByRole('button', { name: 'Finish', disabled: false }).waitFor();
  await pressFinish(program);
  await expect.poll(zoom).toBeCloseTo(0.99);
});
