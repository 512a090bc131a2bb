/*
 * Runs the gallery, the player and the cutting of videos in a browser, with recordings made on the
 * spot from a canvas. Each test renders an editor with a new guide, works it through buttons and
 * keys or calls the operations directly, and then reads the page or the hub. Saving and loading
 * are asynchronous, so many expectations poll. Where a video is cut, a stubbed `desktopApi`
 * supplies `videoTrim`, so these tests cover what happens around a cut and not the cutting itself.
 */
import { beforeAll, expect, onTestFinished, test, vi } from 'vitest';
import { type Locator, page, userEvent } from 'vitest/browser';
import type { GuideVideo } from '#model/guide/guide';
import { handleViewGuide } from '#page/guides/open-guide';
import { handleDeleteVideo, handleReorderVideos } from '#page/guides/operations/videos';
import { currentHub } from '#page/hub/store';
import { NOTHING_LEFT_AFTER_TRIM } from '#page/outside/desktop';
import { mediaFolder } from '#page/outside/testing/media-folder';
import { languageLoaded, setLanguage } from '#page/ui/text/translation';
import { openSteps, renderEditor } from '../testing/render-editor';
import { handleTrimVideo } from './actions';
import { formatStretch } from './labels';

const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
/**
 * Limited to the dialog, because the tiles of the gallery hold video elements as well.
 */
const player = () => document.querySelector<HTMLVideoElement>('[role="dialog"] video');
const openVideos = () => currentHub().currentGuide?.videoFiles ?? [];
let recording: Blob;

/**
 * A red picture that turns blue, written in slices of a fifth of a second like a real recording, so that it states no
 * duration.
 */
async function record(sliceCount: number, width = 320, height = 180): Promise<Blob> {
  const canvas = Object.assign(document.createElement('canvas'), { width, height });
  const context = canvas.getContext('2d');
  const slices: Blob[] = [];
  // Keeps painting, since the stream of a canvas gets new frames only when something is drawn. Of
  // 5 slices, the picture is red while 0, 1 or 2 are there, and blue from the third on.
  const timer = setInterval(() => {
    if (context) context.fillStyle = slices.length < sliceCount / 2 ? '#f00' : '#00f';
    context?.fillRect(0, 0, width, height);
  }, 30);
  const recorder = new MediaRecorder(canvas.captureStream(), { mimeType: 'video/webm' });
  recorder.addEventListener('dataavailable', ({ data }) => {
    // `push` returns the new length, so the recorder stops at exactly the wanted count. Stopping
    // can deliver one more slice, which is kept but does not stop it again.
    if (data.size && slices.push(data) === sliceCount) recorder.stop();
  });
  recorder.start(200);
  // The stop event follows the last data, so the blob below is complete.
  await new Promise((resolve) => recorder.addEventListener('stop', resolve));
  clearInterval(timer);
  return new Blob(slices);
}
beforeAll(async () => {
  recording = await record(5);
});

/**
 * Every call makes a new File of the same bytes. Videos are told apart by object, so a test that
 * cuts one must hold on to the File that it has shown.
 */
const video = (name: string) => new File([recording], name, { type: 'video/webm' });

/**
 * Only the first video has a name; the others show what stands in for a missing one.
 */
function show(...videoFiles: readonly GuideVideo[]) {
  return renderEditor({ id: crypto.randomUUID(), videoFiles, videoNames: ['One'] });
}

test('an unreadable video keeps its place, and a name or a note does not restart the player', async () => {
  await show(video('1.webm'), { stored: 'lost' }, video('3.webm'));
  await button('One').click();
  await userEvent.keyboard('{End} more{Enter}');
  // The first save swaps each file for its stored copy.
  await expect.poll(() => currentHub().lastWrittenGuide?.videoNames).toEqual(['One more']);
  await button('Play: One more').click();
  // From the first video, this wraps round to the last.
  await button('Previous').click();
  await expect.element(page.getByRole('heading', { name: 'Video 3' })).toBeVisible();
  // The buttons still show the state of the first video until the third one has begun to load.
  await expect.poll(() => player()?.readyState).toBeGreaterThan(0);
  // Counts from here on: a reload caused by a note or a new step would fire `loadstart` again.
  const restarted = vi.fn();
  player()?.addEventListener('loadstart', restarted);

  // Escape throws the first note away. The second is still being typed when the next button is
  // clicked, and must be saved all the same.
  await button('No notes').click();
  await userEvent.keyboard('Dropped{Escape}');
  await button('No notes').click();
  await userEvent.keyboard('Kept');
  await button('Add step from frame').click();
  await expect.poll(() => currentHub().lastWrittenGuide?.videoNotes).toEqual(['', '', 'Kept']);
  await expect.poll(() => openSteps().at(-1)?.title).toBe('New Step from Video');
  const picture = currentHub().currentGuide?.renderedFrames.at(-1) ?? new Blob();
  // The frame has the size of the recording, not that of the player on the page.
  expect(await createImageBitmap(picture)).toMatchObject({ width: 320, height: 180 });
  expect(restarted).not.toHaveBeenCalled();
});

/** Chromium sometimes finds the end of a short recording before it reports the metadata, and then just plays it. */
function hideDurationsUntilSeeking() {
  const listening = new AbortController();
  onTestFinished(() => listening.abort());
  // Media events do not bubble, so the document sees them only in the capture phase. That also
  // puts these handlers ahead of any on the element itself.
  const onVideoEvent = (type: string, handle: (target: EventTarget) => unknown) =>
    document.addEventListener(type, ({ target }) => target && handle(target), {
      capture: true,
      signal: listening.signal,
    });
  // An own property hides the real duration of the element, which sends the player down its path
  // of seeking to the end. It must be configurable, so that the handler below can remove it and
  // let the real value show again.
  onVideoEvent('loadedmetadata', (target) =>
    Object.defineProperty(target, 'duration', { value: Infinity, configurable: true }),
  );
  onVideoEvent('seeking', (target) => Reflect.deleteProperty(target, 'duration'));
}

/**
 * Without a mark this is NaN, which is greater than nothing, so a poll goes on waiting.
 */
const valueOf = (mark: Locator | undefined) =>
  Number(mark?.element().getAttribute('aria-valuenow'));

test('the marks settle at the ends of a recording without a duration, and stop at each other', async () => {
  hideDurationsUntilSeeking();
  await show(video('1.webm'));
  await button('Edit').first().click();
  const [start, end] = ['Start', 'End'].map((name) => page.getByRole('slider', { name }));
  await expect.poll(() => valueOf(end)).toBeGreaterThan(0.2);
  // Measuring has run to the end and back: the player rests at 0, and the end mark stands at the
  // duration it found.
  expect(player()).toMatchObject({ paused: true, currentTime: 0, duration: valueOf(end) });
  // Marks at both ends would remove the whole video.
  await expect.element(button('Delete Selection')).toBeDisabled();

  await start?.dropTo(page.getByRole('heading', { name: 'One' }));
  expect(valueOf(start)).toBeGreaterThan(0);
  await expect.element(button('Delete Selection')).toBeEnabled();
  await end?.dropTo(button('Delete video'));
  // The end mark was dropped beyond the start mark and stopped there. The range is now empty,
  // which disables the button again.
  expect(valueOf(end)).toBe(valueOf(start));
  await expect.element(button('Delete Selection')).toBeDisabled();
});

/** The colour in the middle of the player, as the user sees it. */
async function shownColour(): Promise<string> {
  // A screenshot holds what is really painted, which can differ from the frame at the current
  // time.
  const png = await page.screenshot({ element: player() ?? undefined, base64: true, save: false });
  const { body } = await fetch(`data:image/png;base64,${png}`);
  const picture = await createImageBitmap(await new Response(body).blob());
  // The canvas is a single pixel, and the picture is shifted by half its size to bring its middle
  // there: one of 320 by 180 is drawn at -160, -90.
  const context = new OffscreenCanvas(1, 1).getContext('2d');
  context?.drawImage(picture, -picture.width / 2, -picture.height / 2);
  const [red = 0, , blue = 0] = context?.getImageData(0, 0, 1, 1).data ?? [];
  return red > blue ? 'red' : 'blue';
}

test('a recording without a duration opens with its first picture', async () => {
  hideDurationsUntilSeeking();
  // Twelve slices are over two seconds, and the later half is blue. Red therefore proves that the
  // player shows the beginning again after it has measured the end.
  await show(new File([await record(12, 1280, 720)], '1.webm', { type: 'video/webm' }));
  await button('Play: One').click();
  await expect.poll(() => player()?.duration).toBeGreaterThan(1);
  // Gives true while a seek is under way, so 0 is reached only once the player has arrived.
  await expect.poll(() => player()?.seeking || player()?.currentTime).toBe(0);
  await expect.poll(shownColour).toBe('red');
});

test('a stretch is cut only after a question that names it, and Enter does not confirm', async () => {
  // The result is three bytes long, by which the test recognises it below.
  const videoTrim = vi.fn(async () => ({ url: URL.createObjectURL(new Blob(['cut'])), type: '' }));
  hideDurationsUntilSeeking();
  await show(video('1.webm'));
  vi.stubGlobal('desktopApi', { ...mediaFolder, videoTrim });
  await button('Edit').first().click();
  const start = page.getByRole('slider', { name: 'Start' });
  const end = page.getByRole('slider', { name: 'End' });
  await expect.poll(() => valueOf(end)).toBeGreaterThan(0.2);
  start.element().focus();
  await userEvent.keyboard('{ArrowRight}');
  await button('Delete Selection').click();
  const stretch = formatStretch({ start: 0.1, end: valueOf(end) });
  const question = page.getByRole('alertdialog', { name: `Delete "${stretch}"` });
  await expect.element(question).toHaveTextContent('This action cannot be undone.');
  await userEvent.keyboard('{Enter}');
  await expect.element(question).not.toBeInTheDocument();
  // Enter closed the question without a cut, and the marks stay where the user put them.
  expect(valueOf(start)).toBe(0.1);
  expect(videoTrim).not.toHaveBeenCalled();

  await button('Delete Selection').click();
  await button('Yes, delete').click();
  await expect.poll(() => openVideos()[0]).toMatchObject({ size: 3 });
  expect(videoTrim).toHaveBeenCalledWith(expect.objectContaining({ startTime: 0.1 }));
});

/** Starts to cut the first of two videos. Returns the function that ends the cut. */
async function startCut() {
  const first = video('1.webm');
  await show(first, video('2.webm'));
  // The cut hangs on this promise, which leaves the test time to change the guide before it ends.
  const { promise, resolve } = Promise.withResolvers();
  vi.stubGlobal('desktopApi', { ...mediaFolder, videoTrim: () => promise });
  const id = currentHub().currentGuide?.id ?? '';
  const cut = handleTrimVideo(id, first, { start: 0, end: 0.1 });
  return () => {
    resolve({ url: URL.createObjectURL(new Blob(['cut'])), type: 'video/mp4' });
    // Handing back the cut lets the test wait until the video is replaced, and not just until the
    // desktop has answered.
    return cut;
  };
}

test('a cut replaces its own video, although that was moved, stored and read again', async () => {
  const finish = await startCut();
  // So closing the window warns of it.
  expect(currentHub().jobs).toMatchObject([{ title: 'Trimming video...' }]);
  // The video moves from place 0 to 1, and opening the guide again reads it anew. Neither its
  // index nor the original object would find it now.
  await handleReorderVideos(0, 1);
  await handleViewGuide({ id: currentHub().currentGuide?.id ?? '' });
  await finish();
  expect(openVideos()).toMatchObject([
    { name: '2.webm', type: 'video/webm' },
    { name: '1.webm', type: 'video/mp4', size: 3 },
  ]);
});

test('a cut whose video was deleted says so, and replaces no other', async () => {
  const finish = await startCut();
  // "2.webm" moves up to place 0, where a replacement by position would hit it.
  await handleDeleteVideo(0);
  await finish();
  await expect.element(page.getByText('The video was deleted')).toBeVisible();
  expect(openVideos()).toMatchObject([{ name: '2.webm', type: 'video/webm' }]);
});

test("a cut that would leave nothing is refused in the user's language", async () => {
  const only = video('1.webm');
  await show(only);
  setLanguage('es');
  await languageLoaded();
  vi.spyOn(console, 'error').mockImplementation(() => undefined);
  vi.stubGlobal('desktopApi', {
    ...mediaFolder,
    // Rejects with the very marker that `trimFailure` looks for and translates.
    videoTrim: () => Promise.reject(new Error(NOTHING_LEFT_AFTER_TRIM)),
  });
  await handleTrimVideo(currentHub().currentGuide?.id ?? '', only, { start: 0, end: 60 });
  await expect.element(page.getByText('No quedaría nada')).toBeVisible();
  expect(openVideos()).toEqual([only]);
});
