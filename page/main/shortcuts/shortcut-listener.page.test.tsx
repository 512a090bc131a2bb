/*
 * Checks which key presses run a shortcut. Each case registers one shortcut for the library,
 * renders some content and sends a key press from the button or field in it.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { changeHub } from '#page/hub/store';
import { Dialog } from '#page/ui/overlays/Dialog';
import { listenForShortcuts } from './shortcut-listener';

const ctrl = { ctrlKey: true, key: 'f' };
const button = <button type="button">Here</button>;

// The row with Shift sends a capital "F", which must still match the lower-case key.
test.each([
  ['Ctrl', 'library', ctrl, button, true],
  ['Cmd and Shift', 'library', { metaKey: true, shiftKey: true, key: 'F' }, button, true],
  ['no modifier', 'library', { key: 'f' }, button, false],
  ['another view', 'generating', ctrl, button, false],
  ['a field', 'library', ctrl, <input key="field" />, false],
  [
    'a dialog',
    'library',
    ctrl,
    <Dialog key="dialog" title="Edit">
      {button}
    </Dialog>,
    false,
  ],
] as const)('a shortcut with %s', async (_, view, keys, content, isRun) => {
  const run = vi.fn();
  // The returned function stops the listener, so one case does not hear the keys of the next.
  onTestFinished(listenForShortcuts([{ key: 'f', views: ['library'], run }]));
  changeHub({ view });
  const { container } = await render(content);
  // Unless the event is cancelable, `defaultPrevented` would stay false.
  const event = new KeyboardEvent('keydown', { ...keys, bubbles: true, cancelable: true });
  container.querySelector('button, input')?.dispatchEvent(event);
  // A key press that runs nothing must also keep its default action, such as the browser's own
  // search.
  expect([run.mock.calls.length > 0, event.defaultPrevented]).toEqual([isRun, isRun]);
});
