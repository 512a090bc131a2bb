/*
 * Lays out a dialog's heading as an icon, a title over a muted subtitle, and an optional badge.
 */
import type { ReactNode } from 'react';
import type { Glyph } from '#page/ui/glyphs';
import { Icon } from '#page/ui/Icon';

interface DialogTitleProps {
  readonly icon: Glyph;
  readonly title: string;
  readonly subtitle: string;
  /** Stands at the right end. */
  readonly badge?: ReactNode;
}

/** The `title` of the video and GIF dialogs. */
export function DialogTitle({ icon, title, subtitle, badge }: DialogTitleProps) {
  // `min-w-0` lets the text column shrink below its content, so that a long subtitle is cut off;
  // its tooltip has the full text.
  return (
    <span className="flex items-center gap-3">
      <Icon name={icon} className="text-primary" />
      <span className="grid min-w-0 flex-1">
        {title}
        <span className="truncate text-sm font-normal text-muted" title={subtitle}>
          {subtitle}
        </span>
      </span>
      {badge}
    </span>
  );
}
