/** Steps whose picture is the thumbnail of a YouTube video. */
import { extractYoutubeVideoId, youtubeWatchUrl } from '#model/guide/steps/youtube-link';
import { youtubeHosts } from '#page/outside/configuration';
import { desktop } from '#page/outside/desktop';
import { currentTranslation } from '#page/ui/text/translation';
import type { StepTarget } from '../commands/command';
import { checkPicture, handleUploadImageForStep } from '../picture/actions';

/** Gives a step the video of a link. Rejects with a message for the user, and then changes nothing. */
export async function handleAddYoutubeVideo(
  url: string,
  target: Pick<StepTarget, 'guideId' | 'step'>,
): Promise<void> {
  const { t } = currentTranslation();
  const videoId = extractYoutubeVideoId(url, youtubeHosts());
  if (!videoId) throw new Error(t('app.youtube.addVideo.invalidUrl'));
  try {
    const { bytes, type } = await desktop.getYoutubeThumbnail(videoId);
    const thumbnail = new Blob([bytes], { type });
    await checkPicture(thumbnail);
    handleUploadImageForStep(target, thumbnail, videoId);
  } catch (cause) {
    console.error('Failed to fetch YouTube thumbnail:', cause);
    throw new Error(t('app.youtube.error.thumbnail'), { cause });
  }
}

/** Opens the step's video in the system's browser. */
export async function openYoutubeVideo({ step }: StepTarget): Promise<void> {
  if (step.youtubeVideoId)
    await desktop.openExternal(youtubeWatchUrl(step.youtubeVideoId, youtubeHosts()));
}
