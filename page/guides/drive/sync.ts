/** Copying a local guide to Drive. */
import { messageOf } from '#model/errors';
import type { Guide } from '#model/guide/guide';
import { type DriveFileEntry, driveFileNameOf } from '#model/guide/library/drive-file';
import { isCurrentUser } from '#page/hub/jobs/display';
import { waitForUser } from '#page/hub/jobs/owner';
import { runJob } from '#page/hub/jobs/run-job';
import { currentHub } from '#page/hub/store';
import { getFileName, isFileNotFound, listGuidesFromDrive } from '#page/outside/drive/files';
import { getGoogleAccessToken } from '#page/session/drive-account';
import { currentSession } from '#page/session/session';
import { currentTranslation } from '#page/ui/text/translation';
import { readFinishedGuide } from '../frame-updates';
import { changeGuide } from '../open-guide';
import { guideQueue } from '../queue';
import { isOpen, saveCurrentGuideAndHandleHistory } from '../saving';
import { fetchDriveFiles } from './list';
import { confirmOverwritingCopy, offerDriveSettings } from './questions';
import { uploadGuideToDrive, type UploadTarget, uploadVideoToDrive } from './transfer';

/** Two first uploads of one guide at once would make two files. */
const uploads = guideQueue();

export async function handleSyncGuideToCloud(id: string): Promise<void> {
  const folder = currentSession().userSettings.googleDriveFolder;
  if (!folder) return offerDriveSettings();
  const guide = isOpen({ id })
    ? await saveCurrentGuideAndHandleHistory()
    : currentHub().guides.find((listed) => listed.id === id);
  if (!guide) return console.error(`The guide ${id} cannot be copied: it is gone or unsaved.`);

  const { t } = currentTranslation();
  const { title } = guide;
  await runJob({
    title: `Syncing: ${title}`,
    display: { kind: 'cloud', title: t('cloud.syncingTitle'), message: title },
    run: ({ userId }) => uploads.one(id, () => uploadAndLink(id, userId, folder.id)),
    completed: (uploaded) =>
      uploaded && {
        title: `Synced: ${title}`,
        ...(uploaded.videoFailure && {
          status: 'error',
          message: `${t('cloud.videoNotUploaded')}: ${uploaded.videoFailure}`,
        }),
      },
    failed: (cause) => ({ title: `Sync failed: ${title}`, message: messageOf(cause) }),
  });
}

/** What an upload has made of the guide's first video. */
interface SentVideo {
  readonly video?: File;
  readonly fileId?: string;
  /** Why it was not copied. The guide is copied all the same. */
  readonly failure?: string;
}

/** Returns undefined if the user keeps the copy that is in Drive. */
async function uploadAndLink(
  id: string,
  userId: string,
  folderId: string,
): Promise<{ readonly videoFailure: string | undefined } | undefined> {
  // Whoever signs in next may connect another Google account.
  const getToken = () => waitForUser(userId).then(getGoogleAccessToken);
  const target = { folderId, getToken };
  let approved: DriveFileEntry | undefined;
  let sent: SentVideo = {};
  // A question and a video can take long. So Drive and the guide are looked at again before every write.
  for (;;) {
    const copy = await findCopy(await readGuide(id), target);
    const lastSynced = new Date().toISOString();
    const guide = withSentVideo(await readGuide(id), sent);
    const video = guide.videoFiles?.[0];
    if (copy && !isSameCopy(copy, approved)) {
      await waitForUser(userId);
      if (await confirmOverwritingCopy(guide.title)) approved = copy;
      // A sign-out closes the question, too; it is then asked again.
      else if (isCurrentUser(userId)) return undefined;
    } else if (video instanceof File && !isSameVideo(video, sent.video)) {
      sent = await sendVideo(video, guide, sent, target);
    } else {
      const driveFileId = await uploadGuideToDrive({ ...guide, driveFileId: copy?.id }, target);
      const link = { driveFileId, lastSynced };
      await changeGuide(id, (latest) => ({ ...withSentVideo(latest, sent), ...link }));
      void fetchDriveFiles();
      return { videoFailure: sent.failure };
    }
  }
}

async function readGuide(id: string): Promise<Guide> {
  const guide = await readFinishedGuide(id);
  if (!guide) throw new Error(`Guide with id ${id} not found.`);
  return guide;
}

/**
 * Asks Drive itself: the list on screen may be old, incomplete or missing. Drive allows several files of one name;
 * the linked one comes first. It may also be renamed, or in a folder that was chosen earlier.
 */
async function findCopy(
  { id, driveFileId }: Guide,
  { folderId, getToken }: UploadTarget,
): Promise<DriveFileEntry | undefined> {
  const copies = await listGuidesFromDrive(getToken, folderId, driveFileNameOf(id));
  const copy = copies.find((other) => other.id === driveFileId) ?? copies[0];
  if (copy || !driveFileId) return copy;
  try {
    return { id: driveFileId, name: await getFileName(getToken, driveFileId) };
  } catch (error) {
    if (isFileNotFound(error)) return undefined;
    throw error;
  }
}

function isSameCopy(copy: DriveFileEntry, other: DriveFileEntry | undefined): boolean {
  return copy.id === other?.id && copy.modifiedTime === other.modifiedTime;
}

/** Every reading of a guide yields new files, and `isSameMedia` does not know those that an old guide holds itself. */
function isSameVideo(video: File, other: File | undefined): boolean {
  return video.name === other?.name && video.size === other.size;
}

async function sendVideo(
  video: File,
  guide: Guide,
  { fileId }: SentVideo,
  target: UploadTarget,
): Promise<SentVideo> {
  try {
    return { video, fileId: await uploadVideoToDrive(video, guide, target) };
  } catch (error) {
    console.error('The video could not be copied to Drive:', error);
    return { video, fileId, failure: messageOf(error) };
  }
}

/** Leaves a guide alone whose videos have been deleted: its next copy must not lead to them. */
function withSentVideo(guide: Guide, { fileId }: SentVideo): Guide {
  return fileId && guide.videoFiles?.length ? { ...guide, driveVideoFileId: fileId } : guide;
}
