import type { ComponentProps } from 'react';
import type { Glyph } from '../glyphs';
import { Icon } from '../Icon';

interface ButtonProps extends ComponentProps<'button'> {
  /**
   * `primary`: the main action, one per view. `danger`: an irreversible action. `quiet`: for
   * toolbars and next to text. Everything else is `plain`.
   */
  readonly kind?: 'plain' | 'primary' | 'danger' | 'quiet';
  readonly small?: boolean;
  readonly icon?: Glyph;
  /**
   * Shows a spinner instead of the icon and disables the button. The label should name the
   * activity.
   */
  readonly busy?: boolean;
}

const kinds = { plain: '', primary: 'btn-primary', danger: 'btn-danger', quiet: 'btn-quiet' };

/** A text button. Use `aria-pressed` for toggles. It submits a form only with `type="submit"`. */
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
  /** The tooltip and accessible name. */
  readonly title: string;
  readonly small?: boolean;
  readonly busy?: boolean;
}

/** An icon-only button. */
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
