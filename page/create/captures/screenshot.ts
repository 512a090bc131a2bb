/** Screenshots of a screen, a window or a marked region, as a new step or as the picture of a step. */
import { create } from 'zustand';
import type { ScreenSource } from '#model/capture/records';
import { setStepImage } from '#model/guide/steps/step-images';
import { blankStep, insertPictureStep } from '#model/guide/steps/steps';
import { withTimeout } from '#model/with-timeout';
import { captureVideoFrame } from '#page/drawing/video-frame';
import { changeGuide, changeOpenGuide } from '#page/guides/open-guide';
import { type GuideChange, isOpen } from '#page/guides/saving';
import { closeDialog, openDialog } from '#page/hub/dialogs';
import { setError } from '#page/hub/messages';
import { changeHub } from '#page/hub/store';
import { desktop } from '#page/outside/desktop';
import { openDesktopStream } from '#page/outside/desktop-stream';
import { playShutterSound } from '#page/ui/shutter';
import { currentTranslation } from '#page/ui/text/translation';

/** How long the app's windows need to leave the screen. */
const CLEAR_SCREEN_MS = 150;
const SECOND_MS = 1000;
/** A minimized window can give a stream without frames, while the app's own windows are invisible. */
const FIRST_FRAME_TIMEOUT_MS = 10_000;

export type CaptureTarget =
  | { readonly type: 'insert'; readonly guideId: string; readonly afterStepId: string | undefined }
  | { readonly type: 'update'; readonly guideId: string; readonly stepId: string };

/** The seconds left before a delayed screenshot. */
export const useCountdown = create<number>(() => 0);

let isCapturing = false;

/** Lets the user choose a screen or window, and captures it after `delay` seconds. */
export function handleInitiateCapture(target: CaptureTarget, delay: number): void {
  openDialog('sourcePicker', {
    isQuickScreenshot: true,
    onSelect: (source) => void startCaptureWithSource(source, target, delay),
  });
}

export function startCaptureWithSource(
  source: ScreenSource,
  target: CaptureTarget,
  delay: number,
): Promise<void> {
  return capture(target, async () => {
    // Before the stream opens, so that none of its frames shows the window.
    if (delay === 0) desktop.prepareForCapture();
    const stream = await openDesktopStream(source.id);
    const cancel = new AbortController();
    stream.getVideoTracks()[0]?.addEventListener('ended', () => cancel.abort());
    try {
      if (delay > 0) await countDown(source.id, delay, cancel);
      await wait(CLEAR_SCREEN_MS, cancel.signal);
      return await executeCapture(stream, source.scaleFactor || 1);
    } catch (error) {
      if (cancel.signal.aborted) return undefined;
      throw error;
    } finally {
      for (const track of stream.getTracks()) track.stop();
    }
  });
}

export function handleInitiateRegionCapture(target: CaptureTarget): Promise<void> {
  return capture(target, async () => {
    desktop.prepareForCapture();
    await wait(CLEAR_SCREEN_MS);
    const bytes = await desktop.captureRegion();
    return bytes ? new Blob([bytes], { type: 'image/png' }) : undefined;
  });
}

/** Runs one capture at a time. `takePicture` resolves with undefined if the user cancels. */
async function capture(
  target: CaptureTarget,
  takePicture: () => Promise<Blob | undefined>,
): Promise<void> {
  if (isCapturing) return;
  isCapturing = true;
  try {
    const picture = await takePicture().finally(() => desktop.captureFinished());
    if (!picture) return;
    playShutterSound();
    await applyPicture(target, picture);
  } catch (error) {
    console.error('Failed to capture the screen:', error);
    setError(currentTranslation().t('app.error.capture'), error);
  } finally {
    isCapturing = false;
  }
}

async function countDown(sourceId: string, delay: number, cancel: AbortController): Promise<void> {
  const source = await desktop.getSourceById(sourceId);
  let isCounting = true;
  useCountdown.setState(delay, true);
  openDialog('captureCountdown', {}, () => isCounting && cancel.abort());
  desktop.startCountdown(source?.display_id ?? '', delay);
  try {
    for (let count = delay - 1; count >= 0; count--) {
      await wait(SECOND_MS, cancel.signal);
      useCountdown.setState(count, true);
      desktop.updateCountdown(count);
    }
    // The user may have called the main window back meanwhile.
    desktop.prepareForCapture();
  } finally {
    isCounting = false;
    desktop.stopCountdown();
    closeDialog('captureCountdown');
  }
}

async function executeCapture(stream: MediaStream, scaleFactor: number): Promise<Blob> {
  const video = document.createElement('video');
  video.muted = true;
  video.srcObject = stream;
  try {
    await withTimeout(video.play(), FIRST_FRAME_TIMEOUT_MS, 'The source sent no picture.');
    return await captureVideoFrame(video, scaleFactor);
  } finally {
    video.srcObject = null;
  }
}

/** In the open guide it is an edit like any other. If that has been closed, the stored guide gets it. */
async function applyPicture(target: CaptureTarget, picture: Blob): Promise<void> {
  const { t } = currentTranslation();
  const step = blankStep({
    title: t('app.steps.capturedStepTitle'),
    description: t('app.steps.newStepDescription'),
  });
  const change: GuideChange = (guide) =>
    target.type === 'insert'
      ? insertPictureStep(guide, target.afterStepId, step, picture)
      : setStepImage(guide, target.stepId, picture);
  if (!isOpen({ id: target.guideId })) {
    await changeGuide(target.guideId, change);
    return;
  }
  changeOpenGuide(change);
  changeHub(
    target.type === 'insert' ? { scrollToStepId: step.id } : { imageOptionsStepId: undefined },
  );
}

/** Rejects as soon as the signal is aborted. */
async function wait(ms: number, signal?: AbortSignal): Promise<void> {
  signal?.throwIfAborted();
  await new Promise((resolve) => {
    setTimeout(resolve, ms);
    signal?.addEventListener('abort', resolve, { once: true });
  });
  signal?.throwIfAborted();
}
