/*
 * Prepares the upload form's first values from a guide, and later sends the video with the values
 * the user settled on. The upload itself runs in the desktop bridge, which is given a file path
 * instead of the video's data. Attaching the video to the guide starts after the upload and runs
 * on its own.
 */
import { messageOf } from '#model/errors';
import type { GuideDetails } from '#model/guide/guide';
import { youtubeWatchUrl } from '#model/guide/steps/youtube-link';
import { youtubeHosts } from '#page/outside/configuration';
import { desktop } from '#page/outside/desktop';
import { currentSession } from '#page/session/session';
import { getYouTubeAccessToken } from '#page/session/youtube-account';
import { plainText } from '#page/ui/text/plain-text';
import { currentTranslation } from '#page/ui/text/translation';
import type { VideoPreviewState } from '#page/video/video-job';
import { handleYoutubePublishSuccess } from './attach-video';

const QUOTA_FAILURE = /quotaExceeded|exceeded the number/;

export interface YoutubeFields {
  readonly title: string;
  readonly description: string;
  /** Separated by commas. */
  readonly tags: string;
  readonly privacyStatus: 'private' | 'unlisted' | 'public';
  readonly attachToGuide: boolean;
}

/**
 * The video starts out private and unattached, so both sharing and changing the guide take a
 * deliberate choice.
 */
export function initialFields(guide: GuideDetails): YoutubeFields {
  return {
    title: guide.title,
    description: plainText(guide.description),
    tags: guide.tags.join(', '),
    privacyStatus: 'private',
    attachToGuide: false,
  };
}

/** Uploads the previewed video and returns its URL. Attaching it to the guide reports its own outcome. */
export async function publishToYoutube(
  { filePath, videoSrc, guide }: Pick<VideoPreviewState, 'filePath' | 'videoSrc' | 'guide'>,
  { title, description, privacyStatus, ...fields }: YoutubeFields,
): Promise<string> {
  // Read before the upload, so that the later notification goes to whoever started it, even if the
  // session changes meanwhile.
  const userId = currentSession().user?.uid;
  const accessToken = await getYouTubeAccessToken();
  // "a, , b" gives "a" and "b", and an empty field gives an empty list.
  const tags = fields.tags
    .split(',')
    .map((tag) => tag.trim())
    .filter(Boolean);
  const metadata = { snippet: { title, description, tags }, status: { privacyStatus } };
  try {
    const { id } = await desktop.youtubeUploadVideoFromFilePath({
      accessToken,
      filePath,
      metadata,
      tempDir: '',
    });
    // Not awaited, so the URL is returned without waiting for the guide.
    if (fields.attachToGuide) void handleYoutubePublishSuccess(guide.id, id, videoSrc, userId);
    return youtubeWatchUrl(id, youtubeHosts());
  } catch (cause) {
    // Any other failure passes through unchanged. A quota failure gets a translated message and
    // keeps the original as its cause.
    if (!QUOTA_FAILURE.test(messageOf(cause))) throw cause;
    throw new Error(currentTranslation().t('youtube.publish.errorQuotaExceeded'), { cause });
  }
}
