/*
 * Turns pointer drags and arrow keys into new widths for the column on its left. It keeps no
 * current width itself: the parent must store what onResize reports and pass it back in.
 */
import { useRef, type KeyboardEvent, type PointerEvent } from 'react';
import { clamp } from '#model/clamp';

const MIN_WIDTH = 380;
const MAX_WIDTH = 650;
const KEY_STEPS: Readonly<Record<string, number>> = { ArrowLeft: -20, ArrowRight: 20 };

interface DividerProps {
  /** The width of the column on its left, in pixels. */
  readonly width: number;
  onResize(width: number): void;
}

export function Divider({ width, onResize }: DividerProps) {
  // Where the drag began. Moves are measured from here, so clamping does not add up: from width
  // 600 at x 700, x 800 gives 650 and going back to x 720 gives 620.
  const start = useRef({ x: 0, width });
  const resize = (next: number) => onResize(clamp(next, MIN_WIDTH, MAX_WIDTH));

  function handlePointerDown(event: PointerEvent) {
    event.currentTarget.setPointerCapture(event.pointerId);
    start.current = { x: event.clientX, width };
  }
  function handlePointerMove(event: PointerEvent) {
    // Without capture the pointer is only hovering.
    if (event.currentTarget.hasPointerCapture(event.pointerId))
      resize(start.current.width + event.clientX - start.current.x);
  }
  function handleKeyDown({ key }: KeyboardEvent) {
    resize(width + (KEY_STEPS[key] ?? 0));
  }
  return (
    <div
      role="slider"
      tabIndex={0}
      title="Drag to resize"
      aria-label="Drag to resize"
      aria-valuenow={width}
      aria-valuemin={MIN_WIDTH}
      aria-valuemax={MAX_WIDTH}
      className="w-1.5 flex-none cursor-col-resize touch-none border-l bg-subtle transition-colors hover:bg-control"
      onPointerDown={handlePointerDown}
      onPointerMove={handlePointerMove}
      onKeyDown={handleKeyDown}
    />
  );
}
