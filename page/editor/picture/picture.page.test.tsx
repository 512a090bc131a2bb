/*
 * Renders the editor in a real browser and checks how step pictures are laid out, loaded, marked,
 * replaced and deleted. The layout tests draw SVG pictures of known size and compare measured
 * boxes with them, polling where a picture must first load or a transition must end. The later
 * tests call `handleImageFile` directly or press the buttons, then look at the guide in the hub.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { sampleGuide } from '#model/guide/testing/sample-guide';
import { pretendOpen } from '#page/guides/testing/open-guide';
import { currentHub } from '#page/hub/store';
import { openSteps, renderEditor, stepNamed, svgPicture } from '../testing/render-editor';
import { handleImageFile } from './actions';

const pictures = page.getByRole('img', { name: 'Screenshot for step' });
/**
 * This box includes the zoom, because bounding rectangles are measured after transforms.
 */
const boxOf = (index: number) => pictures.nth(index).element().getBoundingClientRect();
/** Its size without the zoom under the pointer, which may rest where an earlier test file left it. */
const sizeOf = (index: number) => {
  const { clientWidth, clientHeight } = pictures.nth(index).element();
  return { width: clientWidth, height: clientHeight };
};
const target = { guideId: 'guide_1', step: stepNamed('A') };
const goodFile = () => new File([svgPicture()], 'good.svg', { type: 'image/svg+xml' });

test('a small picture keeps its size, and a tall one fits into the window', async () => {
  await renderEditor({
    steps: ['A', 'B'].map((id, frameIndex) => stepNamed(id, { frameIndex })),
    renderedFrames: [svgPicture(60, 40), svgPicture(100, 9000)],
  });
  await expect.poll(() => sizeOf(0).width).toBe(60);
  // The tall picture is limited to 60% of the window's height. The tolerance of one pixel is for
  // `clientHeight`, which is a whole number.
  await expect.poll(() => Math.abs(sizeOf(1).height - innerHeight * 0.6)).toBeLessThan(1);
});

test('a picture is painted only once it has loaded', async () => {
  // Thirty pictures make the page so long that the last one starts far outside the view.
  const steps = Array.from({ length: 30 }, (_, frameIndex) =>
    stepNamed(`${frameIndex}`, { frameIndex }),
  );
  await renderEditor({ steps, renderedFrames: steps.map(() => svgPicture(800, 600)) });
  const last = pictures.last();
  const opacityOf = (picture: typeof last) => getComputedStyle(picture.element()).opacity;
  await expect.poll(() => opacityOf(pictures.first())).toBe('1');
  // This is checked once, without polling: the first picture is already painted, and the last must
  // still be waiting to come near the view.
  expect(opacityOf(last)).toBe('0');
  last.element().scrollIntoView();
  await expect.poll(() => opacityOf(last)).toBe('1');
});

test('the buttons of a small picture do not cover it', async () => {
  await renderEditor({
    steps: [stepNamed('A', { frameIndex: 0, clickPoint: { x: 0.5, y: 0.5 } })],
    renderedFrames: [svgPicture(90, 30)],
  });
  await expect.poll(() => sizeOf(0).width).toBe(90);
  for (const name of ['Edit image', 'Delete image']) {
    // A trial click waits until the button could be clicked and would receive the pointer, but
    // does not press it, so nothing is edited or deleted.
    await page.getByRole('button', { name }).click({ trial: true });
  }
});

test('a click between the buttons of a picture edits it', async () => {
  await renderEditor({
    steps: [stepNamed('A', { frameIndex: 0, clickPoint: { x: 0.5, y: 0.5 } })],
    renderedFrames: [svgPicture(250, 150)],
  });
  await expect.poll(() => sizeOf(0).width).toBe(250);
  const [left, right] = ['Apply focus', 'Ask AI about the image'].map((name) =>
    page.getByRole('button', { name }).element().getBoundingClientRect(),
  );
  // Halfway between two neighbouring buttons, the row that holds them must let the pointer through
  // to the button that covers the picture.
  const middle = ((left?.right ?? 0) + (right?.left ?? 0)) / 2;
  expect(document.elementFromPoint(middle, (left?.top ?? 0) + 9)).toBe(
    page.getByRole('button', { name: 'Edit image' }).element(),
  );
});

test('the click mark stays on its point of a focused picture, at its own size', async () => {
  const picture = svgPicture(200, 100);
  await renderEditor({
    steps: [stepNamed('A', { frameIndex: 0, clickPoint: { x: 0.9, y: 0.2 } })],
    frames: [{ sourceImage: picture, annotations: [], isFocused: true }],
    renderedFrames: [picture],
  });
  // The focus zoom of 1.1 turns 200 by 100 into 220 by 110. Polling waits for its transition to
  // end.
  await expect.poll(() => boxOf(0).width).toBeCloseTo(220);
  const ripple = document.querySelector('.click-ripple');
  // A running animation would change the measured box of the mark.
  for (const animation of ripple?.getAnimations() ?? []) animation.cancel();
  const { x, y, width } = ripple?.getBoundingClientRect() ?? new DOMRect();
  expect(width).toBeCloseTo(40);
  // The mark is 40 wide, so adding 20 to its corner gives its centre. That must lie 0.9 * 220 =
  // 198 from the picture's left edge and 0.2 * 110 = 22 from its top.
  expect(x + 20).toBeCloseTo(boxOf(0).x + 0.9 * 220, 0);
  expect(y + 20).toBeCloseTo(boxOf(0).y + 0.2 * 110, 0);
});

test('a file that only has the name of a picture changes nothing', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  await renderEditor();
  // The declared type passes the check for `image/`, so it is the decoding that must refuse this
  // file.
  await handleImageFile(target, new File(['<html>'], 'fake.png', { type: 'image/png' }));
  await expect.element(page.getByText('Please drop a valid image file')).toBeVisible();
  expect(currentHub().currentGuide?.frames).toEqual([]);
});

test('a file is dropped when another guide has opened while it was read', async () => {
  await renderEditor();
  // Not awaited yet, so that the other guide opens while the file is still being checked.
  const reading = handleImageFile(target, goodFile());
  // Its step is named like the target's, so only the guide's id can keep the picture out.
  const other = sampleGuide({ id: 'other', steps: [stepNamed('A')] });
  pretendOpen(other);
  await reading;
  expect(currentHub().currentGuide).toBe(other);
});

test('deleting a picture offers the ways to a new one; an empty clipboard says so', async () => {
  await renderEditor();
  await handleImageFile(target, goodFile());
  await page.getByRole('button', { name: 'Delete image' }).click();
  await page.getByRole('button', { name: 'Yes, delete' }).click();
  await page.getByRole('button', { name: 'Paste from Clipboard' }).click();
  await expect.element(page.getByText('No image found in clipboard.')).toBeVisible();
  expect(openSteps()[0]?.frameIndex).toBeUndefined();
  // The step loses its reference to the frame, but the frame itself stays in the guide.
  expect(currentHub().currentGuide?.frames).toHaveLength(1);
});
