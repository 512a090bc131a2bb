import { useRef, useState, type ComponentProps, type RefObject } from 'react';
import { createPortal } from 'react-dom';
import type { Point } from '#model/geometry';
import { layerEvents, useLayer } from './layers';

interface PopupProps extends Omit<ComponentProps<'div'>, 'popover' | 'ref'> {
  /** The element or point that the popup is positioned against. */
  readonly anchor: RefObject<HTMLElement | null> | Point;
  /** Called on Escape or an outside click. Without it the popup stays until unmounted. */
  onClose?(): void;
  /** The preferred placement, used if there is room. `-end` aligns with the anchor's right edge. */
  readonly place?: 'below' | 'below-end' | 'above' | 'above-end' | 'beside';
}

/** An anchored panel for content that does not fit a Menu. `usePopup` manages its state. */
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
  const pointAnchor = useRef<HTMLElement>(null);
  const point = 'x' in anchor ? anchor : undefined;
  useLayer(panel, {
    anchor: 'x' in anchor ? pointAnchor : anchor,
    onEscape: onClose,
    onPressOutside: onClose,
  });
  return (
    <>
      {/* In place, a contained or transformed ancestor would shift the fixed anchor. */}
      {point &&
        createPortal(
          <i ref={pointAnchor} className="fixed" style={{ left: point.x, top: point.y }} />,
          document.body,
        )}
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

/** Props to spread on a popup's trigger button. */
export interface PopupButtonProps {
  readonly ref: RefObject<HTMLButtonElement | null>;
  readonly 'aria-expanded': boolean;
  onClick(): void;
}

/**
 * State for a button that toggles a popup:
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
