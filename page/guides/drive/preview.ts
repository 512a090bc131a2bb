/** Showing a copy in Drive read-only. It gets no snapshot, so nothing ever saves it. */
import { messageOf } from '#model/errors';
import type { Guide, GuideDetails } from '#model/guide/guide';
import { type DriveFileEntry, guideIdOf } from '#model/guide/library/drive-file';
import { noGuide } from '#page/hub/guide-state';
import { runJob } from '#page/hub/jobs/run-job';
import { setError, showErrorView } from '#page/hub/messages';
import { changeHub } from '#page/hub/store';
import { onViewChange, setView } from '#page/hub/views';
import { getKBGuideById } from '#page/outside/cloud/knowledge/entries';
import { currentSession } from '#page/session/session';
import { createUserStore } from '#page/session/user-store';
import { currentTranslation } from '#page/ui/text/translation';
import { isIdle } from '../idle';
import { closeGuide, releaseGuide } from '../open-guide';
import { unpublished } from '../publication';
import { linkedDriveFile } from './list';
import { showNoCloudVersion } from './questions';
import { type Downloaded, downloadGuideFromDrive, videoWarning } from './transfer';

interface Load {
  readonly file: DriveFileEntry;
  readonly result: Promise<Downloaded>;
}

interface PreviewState {
  /** The file of the latest preview. */
  readonly cloudGuideToImport: DriveFileEntry | undefined;
  /** The load that the loading card stands for. */
  readonly foregroundLoad: Load | undefined;
  /** The latest load that was sent to the background. The results of earlier ones are dropped. */
  readonly backgroundLoad: Load | undefined;
}

export const usePreview = createUserStore<PreviewState>({
  cloudGuideToImport: undefined,
  foregroundLoad: undefined,
  backgroundLoad: undefined,
});

onViewChange((view) => {
  if (view !== 'loading') usePreview.setState({ foregroundLoad: undefined });
});

export async function handleViewCloudGuide(file: DriveFileEntry): Promise<void> {
  if (!(await closeGuide('loading'))) return;
  const load = { file, result: loadPreview(file) };
  usePreview.setState({ foregroundLoad: load });
  const [outcome] = await Promise.allSettled([load.result]);
  if (usePreview.getState().foregroundLoad !== load) return;

  const { t } = currentTranslation();
  if (outcome.status === 'rejected')
    return showErrorView(t('app.error.viewCloudGuide'), outcome.reason);
  const { guide, videoFailure } = outcome.value;
  show(guide, file);
  if (videoFailure) setError(t('cloud.videoNotDownloaded'), videoFailure);
}

/** Previews the copy that a local guide is linked to. */
export async function handleViewCopyOf(guide: GuideDetails): Promise<void> {
  const file = linkedDriveFile(guide);
  if (file) await handleViewCloudGuide(file);
  else showNoCloudVersion();
}

/** Returns to the library. The download goes on as a job, and the preview opens when it ends. */
export async function handleContinueCloudLoadInBackground(): Promise<void> {
  const load = usePreview.getState().foregroundLoad;
  if (!load) return;
  usePreview.setState({ foregroundLoad: undefined, backgroundLoad: load });
  setView('library');

  const { t } = currentTranslation();
  const { file } = load;
  const title = file.appProperties?.guideTitle || guideIdOf(file);
  const isTracked = () => usePreview.getState().backgroundLoad === load;
  const outcome = await runJob({
    title: t('app.cloud.downloadingGuide', { title }),
    display: { kind: 'bell' },
    run: () => load.result,
    completed(downloaded) {
      if (!isTracked()) return undefined;
      return {
        title: t('app.cloud.downloadCompleted', { title }),
        action: { kind: 'open', run: () => handleViewCloudGuide(file) },
        ...videoWarning(downloaded),
      };
    },
    failed: (cause) => ({ title: t('app.cloud.downloadFailed', messageOf(cause)) }),
  });
  if (!isTracked()) return;
  const mayOpen = outcome.status === 'completed' && (await isIdle(outcome.result.guide.userId));
  // Saving takes time, in which the user can sign out.
  if (mayOpen && (await releaseGuide({ unsavedEdits: 'save' })) && isTracked())
    show(outcome.result.guide, file);
  if (isTracked()) usePreview.setState({ backgroundLoad: undefined });
}

function show(guide: Guide, file: DriveFileEntry): void {
  usePreview.setState({ cloudGuideToImport: file });
  // In two steps, so that the dialogs of a local guide with the same id close too.
  changeHub(noGuide);
  changeHub({ currentGuide: guide });
  setView('viewer');
}

async function loadPreview(file: DriveFileEntry): Promise<Downloaded> {
  const { user, tenantId } = currentSession();
  const downloaded = await downloadGuideFromDrive(file, user?.uid ?? '');
  const { guide } = downloaded;
  const isStale = guide.isPublishedToKB && tenantId && (await isUnpublished(tenantId, guide.id));
  return isStale ? { ...downloaded, guide: { ...guide, ...unpublished } } : downloaded;
}

/** False if the knowledge base cannot be asked. */
async function isUnpublished(tenantId: string, guideId: string): Promise<boolean> {
  try {
    return !(await getKBGuideById(tenantId, guideId));
  } catch (error) {
    console.error(`Could not look for ${guideId} in the knowledge base:`, error);
    return false;
  }
}
