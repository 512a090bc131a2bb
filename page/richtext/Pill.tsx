import type { ComponentProps, MouseEvent } from 'react';
import { IconButton } from '#page/ui/controls/Button';
import { useTranslation } from '#page/ui/text/translation';

interface PillProps extends ComponentProps<'div'> {
  onClose(): void;
}

/** A bar at the bottom of the editor. Pressing its buttons leaves the focus and the selection alone. */
export function Pill({ onClose, children, ...rest }: PillProps) {
  const { t } = useTranslation();
  function handleMouseDown(event: MouseEvent) {
    event.stopPropagation();
    if (!(event.target instanceof HTMLInputElement)) event.preventDefault();
  }
  return (
    <div
      {...rest}
      role="none"
      className="pointer-events-auto flex max-w-full items-center gap-2 rounded-full border bg-raised p-1.5 text-sm shadow-md has-[input:focus]:border-primary"
      onMouseDown={handleMouseDown}
    >
      {children}
      <IconButton
        small
        icon="close"
        title={t('common.cancel')}
        className="rounded-full"
        onClick={onClose}
      />
    </div>
  );
}

/** The circle at the start of a pill. */
export function PillBadge({ className, children }: ComponentProps<'span'>) {
  return (
    <span
      className={`grid size-8 shrink-0 place-items-center rounded-full *:text-[18px] ${className}`}
    >
      {children}
    </span>
  );
}
