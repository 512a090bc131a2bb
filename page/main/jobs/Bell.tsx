/*
 * Shows the state of the signed-in user's notifications and opens their panel. The entries and the
 * open flag come from the hub, so other code can change both, while the pulse is local and is
 * started by a window event. One filtered list feeds the badge, the progress bar and the panel,
 * which therefore agree.
 */
import { useEffect, useRef, useState } from 'react';
import { useShallow } from 'zustand/react/shallow';
import { bellPulseEvent } from '#page/hub/jobs/notifications';
import {
  closeNotificationsPanel,
  handleClearNotifications,
  handleNotificationClick,
  handleToggleNotificationsPanel,
} from '#page/hub/jobs/panel';
import { useHub } from '#page/hub/store';
import { useSession } from '#page/session/session';
import { IconButton } from '#page/ui/controls/Button';
import { Progress } from '#page/ui/notices';
import { useTranslation } from '#page/ui/text/translation';
import { NotificationsPanel } from './NotificationsPanel';

const pulseMs = 3000;
/**
 * Nine unread entries show as 9, ten or more as 9+.
 */
const maxBadgeCount = 9;

/** The header's bell, with the count of unread entries, a bar while work is running, and its panel. */
export function Bell() {
  const { t } = useTranslation();
  const userId = useSession((session) => session.user?.uid);
  // The filter builds a new array each time it runs. The shallow comparison keeps the old one as
  // long as it holds the same entries; without it, each hub change would look like new data.
  const notifications = useHub(
    useShallow((hub) => hub.notifications.filter((entry) => entry.userId === userId)),
  );
  const isOpen = useHub((hub) => hub.isNotificationsPanelOpen);
  const isPulsing = usePulse();
  // Handed to the panel as its anchor.
  const button = useRef<HTMLButtonElement>(null);
  const unread = notifications.filter((entry) => !entry.read).length;
  return (
    <div className="relative flex">
      <IconButton
        ref={button}
        icon="notifications"
        title={t('notifications.title')}
        aria-expanded={isOpen}
        aria-describedby={unread > 0 ? 'unread-notifications' : undefined}
        className={isPulsing ? 'animate-ring text-primary' : ''}
        onClick={handleToggleNotificationsPanel}
      />
      {unread > 0 && (
        <span
          id="unread-notifications"
          className="badge pointer-events-none absolute -top-1 -right-1"
        >
          {unread > maxBadgeCount ? `${maxBadgeCount}+` : unread}
        </span>
      )}
      {notifications.some((entry) => entry.status === 'processing') && (
        <Progress
          label={t('notifications.processing')}
          className="pointer-events-none absolute inset-x-2 bottom-0.5 h-[3px]"
        />
      )}
      {isOpen && (
        <NotificationsPanel
          anchor={button}
          notifications={notifications}
          onClear={() => void handleClearNotifications()}
          onNotificationClick={(entry) => void handleNotificationClick(entry)}
          onClose={closeNotificationsPanel}
        />
      )}
    </div>
  );
}

/** A trigger during a pulse changes no state, and so does not extend it. */
function usePulse(): boolean {
  const [isPulsing, setPulsing] = useState(false);
  // Listens only while the bell is mounted. An event sent while the header has taken the bell away
  // is lost.
  useEffect(() => {
    const start = () => setPulsing(true);
    window.addEventListener(bellPulseEvent, start);
    return () => window.removeEventListener(bellPulseEvent, start);
  }, []);
  // Kept apart from the listener, so the timer starts when the state turns true. The cleanup stops
  // the timer if the bell is unmounted during a pulse.
  useEffect(() => {
    if (!isPulsing) return undefined;
    // The last argument is passed on to setPulsing, so after three seconds the timer calls
    // setPulsing(false).
    const timer = setTimeout(setPulsing, pulseMs, false);
    return () => clearTimeout(timer);
  }, [isPulsing]);
  return isPulsing;
}
