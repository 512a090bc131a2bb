import type { ComponentProps } from 'react';
import type { Glyph } from './glyphs';
import { Icon } from './Icon';

interface ButtonProps extends ComponentProps<'button'> {
  /**
   * `primary`: what most people came to do, once a view. `danger`: something is lost for good.
   * `quiet`: in toolbars and beside text. Everything else is `plain`.
   */
  readonly kind?: 'plain' | 'primary' | 'danger' | 'quiet';
  readonly small?: boolean;
  readonly icon?: Glyph;
  /** At work: turns a ring in place of the icon and takes no presses. Let the label say what it does. */
  readonly busy?: boolean;
}

const kinds = { plain: '', primary: 'btn-primary', danger: 'btn-danger', quiet: 'btn-quiet' };

/** A button with words. Chosen or not: `aria-pressed`. It submits a form only with `type="submit"`. */
export function Button({
  kind = 'plain',
  small,
  icon,
  busy,
  className = '',
  disabled,
  children,
  ...rest
}: ButtonProps) {
  return (
    <button
      type="button"
      {...rest}
      className={`btn ${kinds[kind]} ${small ? 'btn-sm' : ''} ${className}`}
      disabled={disabled || busy}
      aria-busy={busy}
    >
      {icon && <Icon name={icon} />}
      {children}
    </button>
  );
}

interface IconButtonProps extends Omit<ComponentProps<'button'>, 'children'> {
  readonly icon: Glyph;
  /** The name of the button: its tooltip, and what a screen reader says. */
  readonly title: string;
  readonly small?: boolean;
  readonly busy?: boolean;
}

/** A button that is only an icon. */
export function IconButton({
  icon,
  title,
  small,
  busy,
  className = '',
  disabled,
  ...rest
}: IconButtonProps) {
  return (
    <button
      type="button"
      {...rest}
      className={`btn btn-icon ${small ? 'btn-sm' : ''} ${className}`}
      disabled={disabled || busy}
      aria-busy={busy}
      title={title}
      aria-label={title}
    >
      <Icon name={icon} />
    </button>
  );
}
