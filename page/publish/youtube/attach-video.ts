/** Makes an uploaded video the first step of its guide. */
import type { Guide, GuideStep } from '#model/guide/guide';
import { appendFrame } from '#model/guide/steps/step-images';
import { timeId } from '#model/guide/time-id';
import { withTimeout } from '#model/with-timeout';
import { pictureOf } from '#page/drawing/data-url';
import { captureVideoFrame } from '#page/drawing/video-frame';
import { openGuideAction } from '#page/guides/notification-action';
import { changeGuide } from '#page/guides/open-guide';
import { getGuideById } from '#page/guides/store';
import { addNotification } from '#page/hub/jobs/notifications';
import { currentSession } from '#page/session/session';
import { currentTranslation } from '#page/ui/text/translation';
import { generateIntroSlides, slideDesign } from '#page/video/still-slides';

const FRAME_POSITION_SECONDS = 0.1;
const FRAME_TIMEOUT_MS = 10_000;

/** Reports to `userId` through a notification, and never rejects. A guide that is gone is no failure. */
export async function handleYoutubePublishSuccess(
  guideId: string,
  videoId: string,
  videoUrl: string,
  userId: string | undefined,
): Promise<void> {
  const { t } = currentTranslation();
  try {
    // The slow work is done before the guide is changed. The change itself is synchronous and
    // builds on the guide passed to the callback, not on a copy read earlier.
    const picture = await stepPictureOf(videoUrl, guideId);
    const guide = await changeGuide(guideId, (latest) => withVideoStep(latest, videoId, picture));
    // Ends without a notification if there was no guide to change.
    if (!guide) return;
    const title = t('app.youtube.success.videoAttached');
    const message = t('app.youtube.success.videoAttachedMessage', guide.title);
    addNotification({ title, message, action: openGuideAction(guideId) }, userId);
  } catch (error) {
    console.error('Failed to attach YouTube video to guide:', error);
    const title = t('app.youtube.error.attachFailed');
    addNotification(
      { status: 'error', title, message: t('app.youtube.error.attachFailedMessage') },
      userId,
    );
  }
}

function withVideoStep(guide: Guide, youtubeVideoId: string, picture: Blob): Guide {
  // The new step goes to the front but its frame to the end, so the frame indexes held by the
  // other steps stay valid. If the guide had 4 frames, the new step points at index 4.
  const extended = appendFrame(guide, { sourceImage: picture, annotations: [] });
  const step: GuideStep = {
    id: timeId('step_yt_'),
    title: guide.title,
    description: '<p>Video tutorial completo.</p>',
    frameIndex: extended.frames.length - 1,
    youtubeVideoId,
    isNumbered: true,
    stepType: 'normal',
  };
  return { ...extended, steps: [step, ...extended.steps], modifiedAt: new Date().toISOString() };
}

/**
 * Tries a frame of the video first, and falls back to the guide's first intro slide.
 */
async function stepPictureOf(videoUrl: string, guideId: string): Promise<Blob> {
  try {
    // The await is needed: without it a rejection would bypass this catch, and the fallback would
    // not run.
    return await firstFrameOf(videoUrl);
  } catch (error) {
    console.warn('Failed to extract video frame, falling back to intro slide:', error);
    const guide = await getGuideById(guideId);
    const [slide] = guide
      ? await generateIntroSlides(guide, slideDesign(currentSession().userSettings))
      : [];
    return pictureOf(slide ?? '');
  }
}

async function firstFrameOf(url: string): Promise<Blob> {
  const video = Object.assign(document.createElement('video'), {
    muted: true,
    preload: 'auto',
    src: url,
  });
  // The source is already set, but media events arrive in a later task, so listeners added in this
  // same turn miss none.
  const frame = new Promise<void>((resolve, reject) => {
    video.addEventListener('loadeddata', () => resolve());
    video.addEventListener('error', () => reject(new Error('Failed to load video')));
  }).then(() => {
    video.currentTime = FRAME_POSITION_SECONDS;
    return captureVideoFrame(video);
  });
  try {
    // One limit covers loading and capturing together, in case neither event ever comes. The await
    // makes the finally block wait for the frame. Without it, the source would be removed while
    // the video was still loading.
    return await withTimeout(frame, FRAME_TIMEOUT_MS, 'Video frame extraction timeout');
  } finally {
    // Releases the decoder.
    video.removeAttribute('src');
    // Removing the attribute does not unload the video by itself. Calling load makes the element
    // let go of it.
    video.load();
  }
}
