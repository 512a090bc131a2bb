import type { CSSProperties } from 'react';
import type { Glyph } from './glyphs';

export interface IconProps {
  readonly name: Glyph;
  /** Sets size and colour: `text-[18px] text-info`. Inside buttons and menus both are set already. */
  readonly className?: string;
  /** What the icon says, where no word beside it says the same. */
  readonly title?: string;
  readonly style?: CSSProperties;
}

/** A sign of the icon font, as large as its text size and in the colour of the text. */
export function Icon({ name, className = '', title, style }: IconProps) {
  return (
    <span
      className={`material-icons-outlined ${className}`}
      style={style}
      title={title}
      {...(title ? { role: 'img', 'aria-label': title } : { 'aria-hidden': true })}
    >
      {name}
    </span>
  );
}
