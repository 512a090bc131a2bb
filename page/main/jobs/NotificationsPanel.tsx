/*
 * Lists notifications in a popup anchored to the bell, or says that there are none. The panel
 * keeps no state: the entries come in as props, and clearing, clicking and closing go back out
 * through callbacks. Each row turns its entry into an icon, a title, a shortened message and an
 * age, and reports a click with the whole entry, so the caller decides what the entry's action
 * does.
 */
import type { RefObject } from 'react';
import { isClickable } from '#page/hub/jobs/panel';
import type { AppNotification } from '#page/hub/jobs/state';
import { Button } from '#page/ui/controls/Button';
import { Icon } from '#page/ui/Icon';
import { Popup } from '#page/ui/overlays/Popup';
import { splitDetails } from '#page/ui/text/Details';
import { useTranslation } from '#page/ui/text/translation';
import { TimeAgo } from './TimeAgo';

interface PanelProps {
  /** The bell. A press on it is not a press outside the panel. */
  readonly anchor: RefObject<HTMLElement | null>;
  /**
   * Shown in the given order, without sorting here.
   */
  readonly notifications: readonly AppNotification[];
  onClear(): void;
  /**
   * Called for a press on the row and for a press on its retry button alike, so the handler has to
   * tell from `entry.action` what to do.
   */
  onNotificationClick(entry: AppNotification): void;
  onClose(): void;
}

export function NotificationsPanel({
  anchor,
  notifications,
  onClear,
  onNotificationClick,
  onClose,
}: PanelProps) {
  const { t } = useTranslation();
  return (
    <Popup
      anchor={anchor}
      onClose={onClose}
      place="below-end"
      aria-label={t('notifications.title')}
      className="menu animate-drop-in w-[24rem] p-0 outline-none"
    >
      <header className="flex min-h-12 items-center justify-between gap-2 border-b py-2 pr-2 pl-4">
        {/* The focus starts here, so that a second Enter on the bell does not clear the list. */}
        <h2 data-autofocus tabIndex={-1} className="font-semibold outline-none">
          {t('notifications.title')}
        </h2>
        {notifications.length > 0 && (
          <Button kind="quiet" small icon="clear_all" onClick={onClear}>
            {t('notifications.clearAll')}
          </Button>
        )}
      </header>
      {notifications.length === 0 ? (
        <p className="p-8 text-center text-muted">{t('notifications.noNotifications')}</p>
      ) : (
        <ul className="max-h-[32rem] divide-y overflow-y-auto">
          {notifications.map((entry) => (
            <Row key={entry.id} entry={entry} onClick={() => onNotificationClick(entry)} />
          ))}
        </ul>
      )}
    </Popup>
  );
}

/**
 * Stacks the content over a button that fills the row. The content ignores the pointer, so a press
 * on the text or on the download tag falls through to that button. The retry button takes the
 * pointer back for itself. It is a sibling of the large button, not its child, so one press runs
 * `onClick` once.
 */
function Row({ entry, onClick }: { readonly entry: AppNotification; onClick(): void }) {
  const { t } = useTranslation();
  const { title, status, action } = entry;
  // The row shows the first part of the split message. If that is empty, the paragraph is left
  // out, the tooltip holds just the title, and a download entry gets its tag.
  const [message] = splitDetails(entry.message ?? '');
  return (
    <li
      className="group relative flex gap-3 px-4 py-3"
      title={message ? `${title}\n\n${message}` : title}
    >
      {/* Behind the content, not around it, because buttons cannot be nested. */}
      {isClickable(entry) && (
        <button
          type="button"
          aria-label={title}
          className="absolute inset-0 cursor-pointer -outline-offset-2 group-hover:bg-ink/7"
          onClick={onClick}
        />
      )}
      <span className="pointer-events-none relative flex size-5 flex-none">
        <StatusIcon status={status} />
      </span>
      <div className="pointer-events-none relative grid min-w-0 flex-1 gap-1">
        <div className="@container overflow-hidden">
          <p className="marquee text-sm font-semibold">{title}</p>
        </div>
        {message && (
          <p
            className={`line-clamp-2 text-xs wrap-anywhere ${status === 'error' ? 'text-danger' : 'text-muted'}`}
          >
            {message}
          </p>
        )}
        <div className="flex items-center justify-between gap-2">
          <TimeAgo timestamp={entry.timestamp} />
          {action?.kind === 'download' && !message && (
            <span className="tag">
              <Icon name="download" className="text-[16px]" />
              {t('notifications.downloadFile')}
            </span>
          )}
          {action?.kind === 'retry' && (
            <Button small icon="refresh" className="pointer-events-auto" onClick={onClick}>
              {t('common.retry')}
            </Button>
          )}
        </div>
      </div>
    </li>
  );
}

/**
 * An entry without one of these statuses gets no icon. The caller's fixed-size span still takes up
 * the space, so the titles stay aligned.
 */
function StatusIcon({ status }: Pick<AppNotification, 'status'>) {
  if (status === 'processing') return <span className="spinner text-primary" />;
  if (status === 'completed')
    return <Icon name="check_circle" className="text-[20px] text-success" />;
  if (status === 'error') return <Icon name="error" className="text-[20px] text-danger" />;
  return null;
}
