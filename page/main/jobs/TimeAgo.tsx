/*
 * Turns a timestamp into a short relative age and keeps it current with a timer. The component
 * stores the current time, and each tick renders the text again through `formatTimeAgo`.
 */
import { useEffect, useState } from 'react';
import type { Translate } from '#locales/translate';
import { useTranslation } from '#page/ui/text/translation';

const minuteMs = 60_000;

/** Largest first. */
const units = [
  { key: 'notifications.daysAgo', ms: 24 * 60 * minuteMs },
  { key: 'notifications.hoursAgo', ms: 60 * minuteMs },
  { key: 'notifications.minutesAgo', ms: minuteMs },
] as const;

export function formatTimeAgo(t: Translate, elapsedMs: number): string {
  // The first match wins, hence the order of `units`. 3,599,000 ms misses the hour and gives 59
  // minutes. Less than a minute, or a negative time from a clock that runs ahead, matches nothing
  // and reads as just now.
  const unit = units.find(({ ms }) => elapsedMs >= ms);
  return unit
    ? t(unit.key, { count: Math.floor(elapsedMs / unit.ms) })
    : t('notifications.justNow');
}

/** The time since `timestamp`, refreshed every minute. */
export function TimeAgo({ timestamp }: { readonly timestamp: string }) {
  const { t } = useTranslation();
  const [now, setNow] = useState(Date.now);
  useEffect(() => {
    const timer = setInterval(() => setNow(Date.now()), minuteMs);
    return () => clearInterval(timer);
  }, []);
  return (
    <time dateTime={timestamp} className="text-xs text-muted">
      {formatTimeAgo(t, now - Date.parse(timestamp))}
    </time>
  );
}
