import { useId, type ReactNode } from 'react';
import { Icon } from './Icon';

/*
 * Coloured SVG icons. They scale with the font size, and match the other icons in buttons and
 * menus.
 */

interface PictureProps {
  readonly className?: string;
  readonly title?: string;
}

interface EntryProps extends PictureProps {
  /** The item is selected, so the icon uses the current text colour. */
  readonly isActive?: boolean;
}

interface ShapeProps extends EntryProps {
  readonly from: string;
  readonly to: string;
  /** A solid colour that replaces the gradient. */
  readonly color?: string;
  children(fill: string): ReactNode;
}

/** A shape filled with a gradient, one colour, or the colour of the text. */
function Shape({ className, title, isActive, from, to, color, children }: ShapeProps) {
  const id = useId();
  const fill = isActive ? 'currentColor' : color || `url(#${id})`;
  return (
    <svg
      className={`size-[1em] flex-none ${className ?? ''}`}
      viewBox="0 0 24 24"
      role={title ? 'img' : undefined}
      aria-hidden={!title}
    >
      {title && <title>{title}</title>}
      <linearGradient id={id} x2="1" y2="1">
        <stop stopColor={from} />
        <stop offset="1" stopColor={to} />
      </linearGradient>
      {children(fill)}
    </svg>
  );
}

const amber = { from: '#FCD34D', to: '#F59E0B' };
const grey = { from: '#6B7280', to: '#1F2937' };

/** A folder, filled with `customColor` if given. */
export function FolderFilledIcon({ customColor, ...rest }: EntryProps & { customColor?: string }) {
  return (
    <Shape {...rest} {...amber} color={customColor}>
      {(fill) => (
        <path
          fill={fill}
          // Sets a black folder off from a dark ground.
          className="dark:stroke-ink/40"
          d="M2.5 6.8A2.3 2.3 0 0 1 4.8 4.5h4.3c.6 0 1.2.25 1.6.7L12.2 6.8h7A2.3 2.3 0 0 1 21.5 9.1v8.1a2.3 2.3 0 0 1-2.3 2.3H4.8a2.3 2.3 0 0 1-2.3-2.3z"
        />
      )}
    </Shape>
  );
}

/** Favourites. */
export function StarFilledIcon(props: EntryProps) {
  return (
    <Shape {...props} {...amber}>
      {(fill) => (
        <path
          fill={fill}
          stroke={fill}
          strokeWidth="1.5"
          strokeLinejoin="round"
          d="m12 3.5 2.6 5.4 5.9.8-4.3 4.1 1.05 5.9L12 16.9l-5.25 2.8 1.05-5.9L3.5 9.7l5.9-.8z"
        />
      )}
    </Shape>
  );
}

/** Guides stored in the cloud. */
export function CloudFilledIcon(props: EntryProps) {
  return (
    <Shape {...props} from="#67E8F9" to="#06B6D4">
      {(fill) => (
        <path
          fill={fill}
          d="M7 19a4.8 4.8 0 0 1-.7-9.55 6.3 6.3 0 0 1 12 1.65A4 4 0 0 1 17.8 19z"
        />
      )}
    </Shape>
  );
}

/** The trash. `isOpen` lifts its lid. */
export function TrashFilledIcon({ isOpen, ...rest }: EntryProps & { readonly isOpen?: boolean }) {
  return (
    <Shape {...rest} {...grey}>
      {(fill) => (
        <g fill={fill} className="dark:brightness-200">
          <path d="M6 8h12l-.8 11a2 2 0 0 1-2 1.9H8.8a2 2 0 0 1-2-1.9z" />
          <path
            d="M9.5 3h5l.8 1.5H19a1 1 0 0 1 0 2H5a1 1 0 0 1 0-2h3.7z"
            className="origin-[12px_5px] transition-transform duration-200 ease-out"
            style={isOpen ? { transform: 'translateY(-1px) rotate(-25deg)' } : undefined}
          />
        </g>
      )}
    </Shape>
  );
}

/** A new guide from a recording. */
export function RecordGradientIcon({ className = '', title }: PictureProps) {
  return (
    <Shape className={className} title={title} from="#EF4444" to="#EF4444">
      {(fill) => <circle cx="12" cy="12" r="8" fill={fill} />}
    </Shape>
  );
}

/** A new guide from a file. */
export function ImportGradientIcon(props: PictureProps) {
  return (
    <Shape {...props} from="#9CA3AF" to="#1F2937">
      {(fill) => (
        <path
          fill={fill}
          className="dark:brightness-200"
          d="M10.8 3h2.4v8.2h3.6L12 16.4l-4.8-5.2h3.6zM4 15h2.4v3.6h11.2V15H20v4.4A1.6 1.6 0 0 1 18.4 21H5.6A1.6 1.6 0 0 1 4 19.4z"
        />
      )}
    </Shape>
  );
}

/** A new guide, or anything else, written by the AI. */
export function AIGradientIcon({ className = '', title }: PictureProps) {
  return (
    <Icon name="smart_toy" title={title} className={`tone-question text-tint! ${className}`} />
  );
}

export function YoutubeIcon({ className = '', title = 'YouTube Icon' }: PictureProps) {
  return (
    <svg
      className={`size-[1em] flex-none ${className}`}
      viewBox="0 0 24 24"
      role={title ? 'img' : undefined}
      aria-label={title || undefined}
      aria-hidden={!title}
      fill="currentColor"
    >
      <path
        fillRule="evenodd"
        d="M12 4.5c-3.6 0-6.7.15-8 .5A2.8 2.8 0 0 0 2 7a27 27 0 0 0 0 10 2.8 2.8 0 0 0 2 2c1.3.35 4.4.5 8 .5s6.7-.15 8-.5a2.8 2.8 0 0 0 2-2 27 27 0 0 0 0-10 2.8 2.8 0 0 0-2-2c-1.3-.35-4.4-.5-8-.5M9.8 8.6l6 3.4-6 3.4z"
      />
    </svg>
  );
}

/** The four-colour mark that Google asks for on its sign-in buttons. */
export function GoogleIcon({ className = 'w-5 h-5', title }: PictureProps) {
  return (
    <svg
      className={className}
      viewBox="0 0 48 48"
      role={title ? 'img' : undefined}
      aria-hidden={!title}
    >
      {title && <title>{title}</title>}
      <path
        fill="#EA4335"
        d="M24 9.5c3.54 0 6.71 1.22 9.21 3.6l6.85-6.85C35.9 2.38 30.47 0 24 0 14.62 0 6.51 5.38 2.56 13.22l7.98 6.19C12.43 13.72 17.74 9.5 24 9.5z"
      />
      <path
        fill="#4285F4"
        d="M46.98 24.55c0-1.57-.15-3.09-.38-4.55H24v9.02h12.94c-.58 2.96-2.26 5.48-4.78 7.18l7.73 6c4.51-4.18 7.09-10.36 7.09-17.65z"
      />
      <path
        fill="#FBBC05"
        d="M10.53 28.59c-.48-1.45-.76-2.99-.76-4.59s.27-3.14.76-4.59l-7.98-6.19C.92 16.46 0 20.12 0 24c0 3.88.92 7.54 2.56 10.78l7.97-6.19z"
      />
      <path
        fill="#34A853"
        d="M24 48c6.48 0 11.93-2.13 15.89-5.81l-7.73-6c-2.15 1.45-4.92 2.3-8.16 2.3-6.26 0-11.57-4.22-13.47-9.91l-7.98 6.19C6.51 42.62 14.62 48 24 48z"
      />
    </svg>
  );
}

/** A standalone spinner. Buttons have their own `busy` prop. */
export function LoadingSpinnerIcon({ className = '', title = 'Cargando...' }: PictureProps) {
  const colour = className.includes('text-white') ? '' : 'text-primary';
  return (
    <svg
      className={`inline-block size-[1em] flex-none animate-spin ${colour} ${className}`}
      viewBox="0 0 24 24"
      role="status"
      aria-label={title}
    >
      <circle
        cx="12"
        cy="12"
        r="10"
        fill="none"
        stroke="currentColor"
        strokeWidth="4"
        opacity="0.25"
      />
      <path d="M12 0A12 12 0 0 0 0 12h4a8 8 0 0 1 8-8z" fill="currentColor" opacity="0.75" />
    </svg>
  );
}
