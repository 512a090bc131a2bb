/*
 * Draws a section's heading as a button with an arrow, while the caller holds the open state and
 * flips it in onToggle.
 */
import type { ReactNode } from 'react';
import { Icon } from '#page/ui/Icon';

interface SectionToggleProps {
  readonly isExpanded: boolean;
  /**
   * Receives no new value, so the caller derives it from the isExpanded that it passed in.
   */
  onToggle(): void;
  readonly className?: string;
  readonly children: ReactNode;
}

export function SectionToggle({
  isExpanded,
  onToggle,
  className = '',
  children,
}: SectionToggleProps) {
  return (
    <button
      type="button"
      aria-expanded={isExpanded}
      className={`flex min-h-8 min-w-0 items-center gap-1 rounded-sm px-1 text-sm font-semibold text-muted -outline-offset-2 hover:text-ink ${className}`}
      onClick={onToggle}
    >
      <Icon name={isExpanded ? 'expand_more' : 'chevron_right'} className="text-[20px]" />
      {children}
    </button>
  );
}
