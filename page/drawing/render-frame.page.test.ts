/*
 * Renders annotated pictures and compares the colours of chosen pixels with exact values. Most
 * tests build a short list of annotations, pass it through `renderOnWhite` and probe the result
 * with `at(x, y)`; the first and the last use the larger sample scene instead. The order of a list
 * matters, since several tests check which annotation ends up on top. The focus test is a round
 * trip: the frame that `applyFocusToFrame` returns is extended and given to
 * `removeFocusFromFrame`.
 */
import { assert, expect, test } from 'vitest';
import type { Annotation } from '#model/annotation/annotation';
import { sampleAnnotation as make } from '#model/annotation/testing/sample-annotations';
import { canRemoveFocus } from '#model/guide/frames/focus';
import { applyFocusToFrame, removeFocusFromFrame } from './focus';
import { renderFrameWithAnnotations } from './render-frame';
import { brokenPicture, paint, readPixels, svg } from './testing/pixels';
import { sampleScene } from './testing/sample-scene';

const RED = '#ef4444';
const WHITE = '#ffffff';
/**
 * Accepts channels from 7d to af, that is 125 to 175, because blurring or averaging gives no exact
 * value to compare with.
 */
const GREY = expect.stringMatching(/^#(7[d-f]|[89a]\w){3}$/);

async function renderOnWhite(...annotations: Annotation[]) {
  const sourceImage = await paint(200, 100, 'white');
  return readPixels(await renderFrameWithAnnotations({ sourceImage, annotations }));
}

test('every type of annotation is drawn in its place, except the click marker', async () => {
  const { size, at, context } = await readPixels(
    await renderFrameWithAnnotations(await sampleScene()),
  );
  expect(size).toEqual([800, 500]);
  // Points lie close to the edges, so a small shift fails: the line is red at x = 301 and the
  // picture is white again at x = 298. The white `clickPoint` pixel shows that the marker was
  // filtered out.
  expect({
    rectangle: [at(17, 60), at(70, 60)],
    circleOfNegativeSize: [at(210, 20), at(210, 60), at(162, 22)],
    line: [at(301, 60), at(298, 60)],
    arrow: [at(450, 63), at(541, 66), at(558, 63)],
    numbering: [at(604, 60), at(602, 30)],
    clickPoint: at(735, 60),
    image: at(70, 240),
    gaussian: [at(220, 210), at(281, 250)],
    pixelate: [at(400, 210), at(461, 250)],
    zoom: [at(633, 250), at(626, 250), at(650, 200), at(601, 201)],
    freehand: [at(70, 380), at(120, 440), at(70, 420)],
  }).toEqual({
    rectangle: [RED, '#999999'],
    circleOfNegativeSize: [RED, '#0000ff', WHITE],
    line: [RED, WHITE],
    arrow: [RED, RED, WHITE],
    numbering: ['#3b82f6', WHITE],
    clickPoint: WHITE,
    image: '#00ff00',
    gaussian: [GREY, GREY],
    pixelate: [GREY, GREY],
    zoom: ['#000000', WHITE, RED, WHITE],
    freehand: [RED, RED, WHITE],
  });
  // Searches a strip of 120 pixels for a zero byte instead of probing one point. Opaque white
  // consists of 255s only, so a zero means that some colour channel is fully dark there.
  const hasInk = (y: number) => context.getImageData(200, y, 120, 1).data.includes(0);
  expect([380, 438, 495].map(hasInk)).toEqual([true, true, false]);
});

test('overlays are one dark layer with holes, over everything else', async () => {
  const { at } = await renderOnWhite(
    make('rectangle', [10, 10, 80, 80], { overlay: true, fill: '#000000' }),
    make('circle', [50, 10, 80, 80], { overlay: true }),
    make('image', [0, 0, 200, 20], { src: await paint(1, 1, '#00ff00') }),
  );
  // The middle point, x = 70, lies in both shapes (10 to 90 and 50 to 130). It must stay clear
  // too, so overlapping holes add up and do not cancel each other. The black fill of the rectangle
  // must not show either.
  expect([at(30, 50), at(70, 50), at(110, 50)]).toEqual([WHITE, WHITE, WHITE]);
  // Outside the holes, 40% of the light is left: 255 becomes 102, or 66 in hex. The green image
  // comes last in the list and is darkened all the same, and the red outline at y = 10 lies on top
  // of it.
  expect([at(170, 50), at(170, 5), at(30, 10)]).toEqual(['#666666', '#006600', RED]);
});

test('embedded pictures keep the order of the list; an SVG is drawn, a broken one left out', async () => {
  const { at } = await renderOnWhite(
    make('image', [0, 0, 100, 100], { src: svg(10, 10, 'blue') }),
    make('image', [0, 0, 200, 100], { src: brokenPicture }),
    make('line', [0, 50, 200, 0]),
    make('image', [150, 0, 50, 100], { src: await paint(1, 1, '#00ff00') }),
  );
  // At x = 175 the green image covers the line, and at x = 50 the line covers the blue one.
  expect([at(50, 20), at(50, 50), at(175, 50)]).toEqual(['#0000ff', RED, '#00ff00']);
});

test('a blur hides what was drawn before it, and not what is drawn after it', async () => {
  const { at } = await renderOnWhite(
    make('line', [0, 30, 200, 0]),
    make('blur', [50, 0, 100, 100]),
    make('line', [0, 70, 200, 0]),
  );
  expect([at(20, 30), at(100, 30), at(100, 70)]).toEqual([RED, WHITE, RED]);
});

test('a shadow falls to the lower right, and not on the next annotation', async () => {
  const { at } = await renderOnWhite(
    make('line', [0, 20, 200, 0], { hasShadow: true }),
    make('line', [0, 70, 200, 0]),
  );
  expect(at(100, 27)).not.toBe(WHITE);
  // Seven pixels below the first line there is a shadow (y = 27); the same distance below the
  // second (y = 77) there must be none.
  expect([at(100, 1), at(100, 77)]).toEqual([WHITE, WHITE]);
});

test('a broken source picture rejects', async () => {
  await expect(
    renderFrameWithAnnotations({ sourceImage: brokenPicture, annotations: [] }),
  ).rejects.toThrow('Failed to load base image for rendering.');
});

test('focusing renders the window, and removing the focus renders what was added to it', async () => {
  const scene = await sampleScene();
  const focused = await applyFocusToFrame(scene, { x: 0.9, y: 0.5 });
  const window = await readPixels(focused.renderedImage);
  // The click at 0.9 of 800 pixels pushes the 600-pixel window to the right edge, so it starts at
  // x = 200. The scene's line at x = 301 is therefore found at 101.
  expect([window.size, window.at(101, 60), window.at(450, 250)]).toEqual([
    [600, 500],
    RED,
    '#000000',
  ]);
  expect(focused.frame.sourceImage.type).toBe('image/jpeg');

  const edited = {
    ...focused.frame,
    annotations: [...focused.frame.annotations, make('line', [400, 450, 50, 0])],
  };
  assert(canRemoveFocus(edited));
  const restored = await removeFocusFromFrame(edited, focused.clickPoint);
  const whole = await readPixels(restored.renderedImage);
  // The line added at x = 400 to 450 in the window moves by 200, to 600 to 650, so 625 hits it.
  // The pixel at x = 17 was outside the window and has to come back.
  expect([whole.size, whole.at(17, 60), whole.at(625, 450)]).toEqual([[800, 500], RED, RED]);
  expect(restored.clickPoint).toEqual({ x: 0.9, y: 0.5 });
});
