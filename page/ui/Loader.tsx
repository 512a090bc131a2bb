/*
 * Draws one card that is either waiting or failed, decided on each render from the props. While
 * waiting it shows a spinner, or a bar once there are steps to count. Continuing in the background
 * starts in the child that holds the button, animates the surrounding card, and reaches the parent
 * when a timer ends. After a failure it offers the recovery actions that have a callback and folds
 * the technical text away. The parent owns status and progress; the state kept here concerns only
 * animation, folding and the copy tooltip.
 */
import { useEffect, useEffectEvent, useId, useRef, useState, type ReactNode } from 'react';
import { Button, IconButton } from './controls/Button';
import { Icon } from './Icon';
import { splitDetails } from './text/Details';
import { useTranslation } from './text/translation';

/** A user-facing error title and the technical details. */
export interface ErrorRecord {
  readonly title: string;
  readonly details: string;
}

/** Progress, as completed and total steps. */
export interface Steps {
  readonly current: number;
  readonly total: number;
}

interface LoaderProps {
  /** A status text or an error. */
  readonly status?: string | ErrorRecord;
  /**
   * Replaces the spinner with a bar and widens the card to `xl`, whatever `size` says. A new
   * object counts as a new step even if its numbers are equal.
   */
  readonly progress?: Steps;
  /** While loading: continue in the background. After an error: return to the library. */
  onBackToLibrary?(): void;
  /** When set, the error state is shown regardless of `status`. */
  onRetry?(): void;
  onCancel?(): void;
  /**
   * This and the next callback are read only in the error state, where each adds a tile; setting
   * one does not bring that state about.
   */
  onDownloadVideo?(): void;
  onCreateGuideNoVideo?(): void;
  readonly id?: string;
  readonly size?: keyof typeof widths;
}

const widths = {
  sm: 'max-w-[24rem]',
  md: 'max-w-[28rem]',
  lg: 'max-w-[36rem]',
  xl: 'max-w-[42rem]',
};

/** A full-view card for loading, progress and error recovery. */
export function Loader(props: LoaderProps) {
  const { status, onRetry, progress, id, size = 'md' } = props;
  // A string status can belong to an error too: with `onRetry` set it becomes the title of the
  // failure, without details.
  const failed = onRetry !== undefined || typeof status === 'object';
  const [leaving, setLeaving] = useState(false);
  return (
    <section
      id={id}
      className={`card @container w-full p-8 text-center shadow-lg ${widths[progress ? 'xl' : size]} ${leaving ? 'animate-to-bell' : ''}`}
    >
      {failed ? <Failure {...props} /> : <Waiting {...props} onLeave={() => setLeaving(true)} />}
    </section>
  );
}

function Waiting({
  status,
  progress,
  onBackToLibrary,
  onCancel,
  onLeave,
}: LoaderProps & { onLeave(): void }) {
  const { t } = useTranslation();
  const title = typeof status === 'string' ? status : t('app.loader.loading');
  const [left, setLeft] = useState(false);
  // The timer calls the callback of the latest render, and a new callback from the parent does not
  // restart the 600 ms, since the effect depends on `left` alone.
  const goBack = useEffectEvent(() => onBackToLibrary?.());

  // Notify the parent after the exit animation, unless the card is unmounted first.
  useEffect(() => {
    if (!left) return undefined;
    const timer = setTimeout(() => goBack(), 600);
    return () => clearTimeout(timer);
  }, [left]);

  // Setting `left` starts the timer and disables the button, so the exit runs once; `onLeave`
  // makes the card animate meanwhile.
  function leave() {
    window.dispatchEvent(new Event('trigger-notification-pulse'));
    setLeft(true);
    onLeave();
  }
  return (
    <div className="grid justify-items-center gap-4">
      {!progress && <Spinner />}
      <div role="status">
        <h2 className="text-lg font-semibold wrap-anywhere">{title}</h2>
        <p className="mt-1 text-muted">{t('app.loader.pleaseWait')}</p>
      </div>
      {progress && <SmoothBar progress={progress} label={title} />}
      {onBackToLibrary && (
        <Button className="mt-2 w-full" disabled={left} onClick={leave}>
          {t('loader.continueInBackground')}
        </Button>
      )}
      {onCancel && (
        <button type="button" className="link text-sm" onClick={onCancel}>
          {t('common.cancel')}
        </button>
      )}
    </div>
  );
}

/**
 * A radius of 25 makes a circumference of about 157, so the dash of 118 and the gap of 40 go round
 * once and leave a single arc of three quarters. The generated id keeps the gradients of several
 * spinners apart.
 */
export function Spinner() {
  const id = useId();
  return (
    <svg className="size-14 animate-spin" viewBox="0 0 56 56" fill="none" aria-hidden>
      <linearGradient id={id}>
        <stop stopColor="#3b82f6" />
        <stop offset="0.5" stopColor="#a855f7" />
        <stop offset="1" stopColor="#ec4899" />
      </linearGradient>
      <circle
        cx="28"
        cy="28"
        r="25"
        stroke={`url(#${id})`}
        strokeWidth="5"
        strokeLinecap="round"
        strokeDasharray="118 40"
      />
    </svg>
  );
}

/**
 * Jumps to the completed step, then trickles towards the next so that it never looks stuck. Both
 * are CSS transitions, so no script runs while it moves.
 */
export function SmoothBar({
  progress,
  label,
}: {
  readonly progress: Steps;
  readonly label: string;
}) {
  const { current, total } = progress;
  // The step whose jump is over. Its 600 ms outlast the 0.5 s transition, so the trickle starts
  // only once the bar has arrived.
  const [tricklingFrom, setTricklingFrom] = useState<Steps>();
  useEffect(() => {
    const timer = setTimeout(() => setTricklingFrom(progress), 600);
    return () => clearTimeout(timer);
  }, [progress]);

  // Compared by identity: a new `progress` makes this false in the same render, so the bar jumps
  // without waiting for the effect. The last step does not trickle, as nothing follows it.
  const isTrickling = tricklingFrom === progress && current < total;
  // With 2 of 5 steps done the bar moves to 40% in half a second, then creeps to 2.95 / 5 = 59%
  // over 15 seconds, just short of the next step at 60%. `aria-valuenow` stays at 40 throughout.
  const percent = ((isTrickling ? current + 0.95 : current) / total) * 100;
  return (
    <div
      className="progress h-4 w-full max-w-80"
      role="progressbar"
      aria-label={label}
      aria-valuenow={Math.round((current / total) * 100)}
    >
      <i
        className="animate-ai-ground bg-ai starting:w-0!"
        style={{ width: `${percent}%`, transitionDuration: isTrickling ? '15s' : '0.5s' }}
      />
    </div>
  );
}

function Failure({
  status,
  onBackToLibrary,
  onRetry,
  onDownloadVideo,
  onCreateGuideNoVideo,
}: LoaderProps) {
  const { t } = useTranslation();
  const title = typeof status === 'object' ? status.title : status;
  const [reason, technical] = splitDetails(typeof status === 'object' ? status.details : '');
  // Without a technical part the reason itself goes into the folding block instead of a paragraph;
  // an empty text leaves the block out.
  const details = technical ?? reason;
  // Going back to the library does not count. Without any of these three the card drops the hint
  // about trying again and shows the details unfolded.
  const hasWayOut = Boolean(onRetry ?? onDownloadVideo ?? onCreateGuideNoVideo);
  return (
    <div className="grid justify-items-center" role="alert">
      <span
        className="grid size-16 animate-bob place-items-center rounded-full bg-linear-to-br from-[#f87171] to-[#b91c1c] text-2xl font-bold text-white"
        aria-hidden
      >
        !
      </span>
      <h2 className="mt-4 text-xl font-semibold wrap-anywhere">
        {title ?? t('app.loader.loading')}
      </h2>
      {technical !== undefined && <p className="mt-2 wrap-anywhere">{reason}</p>}
      {/* It promises a way to try again. */}
      {hasWayOut && <p className="mt-2 text-muted">{t('loader.errorDescription')}</p>}
      {(onDownloadVideo || onCreateGuideNoVideo) && (
        <div className="mt-6 w-full rounded-lg bg-subtle p-4">
          <h3 className="text-sm font-semibold">{t('loader.recoveryOptions')}</h3>
          <div className="mt-3 grid gap-3 @md:auto-cols-fr @md:grid-flow-col">
            {onDownloadVideo && (
              <Tile icon="download" onClick={onDownloadVideo}>
                {t('loader.downloadVideo')}
              </Tile>
            )}
            {onCreateGuideNoVideo && (
              <Tile icon="menu_book" onClick={onCreateGuideNoVideo}>
                {t('loader.createGuideNoVideo')}
              </Tile>
            )}
          </div>
        </div>
      )}
      <div className="mt-6 flex flex-wrap justify-center gap-3">
        <Button onClick={onBackToLibrary}>{t('common.backToLibrary')}</Button>
        {onRetry && (
          <Button kind="primary" icon="refresh" onClick={onRetry}>
            {t('common.retry')}
          </Button>
        )}
      </div>
      {details && <Details text={details} startsOpen={!hasWayOut} />}
    </div>
  );
}

interface TileProps {
  readonly icon: 'download' | 'menu_book';
  onClick(): void;
  readonly children: ReactNode;
}

function Tile({ icon, onClick, children }: TileProps) {
  return (
    <button
      type="button"
      className="card grid justify-items-center gap-1 p-4 text-sm font-semibold"
      onClick={onClick}
    >
      <Icon name={icon} className="text-primary" />
      {children}
    </button>
  );
}

interface DetailsProps {
  readonly text: string;
  readonly startsOpen: boolean;
}

function Details({ text, startsOpen }: DetailsProps) {
  const { t } = useTranslation();
  const [open, setOpen] = useState(startsOpen);
  const [copied, setCopied] = useState(false);
  const timer = useRef<number>(undefined);
  useEffect(() => () => clearTimeout(timer.current), []);

  async function copy() {
    try {
      await navigator.clipboard.writeText(text);
    } catch {
      return; // skip the "copied" tooltip; the text can still be selected
    }
    setCopied(true);
    // Pressing again restarts the wait: after presses at 0 and 2 seconds the tooltip goes at 4.5,
    // where the first timer would have removed it at 2.5.
    clearTimeout(timer.current);
    timer.current = window.setTimeout(() => setCopied(false), 2500);
  }
  return (
    <div className="mt-4 w-full">
      <button
        type="button"
        className="link text-sm"
        aria-expanded={open}
        onClick={() => setOpen(!open)}
      >
        {t(open ? 'loader.hideDetails' : 'loader.showDetails')}
      </button>
      {open && (
        <div className="mt-2 flex items-start gap-2 text-left">
          <pre className="max-h-32 min-w-0 flex-1 overflow-auto rounded-md bg-subtle p-3 font-mono text-xs wrap-anywhere whitespace-pre-wrap select-text">
            {text}
          </pre>
          <div className="relative">
            <IconButton small icon="content_copy" title={t('loader.copyDetails')} onClick={copy} />
            {copied && (
              <span role="status" className="tooltip absolute right-0 bottom-full mb-1">
                {t('common.copied')}
              </span>
            )}
          </div>
        </div>
      )}
    </div>
  );
}
