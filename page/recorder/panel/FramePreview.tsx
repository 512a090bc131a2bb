import type { ClickFrame } from '#model/capture/records';
import { urlOf } from '#page/drawing/blob-url';
import { usePanelState, useRecorderState } from './context';

/** A captured picture with its click marked, as large as fits into the nearest size container. */
export function FramePreview({ frame }: { readonly frame: ClickFrame }) {
  const { width, height, clickPoint } = frame;
  const isPaused = useRecorderState((state) => state.isPaused);
  const isHovered = usePanelState((state) => state.isWindowHovered);
  const showCaptureFlash = usePanelState((state) => state.showCaptureFlash);
  return (
    <figure
      className="relative isolate overflow-hidden rounded-md outline outline-line"
      style={{ aspectRatio: width / height, width: `min(100cqw, ${(width / height) * 100}cqh)` }}
    >
      <img
        src={urlOf(frame.frame)}
        alt=""
        decoding="async"
        draggable={false}
        className={`absolute size-full ${isPaused && !isHovered ? 'blur-xs' : ''}`}
      />
      {clickPoint && (
        <i
          className="click-ripple size-4 animate-none"
          style={{
            left: `${(clickPoint.x / width) * 100}%`,
            top: `${(clickPoint.y / height) * 100}%`,
          }}
        />
      )}
      {showCaptureFlash && (
        <div className="animate-flash pointer-events-none absolute inset-0 bg-[#22c55e]/40" />
      )}
    </figure>
  );
}
