/** The page's half of `bench/edit/image-editor.bench.ts`. */
import type { Annotation } from '#model/annotation/annotation';
import { sampleAnnotation as make } from '#model/annotation/testing/sample-annotations';
import { toScreen } from '#model/annotation/view';
import type { Size } from '#model/geometry';
import { busyAnnotations, screenshot } from '#page/drawing/testing/drawing-load';
import { DecodedPictures } from '../canvas/decoded-pictures';
import { startPainting } from '../canvas/painter';
import { loadFrame } from '../loading';
import { performCrop } from '../picture-actions';
import { drag, press } from '../state/pointer';
import { createEditorStore } from '../state/store';

const MOVES = 60;
/**
 * Resolves in the next frame's callbacks, at the place in their order where it was requested.
 */
const nextFrame = () => new Promise(requestAnimationFrame);

async function openEditor({ width, height }: Size, annotations: readonly Annotation[]) {
  // The area is given at once, because fitting a loaded picture needs a size other than zero.
  const store = createEditorStore({ area: { width: 1330, height: 900 } });
  const pictures = new DecodedPictures();
  const canvas = document.body.appendChild(document.createElement('canvas'));
  const stop = startPainting(canvas, store, pictures);
  const frame = { sourceImage: await screenshot(width, height), annotations };
  await loadFrame(store, pictures, { frame }, new AbortController().signal);
  return { store, canvas, stop };
}

/** Milliseconds of work from a move of the pointer to the finished pixels, without the wait for the frame. */
export async function dragTimes(isBusy: boolean): Promise<number[]> {
  const dragged = make('rectangle', [1500, 400, 300, 200]);
  const others = isBusy ? busyAnnotations() : [];
  // The rectangle comes last in drawing order, so it lies above the busy annotations where it is
  // pressed.
  const { store, canvas, stop } = await openEditor({ width: 1920, height: 1080 }, [
    ...others,
    dragged,
  ]);
  // The picture point 1600, 500 lies inside the rectangle, but the pointer functions are given
  // screen points, which depend on the fitted scale.
  const start = toScreen(store.getState().viewTransform, { x: 1600, y: 500 });
  store.update((state) => press(state, start));
  await nextFrame();
  const times = [];
  for (let move = 1; move <= MOVES; move++) {
    // Frame callbacks run in the order of their requests, so these two enclose the painter's.
    const frameStart = nextFrame().then(() => performance.now());
    const moveStart = performance.now();
    // Each position is counted from the start, so the pointer goes 5 px further left every time,
    // 300 px after 60 moves, and no move repeats the one before.
    store.update((state) => drag(state, { x: start.x - 5 * move, y: start.y }));
    const updateTime = performance.now() - moveStart;
    await nextFrame();
    // Reading a pixel back makes the browser finish the drawing, which it could otherwise put off
    // beyond the measured time.
    canvas.getContext('2d')?.getImageData(0, 0, 1, 1);
    const end = performance.now();
    // If the update takes 2 ms, the frame starts at 10 ms and the pixels are ready at 14 ms, this
    // gives 2 + 14 - 10 = 6 ms; the 8 ms of waiting in between are left out.
    times.push(updateTime + end - (await frameStart));
  }
  stop();
  canvas.remove();
  return times;
}

/**
 * Kept between calls, so that loading the frame is paid for by the first call alone.
 */
let cropped: Awaited<ReturnType<typeof openEditor>> | undefined;

/** Crops a 4K frame by a few pixels, this many more times. */
export async function crop(times: number): Promise<void> {
  cropped ??= await openEditor({ width: 3840, height: 2160 }, []);
  const { store } = cropped;
  for (let done = 0; done < times; done++) {
    // Read anew in each round, as every crop starts from the result of the last: 3840 by 2160
    // becomes 3836 by 2156, then 3832 by 2152.
    const { width = 0, height = 0 } = store.getState().history?.current.baseImage ?? {};
    await performCrop(store, { x: 2, y: 2, width: width - 4, height: height - 4 });
    await nextFrame();
  }
}
