/*
 * Runs the image editor inside the real dialog host and checks what happens to a picture when
 * other things change around it. Both tests open a guide, render the host with the full dialog
 * table and start editing through the same function as the editor. The first then swaps the open
 * guide, and the second starts and finishes hiding jobs around a copy to the clipboard.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { sampleAnnotation } from '#model/annotation/testing/sample-annotations';
import { sampleGuide } from '#model/guide/testing/sample-guide';
import { pictureOf } from '#page/drawing/data-url';
import { fill, paint, readPixels } from '#page/drawing/testing/pixels';
import { handleEditFrame } from '#page/editor/image-editing/edit-frame';
import { changeGuide, changeOpenGuide } from '#page/guides/open-guide';
import { pretendOpen } from '#page/guides/testing/open-guide';
import { startTestJob } from '#page/hub/testing/jobs';
import '#page/ui/theme.css';
import { setLanguage } from '#page/ui/text/translation';
import { DialogHost } from './DialogHost';
import { dialogs } from './dialogs';

// With spy, the functions keep their real behaviour but can be observed or replaced one by one, as
// changeGuide is below.
vi.mock('#page/guides/open-guide', { spy: true });

test('the image editor closes with its guide, and its drawing still reaches that guide', async () => {
  setLanguage('en');
  const sourceImage = await paint(400, 300, 'white');
  const annotations = [sampleAnnotation('rectangle', [20, 20, 100, 80])];
  const guide = sampleGuide({
    id: 'drawn',
    steps: [{ id: 'step', title: 'A', description: '', frameIndex: 0 }],
    frames: [{ sourceImage, annotations }],
    renderedFrames: [sourceImage],
  });
  // Applies the change to the guide of this test instead of a stored one, and its result can be
  // read from the mock afterwards.
  const saved = vi.mocked(changeGuide).mockImplementation(async (_, change) => change(guide));
  pretendOpen(guide);
  await render(<DialogHost table={dialogs} />);
  handleEditFrame('step');
  // The editor loads on demand, so the keys must wait until it can take them.
  await expect.element(page.getByRole('button', { name: 'Select All' })).toBeEnabled();
  // Selects the rectangle and moves it one pixel to the right, from x 20 to the 21 expected below.
  await userEvent.keyboard('{Control>}a{/Control}{ArrowRight}');

  pretendOpen(sampleGuide({ id: 'other' }));
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  await vi.waitUntil(() => saved.mock.lastCall, 30_000);
  expect(saved.mock.lastCall?.[0]).toBe('drawn');
  const stored = await saved.mock.settledResults[0]?.value;
  expect(stored).toMatchObject({ frames: [{ annotations: [{ x: 21 }] }] });
});

test('a picture is copied from the image editor only with the blur that was on its way', async () => {
  setLanguage('en');
  const sourceImage = await paint(400, 300, 'white', (context) =>
    fill(context, 'black', { x: 100, y: 100, width: 100, height: 50 }),
  );
  const guide = sampleGuide({
    id: 'blurred',
    steps: [{ id: 'step', title: 'A', description: '', frameIndex: 0 }],
    frames: [{ sourceImage, annotations: [] }],
    renderedFrames: [sourceImage],
  });
  const writeImageToClipboard = vi.fn(async (_dataUrl: string) => true);
  vi.stubGlobal('desktopApi', { writeImageToClipboard });
  onTestFinished(() => void vi.unstubAllGlobals());
  pretendOpen(guide);
  await render(<DialogHost table={dialogs} />);
  handleEditFrame('step');
  const copy = page.getByRole('button', { name: 'Copy Image' });
  const wait = page.getByRole('dialog', { name: 'Waiting for a blur or crop to finish' });
  await expect.element(page.getByRole('button', { name: 'Crop', exact: true })).toBeVisible();

  // One that was drawn on this picture is on it already.
  const own = startTestJob('Blur', { hidesInGuide: guide.id, sparedFrame: 0 });
  // The running job spares frame 0, the one being edited, so this copy must not wait.
  await copy.click();
  await expect.poll(() => writeImageToClipboard).toHaveBeenCalledOnce();
  await own.finish();

  const blurring = startTestJob('Blur', { hidesInGuide: guide.id });
  // The job now spares no frame, so the copy has to wait. Cancelling the wait must drop this copy
  // for good, or the count at the end would be three.
  await copy.click();
  await wait.getByRole('button', { name: 'Cancel' }).click();
  await copy.click();
  await expect.element(wait).toBeVisible();
  const blur = sampleAnnotation('blur', [90, 90, 120, 70]);
  // The blur reaches the guide while its job is still running, and even then nothing may be copied
  // until the job finishes.
  changeOpenGuide((open) => ({ ...open, frames: [{ sourceImage, annotations: [blur] }] }));
  expect(writeImageToClipboard).toHaveBeenCalledOnce();
  await blurring.finish();
  await expect.poll(() => writeImageToClipboard).toHaveBeenCalledTimes(2);
  const [before, after] = await Promise.all(
    writeImageToClipboard.mock.calls.map(([dataUrl]) => readPixels(pictureOf(dataUrl))),
  );
  // The point lies one pixel inside the black area, which starts at 100. The blur covers 10 white
  // pixels around that area, so it mixes white into this corner and the colour can no longer be
  // pure black.
  expect(before?.at(101, 101)).toBe('#000000');
  expect(after?.at(101, 101)).not.toBe('#000000');
});
