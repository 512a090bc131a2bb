/** Fetching a copy from Drive into the library. */
import { messageOf } from '#model/errors';
import type { Guide, GuideDetails } from '#model/guide/guide';
import {
  type DriveFileEntry,
  driveTitleOf,
  guideIdOf,
  isSameVersion,
  replaceWithCopy,
} from '#model/guide/library/drive-file';
import { noGuide } from '#page/hub/guide-state';
import { hideJob, isCurrentUser } from '#page/hub/jobs/display';
import { runJob } from '#page/hub/jobs/run-job';
import { changeHub, currentHub } from '#page/hub/store';
import { setView } from '#page/hub/views';
import { currentTranslation } from '#page/ui/text/translation';
import { askAboutEditBoxes, discardEditBoxes } from '../edit-boxes';
import { createGuideCopy } from '../files/guide-copies';
import { openIfIdle } from '../idle';
import { openGuideAction } from '../notification-action';
import { addGuide, changeGuide, handleViewGuide } from '../open-guide';
import { isOpen, isUnsaved, saveCurrentGuideAndHandleHistory, saveIfChanged } from '../saving';
import { getGuideById } from '../store';
import { hasUnfinishedWork, isAtWork, workEnded } from '../unfinished-work';
import { linkedDriveFile } from './list';
import { usePreview } from './preview';
import { confirmOverwritingLocal, showNoCloudVersion } from './questions';
import { type Downloaded, downloadGuideFromDrive, videoWarning } from './transfer';

export async function handleDownloadGuideFromCloud(file: DriveFileEntry): Promise<void> {
  if (currentHub().view === 'viewer') {
    const answer = await askAboutEditBoxes();
    if (answer === 'dismissed') return;
    if (answer === 'cancelled') discardEditBoxes();
    await saveCurrentGuideAndHandleHistory();
  }
  await fetchAndOpen(file, 'download');
}

export async function handleDownloadGuideFromEditor(): Promise<void> {
  const { currentGuide } = currentHub();
  const file = currentGuide && linkedDriveFile(currentGuide);
  if (file) await handleDownloadGuideFromCloud(file);
  else showNoCloudVersion();
}

/** Stores the previewed guide. It is fetched again, since the preview may have changed its marks. */
export async function handleImportCloudGuide(): Promise<void> {
  const { cloudGuideToImport } = usePreview.getState();
  if (cloudGuideToImport) await fetchAndOpen(cloudGuideToImport, 'import');
}

async function fetchAndOpen(file: DriveFileEntry, kind: 'download' | 'import'): Promise<void> {
  const findLocal = () => currentHub().guides.find(({ id }) => id === guideIdOf(file));
  if (findLocal() && !(await confirmOverwritingLocal())) return;
  const approved = findLocal();

  const { t } = currentTranslation();
  const name = driveTitleOf(file);
  const outcome = await runJob({
    title: t('app.cloud.downloading', name),
    display: { kind: 'cloud', title: t('app.cloud.downloadingTitle'), message: name },
    async run({ id, userId }) {
      const downloaded = await downloadGuideFromDrive(file, userId);
      // `store` waits until the user has finished that work, which the card would prevent.
      if (hasUnfinishedWork()) hideJob(id);
      const wasOpen = isOpen(downloaded.guide);
      const guide = await store(downloaded, approved);
      const isAwaited = currentHub().frontJobId === id;
      return guide && { ...downloaded, guide, wasOpen, isAwaited };
    },
    completed(stored) {
      if (!stored || (kind === 'import' && stored.isAwaited && !stored.videoFailure))
        return undefined;
      return {
        title: `Downloaded: ${stored.guide.title}`,
        action: openGuideAction(stored.guide.id),
        ...videoWarning(stored),
      };
    },
    failed: (cause) => ({
      title:
        kind === 'import' ? t('app.error.importCloudGuide') : t('app.cloud.downloadFailed', name),
      message: messageOf(cause),
    }),
  });
  if (!outcome.isOwnerPresent || outcome.status !== 'completed' || !outcome.result) return;
  const { guide, wasOpen, isAwaited } = outcome.result;
  // `overwrite` has opened it again, unless the user has left it.
  if (wasOpen) return;
  if (isAwaited) await handleViewGuide(guide, { unsavedEdits: 'save' });
  else await openIfIdle(guide);
}

/**
 * Returns undefined if the user keeps the local guide.
 * @param approved the local guide that may be replaced, as it was when the user agreed to that
 */
async function store(
  copy: Downloaded,
  approved: GuideDetails | undefined,
): Promise<Guide | undefined> {
  const { id, userId } = copy.guide;
  if (isOpen({ id })) {
    await workEnded();
    await saveIfChanged();
  }
  const local = await getGuideById(id);
  // Folders exist on one computer only.
  const options = { checksFolder: true };
  if (!local) return addGuide(copy.guide, options);
  if (local.userId !== userId) return addGuide(createGuideCopy(copy.guide, userId), options);
  if (!approved || !isSameVersion(approved, local)) {
    // The next letters would answer the question.
    await workEnded();
    const isApproved = isCurrentUser(userId) && (await confirmOverwritingLocal(local.title));
    return isApproved ? store(copy, local) : undefined;
  }
  const isBeingEdited = isOpen({ id }) && (isUnsaved() || isAtWork());
  return isBeingEdited ? store(copy, approved) : overwrite(copy, approved);
}

async function overwrite(copy: Downloaded, approved: GuideDetails): Promise<Guide | undefined> {
  const { guide, videoFailure } = copy;
  const wasOpen = isOpen(guide);
  if (wasOpen) {
    // Not by `releaseGuide`: it is being replaced, and a later save would bring the old version back.
    changeHub(noGuide);
    setView('loading');
  }
  let hasChanged = false;
  const change = (local: Guide) => {
    // Another change can land after `store` has looked.
    hasChanged = !isSameVersion(approved, local);
    return hasChanged ? local : replaceWithCopy(local, guide, videoFailure !== undefined);
  };
  try {
    const stored = (await changeGuide(guide.id, change)) ?? (await addGuide(guide));
    if (!hasChanged) return stored;
  } finally {
    if (wasOpen && isCurrentUser(guide.userId)) await handleViewGuide(guide);
  }
  return store(copy, approved);
}
