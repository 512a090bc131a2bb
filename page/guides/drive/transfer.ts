/** The copy of a guide in Drive is two files: the guide as JSON, and its first video. */
import { messageOf } from '#model/errors';
import type { Guide } from '#model/guide/guide';
import {
  appPropertiesOf,
  type DriveFileEntry,
  driveFileNameOf,
  guideIdOf,
} from '#model/guide/library/drive-file';
import { membersOf, stringOr } from '#model/json';
import type { NotificationContent } from '#page/hub/jobs/state';
import {
  downloadFile,
  type DriveMetadata,
  getFileName,
  isFileNotFound,
  type TokenSource,
  uploadFile,
} from '#page/outside/drive/files';
import { getGoogleAccessToken } from '#page/session/drive-account';
import { plainText } from '#page/ui/text/plain-text';
import { currentTranslation } from '#page/ui/text/translation';
import { chunksOf } from '../files/chunks';
import { guideForFile, guideFromFile } from '../files/guide-json';
import { withinLimits } from '../files/import-limits';
import { readJson } from '../files/json-reader';
import { jsonPieces } from '../files/json-writer';

export interface UploadTarget {
  /** Where missing files are created. */
  readonly folderId: string;
  readonly getToken: TokenSource;
}

export interface Downloaded {
  readonly guide: Guide;
  /** Why the guide has arrived without its video. */
  readonly videoFailure: string | undefined;
}

/** Updates the file that the guide is linked to, or creates it. Returns its id. */
export async function uploadGuideToDrive(guide: Guide, target: UploadTarget): Promise<string> {
  const encoder = new TextEncoder();
  const content: Uint8Array[] = [];
  for await (const piece of jsonPieces(guideForFile(guide))) content.push(encoder.encode(piece));
  const metadata = {
    name: driveFileNameOf(guide.id),
    mimeType: 'application/json',
    description: plainText(guide.description),
    appProperties: appPropertiesOf(guide),
  };
  return updateOrCreate(metadata, content, guide.driveFileId, target);
}

/** Does the same for one of its videos. */
export async function uploadVideoToDrive(
  video: File,
  guide: Guide,
  target: UploadTarget,
): Promise<string> {
  // The comma in a parameter such as "codecs=vp8,opus" makes no valid header.
  const [type] = video.type.split(';');
  const metadata = {
    name: video.name || `video_${guide.id}.webm`,
    mimeType: type || 'video/webm',
    description: `Video for VELDO Guide: ${guide.title}`,
  };
  const content: Uint8Array[] = [];
  for await (const chunk of chunksOf(video)) content.push(chunk);
  return updateOrCreate(metadata, content, guide.driveVideoFileId, target);
}

async function updateOrCreate(
  metadata: DriveMetadata,
  content: readonly Uint8Array[],
  fileId: string | undefined,
  { folderId, getToken }: UploadTarget,
): Promise<string> {
  if (fileId) {
    try {
      // A file in Drive's trash accepts updates too, and would stay out of sight.
      const restored = { ...metadata, trashed: false };
      return await uploadFile(getToken, restored, content, fileId);
    } catch (error) {
      if (!isFileNotFound(error)) throw error;
      console.warn(`"${metadata.name}" is gone from Drive, and is created again.`);
    }
  }
  return uploadFile(getToken, { ...metadata, parents: [folderId] }, content);
}

/** Returns the guide, checked like a guide file, with its own id and linked to `file`. */
export async function downloadGuideFromDrive(
  file: DriveFileEntry,
  userId: string,
): Promise<Downloaded> {
  const content = await downloadFile(getGoogleAccessToken, file.id);
  if (!content.size) throw new Error('Downloaded guide file is empty or could not be read.');
  const { value, media } = await readJson(content).catch((cause: unknown) => {
    throw new Error('Downloaded guide file is corrupted or not valid JSON.', { cause });
  });

  const videoFileId = stringOr(membersOf(value).driveVideoFileId, '');
  let videos: File[] | undefined;
  let videoFailure: string | undefined;
  try {
    if (videoFileId) videos = [await downloadVideo(videoFileId)];
  } catch (error) {
    console.error('The video could not be fetched from Drive:', error);
    videoFailure = messageOf(error);
  }

  const guide = await withinLimits(await guideFromFile(value, media, videos));
  const link = { driveFileId: file.id, lastSynced: file.modifiedTime ?? new Date().toISOString() };
  return { guide: { ...guide, ...link, id: guide.id || guideIdOf(file), userId }, videoFailure };
}

async function downloadVideo(fileId: string): Promise<File> {
  const bytes = await downloadFile(getGoogleAccessToken, fileId);
  const name = await getFileName(getGoogleAccessToken, fileId);
  return new File([bytes], name || 'video.webm', { type: bytes.type });
}

/** What the notification of a download says if the video did not arrive. */
export function videoWarning({ videoFailure }: Downloaded): Partial<NotificationContent> {
  if (!videoFailure) return {};
  const { t } = currentTranslation();
  return { status: 'error', message: `${t('cloud.videoNotDownloaded')}: ${videoFailure}` };
}
