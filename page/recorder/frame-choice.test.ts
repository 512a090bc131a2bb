/*
 * Checks which frames supply a step's picture, using small synthetic frames instead of a screen.
 * framesOf turns a list of looks into frames that differ only inside one square, and chooseFrames
 * gets them with a press time and overlays. Expectations compare frames by identity or capture
 * time; two tests also apply the patches and compare pixels.
 */
import { expect, test } from 'vitest';
import type { Overlay } from '#model/capture/records';
import { chooseFrames, type Confidence } from './frame-choice';
import { applyPatches, type FrameCopy } from './frame-pixels';

const size = 128;
/**
 * A quarter to three quarters of 128 pixels: from 32 up to but not including 96 on both axes.
 */
const area = { x: 0.25, y: 0.25, width: 0.5, height: 0.5 };
const isInArea = (x: number, y: number) => x >= 32 && x < 96 && y >= 32 && y < 96;
const background = 100;

/** The brightness inside the overlay's area. */
const looks = {
  // Vertical stripes from 200 down to 170, all far from the background of 100, so the square has a
  // visible edge.
  window: (x: number) => 200 - 5 * (x % 7),
  text: (x: number, y: number) => (y > 50 && y < 60 && x > 50 && x < 80 ? 20 : background),
  changed: (x: number) => 10 + 5 * (x % 5),
  /** The window with the same border around other content. */
  camera: (x: number, y: number) =>
    Math.min(x, y) === 32 || Math.max(x, y) === 95 ? 200 - 5 * (x % 7) : x + y,
  letters: (x: number, y: number) => (x % 9 < 4 && y % 7 < 3 ? 60 : 200),
  /** The program has painted over the left part of the window. */
  torn: (x: number, y: number) => (x < 48 ? background : looks.letters(x, y)),
  // One shade unlike the background makes a blank rectangle, whereas the look below blends in and
  // shows no edge.
  unpainted: () => 246,
  empty: () => background,
};
type Look = keyof typeof looks;

/** Frames 33 ms apart, the first at time 0. */
const framesOf = (...sequence: Look[]): FrameCopy[] =>
  sequence.map((look, index) => ({
    data: Uint8Array.from({ length: size * size * 1.5 }, (_, offset) => {
      // Offsets from 16384 on are chroma and give y from 128 to 191, outside the area. The chroma
      // is therefore 100 in every look.
      const [x, y] = [offset % size, Math.floor(offset / size)];
      return isInArea(x, y) ? looks[look](x, y) : background;
    }),
    init: {
      format: 'NV12',
      codedWidth: size,
      codedHeight: size,
      timestamp: 0,
      layout: [
        { offset: 0, stride: size },
        { offset: size * size, stride: size },
      ],
    },
    capturedAt: index * 33,
  }));

/**
 * Gone at 30 ms: the frame at 0 ms still shows it, and the one at 33 ms is the earliest that may
 * replace it.
 */
const window: Overlay = { kind: 'window', area, shownAt: 0, goneAt: 30 };

// The number is the index of the frame that the patch must come from. Two empty frames are waited
// out, so text at index 3 wins; a third makes the emptiness count as real, and index 1 is taken
// although text follows. With no clear frame, the last one is used and the result is doubtful.
test.each<[string, Look[], number, Confidence]>([
  ['takes the first frame without it', ['window', 'text', 'changed'], 1, 'final'],
  ['skips frames that still show it', ['window', 'window', 'text'], 2, 'final'],
  ['skips frames that show it with other content', ['window', 'camera', 'text'], 2, 'final'],
  ['skips frames that show a part of it', ['letters', 'torn', 'text'], 2, 'final'],
  ['skips unpainted frames', ['window', 'unpainted', 'unpainted', 'unpainted', 'text'], 4, 'final'],
  ['skips unpainted frames that blend in', ['window', 'empty', 'empty', 'text'], 3, 'final'],
  ['accepts an area that stays empty', ['window', 'empty', 'empty', 'empty', 'text'], 1, 'final'],
  ['waits while an empty area may get painted', ['window', 'empty'], 1, 'plausible'],
  ['does not wait if no frame shows the window', ['text', 'text'], 1, 'final'],
  ['waits longer while the window is there', ['window', 'window'], 1, 'doubtful'],
])('the patch for the recording window %s', (_title, sequence, source, confidence) => {
  const frames = framesOf(...sequence);
  const choice = chooseFrames(frames, { pressedAt: 10, overlays: [window] });
  expect(choice?.base).toBe(frames[0]);
  expect(choice?.patches[0]?.source).toBe(frames[source]);
  expect(choice?.confidence).toBe(confidence);
});

const areaWithShadow = { x: 0.125, y: 0.125, width: 0.75, height: 0.75 };

test('without a shadow, what is beside the recording window is from before the press', () => {
  const [base, after] = framesOf('window', 'text');
  if (!base || !after) throw new Error('No frames');
  // A dialog beside the window closes.
  for (let y = 40; y < 80; y++) base.data.fill(60, y * size + 10, y * size + 32);
  const overlays = [{ ...window, areaWithShadow }];
  const patches = chooseFrames([base, after], { pressedAt: 10, overlays })?.patches;
  // The larger area begins at x 16 and would wipe out the dialog, which the base shows at x 10 to
  // 31.
  expect(patches).toEqual([expect.objectContaining({ area })]);
});

test('a dialog that the press opens or closes under the recording window is as it was before', () => {
  const [open, opened] = framesOf('window', 'text');
  const [before, unchanged] = framesOf('letters', 'text');
  if (!open || !opened || !before || !unchanged) throw new Error('No frames');
  // The dialog reaches out from under the window.
  for (let y = 40; y < 80; y++) opened.data.fill(60, y * size + 10, y * size + 32);
  const press = { pressedAt: 10, overlays: [window] };
  const sourceOf = (...frames: FrameCopy[]) =>
    chooseFrames(frames, press, undefined, before)?.patches[0]?.source;
  // The dialog changes the surroundings in the later frame, so the older picture is closer to the
  // base. In the next case both match equally, and the later frame stays.
  expect(sourceOf(open, opened)).toBe(before);
  expect(sourceOf(open, unchanged)).toBe(unchanged);
  // The window is slow to go: an older picture of what is under it beats one of the window.
  expect(sourceOf(...framesOf('window', 'window'))).toBe(before);
});

test('the shadow that the system draws around the recording window is patched with it', () => {
  const [base, after] = framesOf('window', 'text');
  if (!base || !after) throw new Error('No frames');
  // A square from 21 to 107, inside the 16 to 112 of areaWithShadow.
  const isShaded = (x: number, y: number) => Math.max(Math.abs(x - 64), Math.abs(y - 64)) < 44;
  for (let y = 0; y < size; y++)
    for (let x = 0; x < size; x++)
      if (isShaded(x, y) && !isInArea(x, y)) base.data[y * size + x] = background - 15;
  const overlays = [{ ...window, areaWithShadow }];
  const patches = chooseFrames([base, after], { pressedAt: 10, overlays })?.patches ?? [];
  const picture = new Uint8Array(base.data.length);
  applyPatches(base, patches, picture);
  expect(picture.filter((value, offset) => value !== after.data[offset])).toHaveLength(0);
});

// The base is the frame at 132 ms, the last before 138. A ripple until 140 leaves 165 as the first
// frame after it, one shown at 135 is not in the base yet, and one that ended at 20 had 112 ms to
// vanish.
test.each<[string, number, number, number[]]>([
  ['that is showing is patched from a frame after it has gone', 0, 140, [165]],
  ['that appeared after the base frame needs no patch', 135, 140, []],
  ['that ended earlier needs no patch', -500, 20, []],
])('a ripple %s', (_title, shownAt, goneAt, sources) => {
  const frames = framesOf(...Array<Look>(7).fill('text'));
  const overlays = [{ kind: 'ripple', area, shownAt, goneAt } as const];
  const choice = chooseFrames(frames, { pressedAt: 138, overlays });
  expect(choice?.patches.map(({ source }) => source.capturedAt)).toEqual(sources);
});

test('the blank square that a ripple left before the press is patched', () => {
  const frames = framesOf('unpainted', 'unpainted', 'text');
  // At 0 ms the ripple has been gone for 350 ms, but the blank square in the base still calls for
  // a patch; index 1 is blank too.
  const overlays = [{ kind: 'ripple', area, shownAt: -900, goneAt: -350 } as const];
  expect(chooseFrames(frames, { pressedAt: 10, overlays })?.patches[0]?.source).toBe(frames[2]);
});

/** Draws a half-faded ripple into the chroma plane. */
function drawRipple({ data }: FrameCopy): void {
  // Chroma has half the resolution, in pairs of bytes, so 2 * x is both the pixel column and the
  // byte offset in the row. The brightness stays as it was: only colour gives the ripple away.
  for (let y = 0; y < size / 2; y++)
    for (let x = 0; x < size / 2; x++)
      if (Math.hypot(2 * x - size / 2, 2 * y - size / 2) < 16)
        data.set([101, 90], size * size + y * size + 2 * x);
}

// With 7 frames drawn, index 7 at 231 ms is the first without a circle. With all 9 drawn there is
// none, and the first frame after 140 ms, at 165, is taken for now.
test.each<[string, number, number, number, Confidence]>([
  ['is patched from the first frame without its circle', 140, 7, 231, 'final'],
  ['is patched although it ended before the press', 20, 7, 231, 'final'],
  ['is waited for briefly, since the circle may belong to the program', 140, 9, 165, 'plausible'],
])('a ripple that is slow to leave the screen %s', (_title, goneAt, drawn, at, confidence) => {
  const frames = framesOf(...Array<Look>(9).fill('text'));
  frames.slice(0, drawn).forEach(drawRipple);
  const overlays = [{ kind: 'ripple', area, shownAt: -500, goneAt } as const];
  const choice = chooseFrames(frames, { pressedAt: 138, overlays });
  expect([choice?.patches[0]?.source.capturedAt, choice?.confidence]).toEqual([at, confidence]);
});

// Frames are at 0, 33 and 66 ms. A press at 65 takes 33, unless a previous press at 40 makes that
// frame too old; then 66 is used. At 200 no frame follows the press, so the choice stays open.
test.each<[string, number, number | undefined, number, Confidence]>([
  ['is the last frame before the press', 65, undefined, 33, 'final'],
  ['is provisional while an earlier frame may be under way', 200, undefined, 66, 'plausible'],
  ['is the first frame when the press came before it', -1, undefined, 0, 'final'],
  ['is not older than the previous press', 65, 40, 66, 'final'],
])('the base %s', (_title, pressedAt, previousPressAt, capturedAt, confidence) => {
  const frames = framesOf('text', 'text', 'changed');
  const choice = chooseFrames(frames, { pressedAt, overlays: [] }, previousPressAt);
  expect([choice?.base.capturedAt, choice?.confidence]).toEqual([capturedAt, confidence]);
});

test('a patch replaces its area in every plane and leaves the rest', () => {
  const [base, source] = framesOf('window', 'text');
  if (!base || !source) throw new Error('No frames');
  source.data.fill(7);
  // Starts as zeros, so finding 100 outside the area proves that the base was copied too.
  const data = new Uint8Array(base.data.length);
  applyPatches(base, [{ area, source }], data);
  const luma = (x: number, y: number) => data[y * size + x];
  // A chroma row serves two pixel rows, while x needs no halving because each pair of bytes covers
  // two columns.
  const chroma = (x: number, y: number) => data[size * size + (y / 2) * size + x];
  for (const plane of [luma, chroma]) {
    expect([plane(32, 32), plane(95, 94)]).toEqual([7, 7]);
    expect([plane(24, 64), plane(64, 104)]).toEqual([background, background]);
  }
});
