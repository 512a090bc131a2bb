/*
 * Shows a spinner and the state of the blur or crop job that a waiting action depends on. The job
 * is looked up in the hub on each change, so its text follows along, and the button hands the
 * decision to give up to `onClose`.
 */
import { hidingJob } from '#page/hub/jobs/hiding';
import { useHub } from '#page/hub/store';
import { Button } from '#page/ui/controls/Button';
import { Spinner } from '#page/ui/Loader';
import { Modal } from '#page/ui/overlays/Dialog';
import { useTranslation } from '#page/ui/text/translation';

interface Props {
  readonly guideIds: readonly string[];
  readonly frameIndex?: number;
  /** Drops what waits. */
  onClose(): void;
}

/** What waits for a blur or crop, and how far that is. It closes by itself; see `waitForHiding`. */
export function HidingWait({ guideIds, frameIndex, onClose }: Props) {
  const { t } = useTranslation();
  // There may be no matching job, for example just as it ends. The title and spinner then stay and
  // the line below is empty; otherwise the status is preferred to the job's title.
  const job = useHub((hub) => hidingJob(hub, guideIds, frameIndex));
  const title = t('loader.waitingForHiding');
  return (
    <Modal
      aria-label={title}
      className="grid max-w-sm grid-cols-1 justify-items-center gap-4 p-8 text-center"
    >
      <Spinner />
      <div role="status" className="grid gap-1">
        <h2 className="text-lg font-semibold">{title}</h2>
        <p className="text-balance text-muted">{job?.status ?? job?.title}</p>
      </div>
      <Button className="mt-2 w-full" onClick={onClose}>
        {t('common.cancel')}
      </Button>
    </Modal>
  );
}
