/*
 * Drives the image editor in a browser to check that a mass crop reaches either all four pictures
 * of a guide or none of them. The setup stores a guide, opens it, shows its first picture in the
 * editor and turns mass crop on. Each case then crops, plays a list of actions and polls the sizes
 * of the stored pictures. The helpers find the guide by the shared `id`, which must be set before
 * any of them runs.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { sampleFrame, sampleGuide } from '#model/guide/testing/sample-guide';
import { pictureSize } from '#page/drawing/pictures';
import { paint } from '#page/drawing/testing/pixels';
import { handleEditFrame } from '#page/editor/image-editing/edit-frame';
import { closeGuide, handleViewGuide } from '#page/guides/open-guide';
import { addOrUpdateGuide, getGuideById } from '#page/guides/store';
import { changeHub, currentHub } from '#page/hub/store';
import { pretendSignIn } from '#page/session/testing/sign-in';
import { ModalHost } from '#page/ui/overlays/ModalHost';
import { answerModal } from '#page/ui/testing/modals';
import '#page/ui/theme.css';
import { setLanguage } from '#page/ui/text/translation';
import { closeWindow } from './closing';
import { DialogHost } from './DialogHost';
import { dialogs } from './dialogs';

const button = (name: string) => page.getByRole('button', { name, exact: true });
const whole = '600 x 400';
let id = '';

/** Of the pictures on disk. A drag ends within a few pixels of its target. */
async function sizes(): Promise<string[]> {
  // Reads from the store and not from the hub, so a crop that is only on screen does not count. A
  // guide that is not found gives an empty list.
  const guide = await getGuideById(id);
  const measured = guide?.frames.map(({ sourceImage }) => pictureSize(sourceImage)) ?? [];
  // A crop that ends at 203 x 98 counts as 200 x 100.
  const round = (length: number) => 10 * Math.round(length / 10);
  return (await Promise.all(measured)).map(
    ({ width, height }) => `${round(width)} x ${round(height)}`,
  );
}

async function drag(tool: string, width: number, height: number): Promise<void> {
  await button(tool).click();
  const canvas = page.getByLabelText('Edit image').last();
  const { clientWidth, clientHeight } = canvas.element();
  // Starts 100 pixels left of and above the centre. A drag of 200 x 100 thus ends 100 pixels right
  // of the centre, at its height.
  const sourcePosition = { x: clientWidth / 2 - 100, y: clientHeight / 2 - 100 };
  const targetPosition = { x: sourcePosition.x + width, y: sourcePosition.y + height };
  await userEvent.dragAndDrop(canvas, canvas, { sourcePosition, targetPosition, steps: 5 });
}

async function massCrop(width: number, height: number): Promise<void> {
  await drag('Crop', width, height);
  await button('Apply Crop').click();
  // The picture in the editor is the first one, so the size of the second shows that the crop has
  // reached the others.
  await expect.poll(async () => (await sizes())[1]).toBe(`${width} x ${height}`);
}

const undo = () => userEvent.keyboard('{Control>}z{/Control}');
const redo = () => userEvent.keyboard('{Control>}y{/Control}');
const save = () => button('Save').click();
const leaveGuide = () => closeGuide('library');

async function blurAll(): Promise<void> {
  await drag('Blur', 100, 50);
  await button('Sí').click();
}

async function saveAndWait(): Promise<void> {
  const picture = () => currentHub().currentGuide?.frames[0]?.sourceImage;
  // Must be read before the click, as the wait below ends once the hub holds a different picture.
  const opened = picture();
  await save();
  // The short interval lets the next action follow almost at once, while the save has only just
  // reached the hub.
  await vi.waitUntil(() => picture() !== opened, { interval: 1 });
}

/** Without a wait for what the program may still do then. */
async function closeProgram(): Promise<void> {
  // Holds the sizes as they are read when the window is told to close. If that never happens it
  // stays undefined, and the comparison at the end fails.
  let left: Promise<string[]> | undefined;
  vi.stubGlobal('desktopApi', { forceWindowClose: () => (left = sizes()) });
  onTestFinished(() => void vi.unstubAllGlobals());
  // Not awaited yet, because the modal has to be answered first.
  const closing = closeWindow();
  await answerModal('confirm');
  await closing;
  expect(await left).toEqual(await sizes());
}

beforeEach(async () => {
  setLanguage('en');
  await page.viewport(1200, 900);
  pretendSignIn('anna');
  changeHub({ isFullyAuthenticated: true });
  const frames = await Promise.all(
    ['white', 'red', 'green', 'blue'].map(async (color) =>
      sampleFrame(await paint(600, 400, color)),
    ),
  );
  // The time in the id keeps the guide of one case apart from that of another.
  id = `guide_${Date.now()}`;
  // Each step shows the frame at its own index, so editing step `s0` opens the first picture.
  const steps = frames.map((_, at) => ({
    id: `s${at}`,
    title: '',
    description: '',
    frameIndex: at,
  }));
  const renderedFrames = frames.map(({ sourceImage }) => sourceImage);
  await addOrUpdateGuide(sampleGuide({ id, userId: 'anna', frames, renderedFrames, steps }));
  await handleViewGuide({ id });
  await render(
    <>
      <DialogHost table={dialogs} />
      <ModalHost />
    </>,
  );
  handleEditFrame('s0');
  await button('Crop').click();
  await page.getByRole('switch', { name: 'Mass crop' }).click();
});

// Each row holds the case's name, the size expected of all pictures, and the actions after a crop
// to 200 x 100. Leaving the guide keeps an unsaved crop, while closing the program after a
// confirmed modal drops it.
test.each([
  ['undone', whole, [undo, save]],
  ['undone and drawn anew', '300 x 200', [undo, () => massCrop(300, 200), save]],
  ['undone, redone and drawn on', '200 x 100', [undo, redo, () => drag('Rectangle', 50, 50), save]],
  ['undone before a blur is looked for', whole, [undo, blurAll]],
  ['undone before the guide is left', whole, [undo, leaveGuide]],
  ['unsaved until the guide is left', '200 x 100', [leaveGuide]],
  ['unsaved when the program is closed', whole, [closeProgram]],
  ['saved just before the program is closed', '200 x 100', [saveAndWait, closeProgram]],
] as const)('a mass crop that is %s leaves all pictures alike', async (_, size, actions) => {
  await massCrop(200, 100);
  // One after the other, since each action builds on what the previous one left: a redo needs the
  // undo before it.
  for (const act of actions) await act();
  await expect.poll(sizes).toEqual([size, size, size, size]);
});
