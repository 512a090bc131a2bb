/*
 * Tests the offer to blur other pictures, the passing on of a crop, and the dialog that applies a
 * crop to several frames. `openEditor` renders the prompt alone around a real store, without a
 * canvas, so the tests draw, zoom and crop by calling the state functions. Where time matters, the
 * clock is replaced only once the prompt is visible, and then moved by hand.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { loadEntry } from '#model/annotation/editor-entry';
import { startHistory } from '#model/annotation/history';
import { sampleFrame, sampleGuide } from '#model/guide/testing/sample-guide';
import { paint } from '#page/drawing/testing/pixels';
import '#page/ui/theme.css';
import { setLanguage } from '#page/ui/text/translation';
import { performCrop } from '../picture-actions';
import { EditorContext } from '../screen/context';
import { press, release } from '../state/pointer';
import { currentEntry } from '../state/state';
import { createEditorStore } from '../state/store';
import { zoomBy } from '../state/view';
import { AutoBlurPrompt } from './AutoBlurPrompt';
import { MassCropModal } from './MassCropModal';

// Stands outside the tests so that the real clock returns even after a failed one.
afterEach(() => vi.useRealTimers());

const size = { width: 400, height: 300 };
const area = { x: 20, y: 10, width: 200, height: 100 };
const button = (name: string) => page.getByRole('button', { name, exact: true });

/**
 * The paragraph "beside" gives the pointer and the focus somewhere to go outside the prompt.
 */
async function openEditor() {
  const entry = loadEntry(sampleFrame(await paint(size.width, size.height, 'white')), size);
  const store = createEditorStore({ history: startHistory(entry) });
  const onAutoBlur = vi.fn();
  await render(
    <EditorContext value={store}>
      <AutoBlurPrompt onAutoBlur={onAutoBlur} />
      <p className="mt-60">beside</p>
    </EditorContext>,
  );
  // Presses at (x, 30) and releases at (x + 50, 60), which gives a blur of 50 by 30. Going through
  // the pointer functions also makes the store offer it, as after a real drag.
  const drawBlur = (x: number) =>
    store.update((state) =>
      release(press({ ...state, activeTool: 'blur' }, { x, y: 30 }), { x: x + 50, y: 60 }),
    );
  return { store, onAutoBlur, drawBlur };
}

test('the offer is for the last blur, on the picture as it is now', async () => {
  const { store, onAutoBlur, drawBlur } = await openEditor();
  drawBlur(30);
  drawBlur(100);
  await performCrop(store, area);
  await button('Sí').click();
  // The second blur began at (100, 30), and the crop moved the origin to (20, 10), so it now lies
  // at (80, 20). Its width of 50 is unchanged.
  expect(onAutoBlur.mock.calls).toMatchObject([[{ x: 80, y: 20, width: 50 }, expect.any(Blob)]]);
  expect(onAutoBlur.mock.lastCall?.[1]).toBe(currentEntry(store.getState())?.baseImage.data);
  await expect.element(button('Sí')).not.toBeInTheDocument();
});

test('the offer ends five seconds after the last change of the view', async () => {
  const { store, drawBlur } = await openEditor();
  drawBlur(30);
  await expect.element(button('Sí')).toBeVisible();
  // The prompt has already started its timer on the real clock. `shouldClearNativeTimers` lets the
  // replaced `clearTimeout` stop that one as well, when the first zoom restarts the wait.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'], shouldClearNativeTimers: true });
  for (const factor of [2, 0.5]) {
    store.update((state) => zoomBy(state, factor));
    // One millisecond short of the limit, twice: 9998 ms pass in all, and the offer survives only
    // if the second zoom has started the wait anew.
    vi.advanceTimersByTime(4999);
  }
  expect(store.getState().offeredBlurId).toBeDefined();
  vi.advanceTimersByTime(1);
  expect(store.getState().offeredBlurId).toBeUndefined();
});

// Each row has a name, a way to hold the prompt and a way to let go of it: the pointer moves away,
// or a click elsewhere takes the focus.
test.each([
  [
    'the pointer is on it',
    () => page.getByText('todos los pasos').hover(),
    () => page.getByText('beside').hover(),
  ],
  ['a button has the focus', () => userEvent.tab(), () => page.getByText('beside').click()],
])('the offer stays while %s, and for five seconds more', async (_, hold, leave) => {
  const { store, drawBlur } = await openEditor();
  drawBlur(30);
  await expect.element(button('Sí')).toBeVisible();
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'], shouldClearNativeTimers: true });
  await hold();
  // A change of the store restarts the timer of a free prompt; while the prompt is held, it must
  // not start one.
  store.update((state) => zoomBy(state, 2));
  vi.advanceTimersByTime(60_000);
  expect(store.getState().offeredBlurId).toBeDefined();
  await leave();
  // The wait begins in full after the release; the minute that passed before does not count.
  vi.advanceTimersByTime(4999);
  expect(store.getState().offeredBlurId).toBeDefined();
  vi.advanceTimersByTime(1);
  expect(store.getState().offeredBlurId).toBeUndefined();
});

test('a crop is passed on only while the switch is on, with the size from just before it', async () => {
  const { store } = await openEditor();
  const onAutoCrop = vi.fn();
  // The switch is still off, so this crop is not passed on, but it does reduce the picture to 200
  // by 100. The second crop must report that size, not the 400 by 300 from the start.
  await performCrop(store, area, onAutoCrop);
  store.update({ isMassCropOn: true });
  await performCrop(store, area, onAutoCrop);
  expect(onAutoCrop.mock.calls).toEqual([
    [{ ...area, originalWidth: 200, originalHeight: 100 }, expect.any(Function)],
  ]);
});

test('the dialog starts with all frames chosen, and cannot apply none', async () => {
  setLanguage('en');
  await page.viewport(1100, 800);
  const frame = sampleFrame(await paint(size.width, size.height, 'white'));
  // The steps run against the frames: step 1 shows frame 2, and step 2 shows frame 1. A mix-up of
  // step numbers and frame indices would therefore be noticed.
  const steps = [2, 1].map((frameIndex) => ({
    id: `s${frameIndex}`,
    title: '',
    description: '',
    frameIndex,
  }));
  const onConfirm = vi.fn();
  await render(
    <MassCropModal
      guide={sampleGuide({ frames: [frame, frame, frame], steps })}
      matchingFrameIndices={[1, 2]}
      cropInfo={{ ...area, originalWidth: size.width, originalHeight: size.height }}
      onConfirm={onConfirm}
      onClose={vi.fn()}
    />,
  );
  await button('Deselect all').click();
  await expect.element(button('Apply Crop')).toBeDisabled();
  await button('Select all').click();
  // Takes out frame 1, which step 2 shows, so that frame 2 is the one left to confirm.
  await page.getByRole('checkbox', { name: 'Step 2' }).click();
  await button('Apply Crop').click();
  expect(onConfirm).toHaveBeenCalledWith([2]);
});
