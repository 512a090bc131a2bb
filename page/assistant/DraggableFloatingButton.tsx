/*
 * Keeps a button at the right edge whose top follows the pointer while it is pressed. A press
 * records where pointer and button were, moves are measured from there, and the release decides
 * between click and drag. Pointer clicks are therefore reported on release, and keyboard clicks by
 * the click event.
 */
import { type PointerEvent, type ReactNode, useEffect, useState } from 'react';
import { clamp } from '#model/clamp';

const SIZE = 56;
const INITIAL_OFFSET_FROM_BOTTOM = 100;
/**
 * Leaves 4 px below the button, which is 56 px high.
 */
const OFFSET_FROM_BOTTOM_AFTER_RESIZE = 60;
const DRAG_THRESHOLD = 5;

interface Props {
  readonly title: string;
  readonly initialPosition?: { readonly y: number };
  readonly className?: string;
  readonly children: ReactNode;
  /** Called for a press that did not become a drag, and for Enter or Space. */
  onClick(): void;
}

interface Press {
  readonly pointerY: number;
  readonly buttonY: number;
  readonly isDrag: boolean;
}

function titleBarHeight(): number {
  const { documentElement: root } = document;
  return Number.parseFloat(getComputedStyle(root).getPropertyValue('--titlebar-height'));
}

/** A button on the window's right edge that can be slid up and down. */
export function DraggableFloatingButton(props: Props) {
  const { title, initialPosition, className = '', children, onClick } = props;
  const [y, setY] = useState(
    () => initialPosition?.y || window.innerHeight - INITIAL_OFFSET_FROM_BOTTOM,
  );
  const [press, setPress] = useState<Press>();

  useEffect(() => {
    function keepInWindow() {
      // Only ever moves the button up: a window that grows leaves it where it is.
      setY((top) => Math.min(top, window.innerHeight - OFFSET_FROM_BOTTOM_AFTER_RESIZE));
    }
    window.addEventListener('resize', keepInWindow);
    return () => window.removeEventListener('resize', keepInWindow);
  }, []);

  function handlePointerDown(event: PointerEvent) {
    if (event.button !== 0) return;
    // The pointer easily leaves the small button during a drag; with the capture its moves and its
    // release still arrive here.
    event.currentTarget.setPointerCapture(event.pointerId);
    setPress({ pointerY: event.clientY, buttonY: y, isDrag: false });
  }

  function handlePointerMove(event: PointerEvent) {
    if (!press) return;
    const distance = event.clientY - press.pointerY;
    // Once set, this stays set for the rest of the press, so returning to the start does not turn
    // a drag back into a click.
    if (Math.abs(distance) > DRAG_THRESHOLD) setPress({ ...press, isDrag: true });
    // Counted from the start of the press, not from the last move, so the button meets the pointer
    // again after being held at a limit. Pressed at 400 with its top at 380, it lies at 430 when
    // the pointer is at 450.
    setY(clamp(press.buttonY + distance, titleBarHeight(), window.innerHeight - SIZE));
  }

  function handlePointerUp() {
    setPress(undefined);
    if (press && !press.isDrag) onClick();
  }

  // With the transition on, the button would lag behind the pointer; it is meant for the jump
  // after a resize.
  const motion = press ? '' : 'transition-[top] duration-300 ease-out';
  return (
    <button
      type="button"
      title={title}
      aria-label={title}
      className={`fixed right-0 z-header grid touch-none place-items-center rounded-l-lg bg-primary text-on-primary shadow-md [-webkit-app-region:no-drag] ${motion} ${className}`}
      style={{ top: y, width: SIZE, height: SIZE }}
      onPointerDown={handlePointerDown}
      onPointerMove={handlePointerMove}
      onPointerUp={handlePointerUp}
      onPointerCancel={() => setPress(undefined)}
      onClick={(event) => {
        // Browsers count pointer clicks from 1 and give 0 for Enter or Space. Without the check a
        // mouse click would be reported twice, as the release has already done so.
        const isFromKeyboard = event.detail === 0;
        if (isFromKeyboard) onClick();
      }}
    >
      {children}
    </button>
  );
}
