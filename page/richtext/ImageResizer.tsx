import { useLayoutEffect, useRef, useState, type PointerEvent } from 'react';
import type { Rect } from '#model/geometry';
import { boxWithin } from './frame-box';

const MIN_WIDTH = 20;

/** `direction` is the sign of a pointer movement that widens the image. */
const HANDLES = [
  { corner: 'nw', direction: -1, className: '-top-1.75 -left-1.75 cursor-nw-resize' },
  { corner: 'ne', direction: 1, className: '-top-1.75 -right-1.75 cursor-ne-resize' },
  { corner: 'sw', direction: -1, className: '-bottom-1.75 -left-1.75 cursor-sw-resize' },
  { corner: 'se', direction: 1, className: '-right-1.75 -bottom-1.75 cursor-se-resize' },
] as const;

interface ImageResizerProps {
  readonly image: HTMLImageElement;
  /** The positioned element that the resizer is rendered in. */
  readonly frame: HTMLElement;
  /** @param before a copy of the image at its old size */
  onResizeEnd(before: Element): void;
}

/** An outline around an image, with corner handles that change its width. */
export function ImageResizer({ image, frame, onResizeEnd }: ImageResizerProps) {
  const box = useImageBox(image, frame);
  const start = useRef<{ readonly x: number; readonly width: number; readonly copy: Element }>(
    undefined,
  );

  function startResize(event: PointerEvent) {
    event.preventDefault();
    event.stopPropagation();
    event.currentTarget.setPointerCapture(event.pointerId);
    start.current = {
      x: event.clientX,
      width: image.offsetWidth || image.naturalWidth,
      copy: image.cloneNode() as Element,
    };
  }
  function resize(event: PointerEvent, direction: number) {
    if (!start.current) return;
    const width = Math.round(start.current.width + direction * (event.clientX - start.current.x));
    if (width > MIN_WIDTH && width !== image.offsetWidth) setWidth(image, width);
  }
  function endResize() {
    if (start.current) onResizeEnd(start.current.copy);
    start.current = undefined;
  }
  if (!box?.width) return null;
  return (
    <div
      className="pointer-events-none absolute border-2 border-primary"
      style={{ left: box.x, top: box.y, width: box.width, height: box.height }}
    >
      {HANDLES.map(({ corner, direction, className }) => (
        <div
          key={corner}
          data-resize-handle={corner}
          className={`pointer-events-auto absolute size-3 touch-none rounded-full border border-surface bg-primary ${className}`}
          onPointerDown={startResize}
          onPointerMove={(event) => resize(event, direction)}
          onLostPointerCapture={endResize}
        />
      ))}
    </div>
  );
}

/** Sets both style and attribute, since consumers of the HTML may read only one. */
function setWidth(image: HTMLImageElement, width: number): void {
  image.style.width = `${width}px`;
  image.setAttribute('width', String(width));
  // A pasted image may bring a fixed height, which would distort it.
  image.style.removeProperty('height');
  image.removeAttribute('height');
}

function useImageBox(image: HTMLImageElement, frame: HTMLElement): Rect | undefined {
  const [box, setBox] = useState<Rect>();
  useLayoutEffect(() => {
    const measure = () => setBox(boxWithin(frame, image.getBoundingClientRect()));
    // The observer also reports once at the start, and when the image is removed.
    const observer = new ResizeObserver(measure);
    observer.observe(image);
    observer.observe(frame);
    frame.addEventListener('input', measure);
    frame.addEventListener('scroll', measure, true);
    return () => {
      observer.disconnect();
      frame.removeEventListener('input', measure);
      frame.removeEventListener('scroll', measure, true);
    };
  }, [image, frame]);
  return box;
}
