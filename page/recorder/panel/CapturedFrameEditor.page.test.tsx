/*
 * Drives the recorder's panel in a browser page and checks what editing, deleting and reordering
 * do to the captured frames. Each test paints its frames, lets a helper put them straight into the
 * recorder's state and open the editor, and then works with clicks and keys as a user would. The
 * results are read back from that state, and in two tests also from the desktop calls that a stub
 * has noted.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { sampleAnnotation as make } from '#model/annotation/testing/sample-annotations';
import type { ClickFrame } from '#model/capture/records';
import { paint, readPixels } from '#page/drawing/testing/pixels';
import '#page/ui/theme.css';
import { setLanguage } from '#page/ui/text/translation';
import { PanelController } from './controller';
import { RecordingControlPanel } from './RecordingControlPanel';

const button = (name: string) =>
  page.getByRole('dialog').getByRole('button', { name, exact: true });

async function capture(color: string): Promise<ClickFrame> {
  return {
    frame: await paint(400, 200, color),
    width: 400,
    height: 200,
    clickPoint: { x: 300, y: 100 },
  };
}

async function open(frames: readonly ClickFrame[], shown: number, isPaused = false) {
  const calls: string[] = [];
  // Answers every property with a function that only notes the property's name, so the panel can
  // call whatever desktop method it likes.
  vi.stubGlobal(
    'desktopApi',
    new Proxy({}, { get: (_, name: string) => () => void calls.push(name) }),
  );
  setLanguage('en');
  await page.viewport(1000, 700);
  const panel = new PanelController(null);
  const { recorder } = panel;
  recorder.view.setState({ frames, shown, isPaused, recorderState: 'recording' });
  const screen = await render(<RecordingControlPanel panel={panel} />);
  onTestFinished(async () => {
    await screen.unmount();
    vi.unstubAllGlobals();
  });
  await page.getByRole('button', { name: 'Edit image' }).click({ position: { x: 20, y: 20 } });
  // The editor counts as open once this button can be used. Keys sent earlier could get lost.
  await expect.element(button('Select All')).toBeEnabled();
  // Leaves out the other desktop calls, so that the tests compare just the growing and shrinking
  // of the window.
  const windowCalls = () => calls.filter((name) => name.endsWith('RecordingWindow'));
  return { view: recorder.view.getState, windowCalls };
}

test.each([false, true])(
  'a second edit starts from the clean picture, and the pause state returns to %s',
  async (wasPaused) => {
    const clean = await capture('white');
    // A frame that was edited before: its picture is black, but its source is still the white one.
    // An edit that started from the black picture would show in the pixels read below.
    const edited = {
      ...clean,
      frame: await paint(400, 200, 'black'),
      sourceFrame: clean.frame,
      annotations: [make('rectangle', [20, 20, 100, 80])],
    };
    const { view, windowCalls } = await open([edited], 0, wasPaused);
    expect(view().isPaused).toBe(true);
    // Selects everything and moves it down by 10. The click point goes from y 100 to 110, and the
    // rectangle's top edge from 20 to 30.
    await userEvent.keyboard('{Control>}a{/Control}{Shift>}{ArrowDown}{/Shift}');
    await button('Save').click();
    await expect.poll(windowCalls).toEqual(['expandRecordingWindow', 'shrinkRecordingWindow']);

    const [saved = edited] = view().frames;
    expect(saved.sourceFrame).toBe(clean.frame);
    expect(saved.clickPoint).toEqual({ x: 300, y: expect.closeTo(110) });
    const { at } = await readPixels(saved.frame);
    // The old edge at y 20 is white again and the new one at 30 is red. White at the click point
    // shows that its mark is not painted into the saved picture.
    expect([at(70, 20), at(70, 30), at(300, 110)]).toEqual(['#ffffff', '#ef4444', '#ffffff']);
    expect(view().isPaused).toBe(wasPaused);
  },
);

test('deleting shows the frame before, or else the next, and closes with the last one', async () => {
  const frames = await Promise.all(['red', 'green', 'blue', 'black'].map(capture));
  const { view, windowCalls } = await open(frames, 3);
  async function deleteShown() {
    await button('Delete').click();
    await page.getByRole('button', { name: 'Yes, delete' }).click();
    // Gives the position in the original list, found by identity, so the numbers stay comparable
    // while the recorder's list shrinks. It is -1 when no frame is left.
    return frames.findIndex((frame) => frame === view().frames[view().shown ?? -1]);
  }
  expect(await deleteShown()).toBe(2);
  await button('Previous').click();
  // Previous has gone from blue to green. Deleting green shows red (0), deleting red shows blue
  // (2), which has moved up to the front, and deleting blue leaves nothing (-1).
  expect([await deleteShown(), await deleteShown(), await deleteShown()]).toEqual([0, 2, -1]);
  expect(windowCalls()).toEqual(['expandRecordingWindow', 'shrinkRecordingWindow']);
});

test('a frame dragged along the strip stays shown, with its unsaved changes', async () => {
  const frames = await Promise.all(['red', 'green', 'blue'].map(capture));
  const { view } = await open(frames, 0);
  // Removes the click point of the first frame without saving. The missing point then tells this
  // frame from the other two: after the drag and the save it is the last.
  await userEvent.keyboard('{Control>}a{/Control}{Delete}');
  await button('Mostrar panel lateral').click();
  await userEvent.dragAndDrop(button('Step 1'), button('Step 3'));
  await expect.element(page.getByRole('heading', { name: 'Step 3' })).toBeVisible();
  await button('Save').click();
  await expect
    .poll(() => view().frames.map(({ clickPoint }) => clickPoint?.x))
    .toEqual([300, 300, undefined]);
});
