/*
 * Captures another window from the editor and checks, by the window manager's stacking order, that
 * the program's main window ends up on top.
 */
import { expect, onTestFinished, test } from 'vitest';
import { Fields } from '../support/fields';
import { startSignedIn } from '../support/fixture';

const guide = { title: 'Print', steps: [{ title: 'First' }] };

test('after a screenshot of a window the editor is in front again', async () => {
  const { program, page, openGuide } = await startSignedIn({ guides: [guide] });
  await openGuide('Print');
  const fields = await Fields.open(program.display);
  onTestFinished(() => fields.close());
  const [main] = await program.windows();
  const inFront = async () => {
    const stacking = await program.run('xprop', '-root', '_NET_CLIENT_LIST_STACKING');
    // The list runs from bottom to top, so its last id is the front window; Number reads the
    // hexadecimal form.
    return Number(/0x\w+$/.exec(stacking.trim())?.[0]);
  };
  await program.run('wmctrl', '-a', 'VELDO');
  // The shortcut would miss the editor if it were pressed before the page has the focus.
  await page.waitForFunction(() => document.hasFocus());
  await program.press('ctrl+shift+i');
  await program.click(page.locator(`[data-source^="window:${fields.xid}:"]`));
  await page.locator('[data-step-card]', { hasText: 'Captured Step' }).waitFor();
  await expect.poll(inFront).toBe(main?.xid);
});
