/*
 * Tests the GIF dialog together with its runs, the hub's jobs and notifications, and the preview.
 * The generator and the download are mocks, so a test decides when a file is ready, how it fails
 * and how its download ends. Most tests call `open`, then `startRun`, and settle the promise that
 * it returns. Expectations poll, because the results reach the page and the hub asynchronously.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { DEFAULT_LAYOUT_SETTINGS } from '#model/account/layout';
import { dataUrlOf } from '#page/drawing/data-url';
import { paint } from '#page/drawing/testing/pixels';
import type { ExportedFile, ExportInput } from '#page/export/contract';
import { testExportInput } from '#page/export/testing/test-guide';
import { changeHub, currentHub } from '#page/hub/store';
import type { DownloadEnd } from '#page/outside/desktop';
import { downloadBlob } from '#page/outside/download';
import { pretendSignIn } from '#page/session/testing/sign-in';
import '#page/ui/theme.css';
import { setLanguage } from '#page/ui/text/translation';
import { generateGif } from './generate';
import { GifExportModal } from './GifExportModal';

vi.mock('./generate', () => ({ generateGif: vi.fn() }));
vi.mock('#page/outside/download', () => ({ downloadBlob: vi.fn() }));

/**
 * An exact name keeps a short one such as "Save" from matching a longer label that contains it.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
const gif = (fileName: string): ExportedFile => ({ blob: new Blob(['GIF']), fileName });
const endDownloadsAs = (state: DownloadEnd['state']) =>
  vi.mocked(downloadBlob).mockResolvedValue({ state } as DownloadEnd);

beforeEach(async () => {
  // Also removes what the mocks return, so `endDownloadsAs` has to come after it.
  vi.resetAllMocks();
  localStorage.clear();
  pretendSignIn('anna');
  changeHub({ jobs: [], notifications: [], isFullyAuthenticated: true, view: 'viewer' });
  setLanguage('en');
  endDownloadsAs('completed');
  await page.viewport(1200, 900);
});

/**
 * Closing unmounts the dialog, as a real caller would. The handler can refer to `dialog` before it
 * is assigned, because it runs only after a click.
 */
async function open(changes: Partial<ExportInput> = {}) {
  const input = await testExportInput(changes);
  const dialog = await render(
    <GifExportModal input={input} onClose={() => void dialog.unmount()} />,
  );
  return { input, dialog };
}

/**
 * Submits the options and waits until the generator is called. Returns the arguments of that call,
 * with `resolve` and `reject` to end the run by hand.
 */
async function startRun() {
  const result = Promise.withResolvers<ExportedFile>();
  // The reset forgets earlier calls, so `lastCall` below cannot be that of a previous run. The
  // wait is needed because the options are resolved before the generator gets them.
  vi.mocked(generateGif).mockReset().mockReturnValue(result.promise);
  await button('Generate GIF').click();
  const [input, options, signal] = await vi.waitUntil(
    () => vi.mocked(generateGif).mock.lastCall,
    30_000,
  );
  return { ...result, input, options, signal };
}

test('a cancelled run is stopped and dropped, and the next one exports the same guide', async () => {
  const { input } = await open();
  const first = await startRun();
  await button('Cancel').click();
  const second = await startRun();
  // Each run has its own signal, so cancelling the first leaves the second alone.
  expect([first.signal.aborted, second.signal.aborted]).toEqual([true, false]);
  expect(second.input).toBe(input);
  second.resolve(gif('second.gif'));
  await expect.element(button('Restart')).toBeVisible();
  // The cancelled run still delivers a file, and late. Both saves below must name `second.gif`,
  // which shows that the late file did not replace the one in the preview. The second save also
  // shows that the preview stays open after the first.
  first.resolve(gif('first.gif'));
  await button('Save').click();
  await button('Save').click();
  await expect
    .poll(() => currentHub().notifications.map((entry) => entry.title))
    .toEqual(['Export completed: second.gif', 'Export completed: second.gif']);
});

test.each([
  ['completed', 'success', 'Export completed: a.gif'],
  ['cancelled', 'error', 'Not saved: a.gif'],
] as const)('a run in the background downloads by itself: %s', async (state, status, title) => {
  endDownloadsAs(state);
  await open();
  const run = await startRun();
  await button('Continue in background').click();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  run.resolve(gif('a.gif'));
  await expect.poll(() => currentHub().notifications).toMatchObject([{ status, title }]);
  // The notification offers an action in both cases, and it downloads the file once more: one call
  // by the run and one by the action make two.
  await currentHub().notifications[0]?.action?.run();
  expect(downloadBlob).toHaveBeenCalledTimes(2);
});

test('a run counts as running work until it is cancelled or its file is saved', async () => {
  const jobs = () => currentHub().jobs.map((job) => job.title);
  await open();
  const cancelled = await startRun();
  expect(jobs()).toEqual(['Generating GIF...']);
  await button('Cancel').click();
  await expect.poll(() => cancelled.signal.aborted).toBe(true);
  // The mocked generator does not react to the signal, so the test rejects with the reason of the
  // abort. That ends the job without a notification, unlike other errors.
  cancelled.reject(cancelled.signal.reason);
  await expect.poll(jobs).toEqual([]);
  expect(currentHub().notifications).toEqual([]);

  // A download that stays open until the test ends it shows that the job lasts beyond the
  // generation, up to the end of the download.
  const download = Promise.withResolvers<DownloadEnd>();
  vi.mocked(downloadBlob).mockReturnValue(download.promise);
  const run = await startRun();
  await button('Continue in background').click();
  run.resolve(gif('a.gif'));
  await expect.poll(() => downloadBlob).toHaveBeenCalledOnce();
  expect(jobs()).toHaveLength(1);
  download.resolve({ state: 'completed' } as DownloadEnd);
  await expect.poll(jobs).toEqual([]);
});

test('a file that is finished after a sign-out is downloaded when its user is back', async () => {
  await open();
  const run = await startRun();
  await button('Continue in background').click();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  changeHub({ isFullyAuthenticated: false });
  run.resolve(gif('a.gif'));
  // Lets the pending promise callbacks run first. Without this pause, the next check would pass
  // merely because nothing had happened yet.
  await new Promise((resolve) => setTimeout(resolve));
  expect(downloadBlob).not.toHaveBeenCalled();
  changeHub({ isFullyAuthenticated: true });
  await expect.poll(() => downloadBlob).toHaveBeenCalledOnce();
});

test('a failure returns to the options, and a dialog that goes away stops its run', async () => {
  const { dialog } = await open();
  (await startRun()).reject(new Error('No memory'));
  await expect.element(page.getByText('No memory')).toBeVisible();
  expect(currentHub().notifications).toMatchObject([{ status: 'error', message: 'No memory' }]);
  // The dialog can start another run after a failure. Unmounting it without a click on Cancel has
  // to abort that one as well.
  const { signal } = await startRun();
  await dialog.unmount();
  expect(signal.aborted).toBe(true);
});

test("an own picture hides the controls until the template's design drops it; neither it nor the opacity is stored", async () => {
  const picture = await paint(16, 9, '#ff0000');
  // The template has a picture of its own, so its design differs from the user's choice of
  // `mine.png`.
  const coverPage = {
    ...DEFAULT_LAYOUT_SETTINGS.coverPage,
    contentBackgroundImage: await dataUrlOf(picture),
  };
  await open({ layoutSettings: { ...DEFAULT_LAYOUT_SETTINGS, coverPage } });
  await button('Customize design').click();
  // The fallback only satisfies the type: without a file input, the upload to the body would not
  // bring the picture that is expected below.
  const chooser = document.querySelector('input[accept="image/*"]') ?? document.body;
  await userEvent.upload(chooser, new File([picture], 'mine.png', { type: 'image/png' }));
  await expect.element(button('Silk')).not.toBeInTheDocument();
  expect((await startRun()).options.backgroundImage).toMatchObject({ name: 'mine.png' });
  expect(Object.keys(localStorage).filter((key) => key.startsWith('veldo_bg'))).toEqual([]);

  // The cancelled run leaves the chosen picture in place. Only the switch to the template's design
  // drops it, so the controls are back when the design is customized again.
  await button('Cancel').click();
  await button('Design like the content template').click();
  await button('Customize design').click();
  await expect.element(button('Silk')).toBeVisible();
});

test('the preview shows the file, and a restart loads it again from a new address', async () => {
  await open();
  (await startRun()).resolve({ blob: await paint(40, 30, '#ff0000'), fileName: 'red.gif' });
  // Looks the image up on every call, as a restart replaces the element. Its `naturalWidth` is 0
  // until the file is loaded, so a width of 40 proves that the new address works.
  const image = () => page.getByRole('dialog').element().querySelector('img');
  await expect.element(button('Restart')).toBeVisible();
  await expect.poll(() => image()?.naturalWidth).toBe(40);
  const firstAddress = image()?.src;
  await button('Restart').click();
  await expect.poll(() => image()?.naturalWidth).toBe(40);
  expect(image()?.src).not.toBe(firstAddress);
});
