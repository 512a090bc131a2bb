import type { CSSProperties } from 'react';
import type { Glyph } from './glyphs';

export interface IconProps {
  readonly name: Glyph;
  /** Sets size and colour: `text-[18px] text-info`. Inside buttons and menus both are set already. */
  readonly className?: string;
  /** The accessible name, for an icon without a visible label. */
  readonly title?: string;
  readonly style?: CSSProperties;
}

/** Its letters fill a quarter of the height, and could hardly be read. */
const enlarged: Glyph = 'gif';

/** A glyph of the icon font. It inherits the text size and colour. */
export function Icon({ name, className = '', title, style }: IconProps) {
  return (
    <span
      className={`material-icons-outlined ${name === enlarged ? 'scale-160 ' : ''}${className}`}
      style={style}
      title={title}
      {...(title ? { role: 'img', 'aria-label': title } : { 'aria-hidden': true })}
    >
      {name}
    </span>
  );
}
