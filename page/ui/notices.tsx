import type { ReactNode } from 'react';
import { clamp } from '#model/clamp';
import { IconButton } from './controls/Button';
import type { Glyph } from './glyphs';
import { Icon } from './Icon';

export type Tone = 'info' | 'success' | 'warning' | 'danger';

const icons: Readonly<Record<Tone, Glyph>> = {
  info: 'info',
  success: 'check_circle',
  warning: 'warning',
  danger: 'error',
};

interface NoticeProps {
  readonly tone: Tone;
  /** An action such as "Retry": `<button className="font-semibold text-tone underline">`. */
  readonly action?: ReactNode;
  readonly className?: string;
  readonly children: ReactNode;
}

/** An inline status message or warning. */
export function Notice({ tone, action, className = '', children }: NoticeProps) {
  return (
    <div
      className={`notice tone-${tone} ${className}`}
      role={tone === 'danger' ? 'alert' : 'status'}
    >
      <Icon name={icons[tone]} />
      <div className="min-w-0 flex-1 wrap-anywhere">{children}</div>
      {action}
    </div>
  );
}

interface NoticeBarProps {
  /** The accessible name of the close button. */
  readonly closeLabel: string;
  onClose(): void;
  readonly lang?: string;
  /** The message, and what can be done about it. */
  readonly children: ReactNode;
}

/** Good news across the whole width, until it is closed. It takes room in the layout, and so covers nothing. */
export function NoticeBar({ closeLabel, onClose, lang, children }: NoticeBarProps) {
  return (
    <div
      lang={lang}
      role="status"
      className="notice tone-success flex-none items-center justify-center rounded-none border-x-0 border-t-0 py-1"
    >
      <Icon name={icons.success} />
      <div className="flex min-w-0 flex-wrap items-center gap-x-3">{children}</div>
      <IconButton small icon="close" title={closeLabel} onClick={onClose} />
    </div>
  );
}

interface EmptyProps {
  readonly icon: Glyph;
  readonly title: string;
  /** One sentence, and the next step where there is one. */
  readonly children?: ReactNode;
  readonly className?: string;
}

/** The empty state of a list. */
export function Empty({ icon, title, children, className = '' }: EmptyProps) {
  return (
    <div className={`empty ${className}`}>
      <Icon name={icon} />
      <h3 className="text-lg font-semibold text-ink">{title}</h3>
      {children}
    </div>
  );
}

interface ProgressProps {
  /** 0 to 1. Omit it for an indeterminate bar. */
  readonly value?: number;
  /** The accessible name. */
  readonly label: string;
  readonly className?: string;
}

/** A progress bar, for work that takes longer than two seconds. */
export function Progress({ value, label, className = '' }: ProgressProps) {
  const percent = value === undefined ? undefined : Math.round(clamp(value, 0, 1) * 100);
  return (
    <div
      className={`progress ${className}`}
      role="progressbar"
      aria-label={label}
      aria-valuenow={percent}
    >
      <i style={percent === undefined ? undefined : { width: `${percent}%` }} />
    </div>
  );
}
