/*
 * Presents a running export as a dialog and adapts its body to what the job has reported so far.
 * Without usable progress it shows a spinner, and for video formats a note about the wait; with
 * progress it widens and shows a bar and a slide count. The main button goes through
 * `useMinimize`, whose callback hides the job and pulses the bell while the export keeps running.
 * The link at the bottom calls the job's own `cancel`, so this component holds no job state of its
 * own.
 */
import { hideJob } from '#page/hub/jobs/display';
import { pulseBell } from '#page/hub/jobs/notifications';
import type { ExportCardFormat, RunningJob } from '#page/hub/jobs/state';
import { Button } from '#page/ui/controls/Button';
import { Icon } from '#page/ui/Icon';
import { SmoothBar, Spinner } from '#page/ui/Loader';
import { Notice } from '#page/ui/notices';
import { Modal } from '#page/ui/overlays/Dialog';
import { useTranslation } from '#page/ui/text/translation';
import { fadingScrim, useMinimize } from './use-minimize';

interface Props {
  readonly job: RunningJob;
  readonly format: ExportCardFormat;
}

/** The card of an export. Only its two buttons close it. */
export function GeneratingExportModal({ job, format }: Props) {
  const { t } = useTranslation();
  const { isMinimizing, minimize } = useMinimize(() => {
    hideJob(job.id);
    pulseBell();
  });
  // The translation keys are lower case, so `videoOriginal` looks up `export.videooriginal`. The
  // cast is needed because `toLowerCase` returns a plain `string`.
  const formatKey = format.toLowerCase() as Lowercase<ExportCardFormat>;
  // A reported status replaces the general heading; when the job sets it back to undefined, the
  // heading names the format again.
  const title = job.status ?? t('export.generating', t(`export.${formatKey}`));
  // A total of 0 counts as no progress, which keeps the spinner instead of a bar without a scale.
  // With a total of 5 the count below ends in 4, and `Math.max` keeps a total of 1 from showing 0.
  const progress = job.progress?.total ? job.progress : undefined;
  const isVideo = format === 'video' || format === 'videoOriginal';
  return (
    <Modal
      aria-label={title}
      scrimClassName={isMinimizing ? `overflow-hidden ${fadingScrim}` : ''}
      className={`grid justify-items-center gap-4 p-8 text-center ${progress ? 'max-w-lg' : 'max-w-sm'} ${isMinimizing ? 'animate-to-bell' : ''}`}
    >
      {!progress && <Spinner />}
      <div role="status" className="grid gap-1">
        <h2 className="text-lg font-semibold wrap-anywhere">{title}</h2>
        {job.languages && (
          <p className="flex flex-wrap items-center justify-center gap-1 text-muted">
            {job.languages.source}
            <Icon name="chevron_right" className="text-[18px]" />
            {job.languages.target}
          </p>
        )}
      </div>
      {job.warning && (
        <Notice tone="warning" className="text-left">
          {job.warning}
        </Notice>
      )}
      {progress && (
        <>
          <SmoothBar progress={progress} label={title} />
          <span className="tag tabular-nums">
            <Icon name="movie" className="text-[16px]" />
            {/* The total includes the closing slide, which is not counted. */}
            {progress.current} / {Math.max(1, progress.total - 1)} {t('export.slides')}
          </span>
        </>
      )}
      {isVideo && !progress && (
        <p className="animate-pulse text-sm text-muted">{t('export.mayTakeMinutes')}</p>
      )}
      <Button className="mt-2 w-full" disabled={isMinimizing} onClick={minimize}>
        {t('loader.continueInBackground')}
      </Button>
      <button type="button" className="link text-sm" onClick={() => job.cancel()}>
        {t('common.cancel')}
      </button>
    </Modal>
  );
}
