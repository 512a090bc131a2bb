import { type KeyboardEvent, type PointerEvent, useRef } from 'react';
import { clamp } from '#model/clamp';
import { useTranslation } from '#page/ui/text/translation';
import { formatTime } from './labels';
import { type Mark, moveMark } from './trim-range';
import type { Playback } from './use-playback';

const SECONDS_BY_KEY: Readonly<Partial<Record<string, number>>> = {
  ArrowLeft: -0.1,
  ArrowRight: 0.1,
  PageDown: -1,
  PageUp: 1,
};

/** Handles and labels lie outside the band, so that they stay apart when the marks meet. */
const MARKS = [
  { mark: 'start', handle: '-translate-x-full rounded-l-sm', label: 'right-0' },
  { mark: 'end', handle: 'rounded-r-sm', label: 'left-0' },
] as const;

/** The video as a bar, with the playhead and the two marks. */
export function TrimTimeline({ playback }: { readonly playback: Playback }) {
  const { t } = useTranslation();
  const { duration, currentTime, range, setRange } = playback;
  const track = useRef<HTMLDivElement>(null);
  const percent = (time: number) => `${duration ? (100 * time) / duration : 0}%`;

  function timeAt(clientX: number): number {
    const { left = 0, width = 1 } = track.current?.getBoundingClientRect() ?? {};
    return duration * clamp((clientX - left) / width, 0, 1);
  }
  function handlePointerMove(mark: Mark, event: PointerEvent) {
    if (!event.currentTarget.hasPointerCapture(event.pointerId)) return;
    setRange(moveMark(range, mark, timeAt(event.clientX), duration));
    const isOutsideWindow = !document.elementFromPoint(event.clientX, event.clientY);
    if (isOutsideWindow) event.currentTarget.releasePointerCapture(event.pointerId);
  }
  function handleKeyDown(mark: Mark, event: KeyboardEvent) {
    const seconds = SECONDS_BY_KEY[event.key];
    if (seconds === undefined) return;
    event.preventDefault();
    setRange(moveMark(range, mark, range[mark] + seconds, duration));
  }
  return (
    <div
      ref={track}
      role="none"
      className="relative mx-12 mt-4 h-10 cursor-pointer bg-ink/10 select-none"
      onClick={(event) => duration > 0 && playback.seek(timeAt(event.clientX))}
    >
      <div
        className="absolute inset-y-0 border-y-2 border-danger bg-danger/20"
        style={{ left: percent(range.start), width: percent(Math.max(0, range.end - range.start)) }}
      />
      <div className="absolute -inset-y-1 w-0.5 bg-ink" style={{ left: percent(currentTime) }} />
      {MARKS.map(({ mark, handle, label }) => (
        <div
          key={mark}
          role="slider"
          tabIndex={0}
          aria-label={t(`videoEditor.${mark}`)}
          aria-valuemin={0}
          aria-valuemax={duration}
          aria-valuenow={range[mark]}
          aria-valuetext={formatTime(range[mark])}
          className={`absolute inset-y-0 w-3 cursor-ew-resize touch-none bg-danger ${handle}`}
          style={{ left: percent(range[mark]) }}
          onPointerDown={(event) => event.currentTarget.setPointerCapture(event.pointerId)}
          onPointerMove={(event) => handlePointerMove(mark, event)}
          onKeyDown={(event) => handleKeyDown(mark, event)}
          onClick={(event) => event.stopPropagation()}
        >
          <span className={`absolute bottom-full mb-0.5 px-0.5 text-xs tabular-nums ${label}`}>
            {formatTime(range[mark])}
          </span>
        </div>
      ))}
    </div>
  );
}
