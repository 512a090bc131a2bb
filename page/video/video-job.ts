/** What the MP4 exports share: the job with its card and notification, and the preview at its end. */
import type { GuideDetails } from '#model/guide/guide';
import type { ExportInput } from '#page/export/contract';
import { showExportFailure } from '#page/export/failure';
import { openDialog } from '#page/hub/dialogs';
import { pulseBell, updateNotification } from '#page/hub/jobs/notifications';
import { type Job, runJob } from '#page/hub/jobs/run-job';
import { currentHub } from '#page/hub/store';
import type { Mp4AssemblyResult } from '#page/outside/desktop';
import { currentTranslation } from '#page/ui/text/translation';

/** What the dispatcher hands to a video dialog. These are its props, and so end with it. */
export interface VideoHandOver {
  readonly input: ExportInput;
  readonly isForYoutube?: boolean;
}

export interface ProducedVideo {
  readonly mp4: Mp4AssemblyResult;
  readonly fileName: string;
  /** What is missing from the video and why, apart from the MP4 job's own warning. */
  readonly warnings?: readonly string[];
}

export interface VideoPreviewState {
  /** The address to play. */
  readonly videoSrc: string;
  readonly filePath: string;
  readonly fileName: string;
  readonly warnings: readonly string[];
  /** The guide as it was exported. */
  readonly guide: GuideDetails;
  /** The export was started for YouTube, and this is the first time that its preview opens. */
  readonly youtubeAutoOpen: boolean;
  /** Call it once the video is saved or uploaded: the user is then no longer warned of its loss. */
  onKept(): void;
}

/** Runs an MP4 export as a job, and opens its preview if the user has waited for it. Never rejects. */
export async function runVideoJob(
  format: 'video' | 'videoOriginal',
  { input: { guide }, isForYoutube = false }: VideoHandOver,
  produce: (job: Job) => Promise<ProducedVideo>,
): Promise<void> {
  const { t } = currentTranslation();
  const name = t(format === 'video' ? 'export.video' : 'export.videooriginal');
  let youtubeAutoOpen = isForYoutube;
  function showPreview(preview: Omit<VideoPreviewState, 'youtubeAutoOpen'>) {
    openDialog('videoPreview', { ...preview, youtubeAutoOpen });
    youtubeAutoOpen = false;
  }
  const outcome = await runJob({
    title: t('export.generating', name),
    display: { kind: 'export', format },
    async run(job): Promise<Omit<VideoPreviewState, 'youtubeAutoOpen'>> {
      const { mp4, fileName, warnings = [] } = await produce(job);
      const soundWarnings = (mp4.warning ?? []).map((flaw) => t(`soundtrackFlaws.${flaw}`));
      const allWarnings = [...warnings, ...soundWarnings];
      return {
        videoSrc: mp4.url,
        filePath: mp4.filePath,
        fileName,
        warnings: allWarnings,
        guide,
        onKept() {
          const message = allWarnings.join(' ') || undefined;
          updateNotification(job.id, { message, holdsUnsavedVideo: false, read: true });
        },
      };
    },
    completed: (preview) => ({
      title: t('notifications.exportCompleted', preview.fileName),
      message: [t('notifications.videoNotSaved'), ...preview.warnings].join(' '),
      holdsUnsavedVideo: true,
      action: { kind: 'open', run: () => showPreview(preview) },
    }),
    failed: (cause) => ({
      title: t('app.error.title'),
      message: (cause instanceof Error && cause.message) || t('app.error.exportFailed'),
    }),
    cancelled: {
      title: t('export.generationCancelled'),
      message: t('export.generationCancelledMessage'),
    },
  });
  if (outcome.status !== 'completed')
    return showExportFailure(format, t('app.error.exportFailed'), outcome);
  if (!outcome.isOwnerPresent) return;
  const isPreviewOpen = currentHub().dialogs.some((dialog) => dialog.name === 'videoPreview');
  if (outcome.wasInFront && !isPreviewOpen) showPreview(outcome.result);
  else pulseBell();
}
