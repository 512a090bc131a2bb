/*
 * Lists the recorder's frames as numbered thumbnails in a scrolling column. A click passes the
 * frame's position to onShowFrame, and a drag goes through useDragToReorder to mode.onReorder. The
 * strip holds no order or selection of its own: both come from mode, and the highlight follows
 * aria-current.
 */
import { urlOf } from '#page/drawing/blob-url';
import { useTranslation } from '#page/ui/text/translation';
import type { RecorderMode } from '../mode';
import { useDragToReorder } from './drag-to-reorder';

interface FrameStripProps {
  readonly mode: RecorderMode;
  /**
   * Takes the zero-based position, though the labels count from 1.
   */
  onShowFrame(index: number): void;
}

/** The captured frames, to choose from and to reorder. */
export function FrameStrip({ mode, onShowFrame }: FrameStripProps) {
  const { t } = useTranslation();
  // Frames are identified by their position in mode.frames, for dragging as well as for the React
  // key.
  const dragProps = useDragToReorder(mode.onReorder);
  // The click marker is placed in percent, so it needs no thumbnail size: x = 480 in a frame 1920
  // wide gives left 25%. The image is stretched to fill its 16:9 box, so the percentages hold for
  // other proportions too. The image itself is not draggable, or the browser would drag the
  // picture instead of the button.
  return (
    <nav className="flex w-48 flex-none flex-col border-r bg-surface">
      <h3 className="px-3 pt-3 pb-1 text-sm font-semibold text-muted">
        {t('common.steps')} ({mode.frames.length})
      </h3>
      <div className="grid content-start gap-3 overflow-y-auto p-3">
        {mode.frames.map(({ frame, clickPoint, width, height }, index) => (
          <button
            {...dragProps(index)}
            key={index}
            type="button"
            aria-label={`${t('common.step')} ${index + 1}`}
            aria-current={index === mode.index}
            className="relative rounded-md ring-1 ring-line hover:ring-control aria-[current=true]:ring-2 aria-[current=true]:ring-primary data-dragged:opacity-40 data-drop-target:ring-2 data-drop-target:ring-ink"
            onClick={() => onShowFrame(index)}
          >
            <img
              src={urlOf(frame)}
              alt=""
              loading="lazy"
              draggable={false}
              className="aspect-video w-full rounded-md"
            />
            <span className="absolute top-1 left-1 min-w-5 rounded-sm bg-black/75 px-1 text-xs font-semibold text-white">
              {index + 1}
            </span>
            {clickPoint && (
              <span
                className="absolute size-2.5 -translate-1/2 rounded-full bg-[#4ade80] ring-1 ring-black/50"
                style={{
                  left: `${(100 * clickPoint.x) / width}%`,
                  top: `${(100 * clickPoint.y) / height}%`,
                }}
              />
            )}
          </button>
        ))}
      </div>
    </nav>
  );
}
