import { useRef, useState, type ComponentProps, type RefObject } from 'react';
import { layerEvents, useLayer } from './layers';

export interface Point {
  readonly x: number;
  readonly y: number;
}

interface PopupProps extends Omit<ComponentProps<'div'>, 'popover' | 'ref'> {
  /** The button it belongs to, or the point that was pressed. */
  readonly anchor: RefObject<HTMLElement | null> | Point;
  /** Escape, a press outside. Absent: it stays until its owner removes it. */
  onClose?(): void;
  /** Where it opens as long as there is room: below its button and level with its left or right edge, above it, or beside it. */
  readonly place?: 'below' | 'below-end' | 'above' | 'above-end' | 'beside';
}

/** A small panel beside a button, for more than a Menu holds. `usePopup` opens and closes it. */
export function Popup({
  anchor,
  onClose,
  place = 'below',
  className = '',
  role = 'group',
  onKeyDown,
  children,
  ...rest
}: PopupProps) {
  const panel = useRef<HTMLDivElement>(null);
  const spot = useRef<HTMLElement>(null);
  const point = 'x' in anchor ? anchor : undefined;
  useLayer(panel, {
    anchor: 'x' in anchor ? spot : anchor,
    onEscape: onClose,
    onPressOutside: onClose,
  });
  return (
    <>
      {point && <i ref={spot} className="fixed" style={{ left: point.x, top: point.y }} />}
      <div
        tabIndex={-1}
        role={role}
        {...rest}
        {...layerEvents(onKeyDown)}
        ref={panel}
        popover="manual"
        className={`popup popup-${place} ${className}`}
      >
        {children}
      </div>
    </>
  );
}

/** What the button of a popup needs, to be spread on it. */
export interface PopupButtonProps {
  readonly ref: RefObject<HTMLButtonElement | null>;
  readonly 'aria-expanded': boolean;
  onClick(): void;
}

/**
 * A button that opens a popup and closes it again:
 * `<Button {...popup.button}>…</Button> {popup.open && <Popup {...popup.panel}>…</Popup>}`
 */
export function usePopup() {
  const [open, setOpen] = useState(false);
  const ref = useRef<HTMLButtonElement>(null);
  const close = () => setOpen(false);
  const button: PopupButtonProps = {
    ref,
    'aria-expanded': open,
    onClick: () => setOpen((before) => !before),
  };
  return { open, close, button, panel: { anchor: ref, onClose: close } };
}
