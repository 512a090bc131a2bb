/** Copying a local guide to Drive. */
import { messageOf } from '#model/errors';
import type { GuideDetails } from '#model/guide/guide';
import { type DriveFileEntry, driveFileNameOf } from '#model/guide/library/drive-file';
import { runJob } from '#page/hub/jobs/run-job';
import { currentHub } from '#page/hub/store';
import { currentSession } from '#page/session/session';
import { currentTranslation } from '#page/ui/text/translation';
import { changeGuide } from '../open-guide';
import { guideQueue } from '../queue';
import { isOpen, saveCurrentGuideAndHandleHistory } from '../saving';
import { getGuideById } from '../store';
import { currentDriveFiles, fetchDriveFiles } from './list';
import { confirmOverwritingCopy, offerDriveSettings } from './questions';
import { type Uploaded, uploadGuideToDrive } from './transfer';

/** Two first uploads of one guide at once would make two files. */
const uploads = guideQueue();

export async function handleSyncGuideToCloud(id: string): Promise<void> {
  const folder = currentSession().userSettings.googleDriveFolder;
  if (!folder) return offerDriveSettings();
  const guide = isOpen({ id })
    ? await saveCurrentGuideAndHandleHistory()
    : currentHub().guides.find((listed) => listed.id === id);
  if (!guide) return console.error(`The guide ${id} cannot be copied: it is gone or unsaved.`);
  const listedCopy = findListedCopy(guide);
  if (listedCopy && !(await confirmOverwritingCopy())) return;

  const { t } = currentTranslation();
  const { title } = guide;
  await runJob({
    title: `Syncing: ${title}`,
    display: { kind: 'cloud', title: t('cloud.syncingTitle'), message: title },
    run: () => uploads.one(id, () => uploadAndLink(id, folder.id, listedCopy)),
    completed: ({ videoFailure }) => ({
      title: `Synced: ${title}`,
      ...(videoFailure && {
        status: 'error',
        message: `${t('cloud.videoNotUploaded')}: ${videoFailure}`,
      }),
    }),
    failed: (cause) => ({ title: `Sync failed: ${title}`, message: messageOf(cause) }),
  });
}

/** Drive allows several files of one name; the linked one comes first. */
function findListedCopy({ id, driveFileId }: GuideDetails): DriveFileEntry | undefined {
  const copies = currentDriveFiles().filter(({ name }) => name === driveFileNameOf(id));
  return copies.find((copy) => copy.id === driveFileId) ?? copies[0];
}

async function uploadAndLink(
  id: string,
  folderId: string,
  listedCopy: DriveFileEntry | undefined,
): Promise<Uploaded> {
  const guide = await getGuideById(id);
  if (!guide) throw new Error(`Guide with id ${id} not found.`);
  const driveFileId = listedCopy?.id ?? guide.driveFileId;
  const uploaded = await uploadGuideToDrive({ ...guide, driveFileId }, folderId);
  await changeGuide(id, (latest) => ({
    ...latest,
    driveFileId: uploaded.guideFileId,
    driveVideoFileId: uploaded.videoFileId,
    lastSynced: new Date().toISOString(),
  }));
  await fetchDriveFiles();
  return uploaded;
}
