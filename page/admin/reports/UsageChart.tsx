/*
 * Draws the usage by day as an SVG with one line for each visible series, and a tooltip that
 * follows the pointer. The outer component chooses between the loading sign, the empty text and
 * the chart. Inside the chart, the drawing reports the day under the pointer to its parent, which
 * hands it to the tooltip. The hover state lives in that parent, so the drawing itself needn't
 * render again as the pointer moves.
 */
import { memo, type PointerEvent, useLayoutEffect, useRef, useState } from 'react';
import { layoutChart, PADDING, placeTooltip, SVG_HEIGHT, SVG_WIDTH } from '#model/admin/chart';
import type { DayUsage, Series } from '#model/admin/usage';
import type { Point } from '#model/geometry';
import { startOfDay } from '#model/local-days';
import { Loading } from '../tables';
import { seriesLooks } from './series';

interface ChartProps {
  readonly days: readonly DayUsage[];
  readonly visible: readonly Series[];
}

interface UsageChartProps extends ChartProps {
  readonly isLoading: boolean;
  readonly emptyText: string;
  /** Sets the height. */
  readonly className: string;
}

interface Hover {
  readonly usage: DayUsage;
  /** In the window's coordinates. */
  readonly pointer: Point;
}

/**
 * Width of the invisible strip around each day that catches the pointer, in units of the SVG's
 * viewBox. It reaches 10 units to either side of the day's point. Where days lie closer together
 * than this, the later day's strip is on top.
 */
const BAND_WIDTH = 20;
const VALUE_LABEL_X = PADDING.left - 8;
const DAY_LABEL_Y = SVG_HEIGHT - PADDING.bottom + 15;

/** Guides created and viewed, day by day. */
export function UsageChart({ days, visible, isLoading, emptyText, className }: UsageChartProps) {
  function renderContent() {
    // Loading is tested first, so the empty text doesn't flash up before the entries are there.
    if (isLoading) return <Loading className="h-full" />;
    if (!days.length) return <p className="grid h-full place-items-center">{emptyText}</p>;
    return <Chart days={days} visible={visible} />;
  }
  return (
    <div className={`card relative text-muted ${className}`}>
      <div className="absolute inset-4">{renderContent()}</div>
    </div>
  );
}

/**
 * The two setters go down as they are, because React keeps their identity between renders.
 * Wrapping them in inline functions would defeat the drawing's memo. The days must keep their
 * identity too, which the reports ensure with useMemo.
 */
function Chart({ days, visible }: ChartProps) {
  const [hover, setHover] = useState<Hover>();
  // Kept apart from the hovered day, so that leaving a day hides the tooltip without emptying it.
  const [isHovering, setIsHovering] = useState(false);
  return (
    <>
      <Drawing days={days} visible={visible} onHover={setHover} onHoverChange={setIsHovering} />
      <Tooltip hover={hover} isShown={isHovering} visible={visible} />
    </>
  );
}

interface DrawingProps extends ChartProps {
  onHover(hover: Hover): void;
  onHoverChange(isHovering: boolean): void;
}

/** Memoized, so that a move of the pointer renders only the tooltip. */
const Drawing = memo(function Drawing({ days, visible, onHover, onHoverChange }: DrawingProps) {
  const { ticks, points } = layoutChart(days, visible);
  const dayFormat = new Intl.DateTimeFormat(undefined, { month: 'short', day: 'numeric' });
  // Points at (10, 50) and (30, 40) give "M10,50L30,40". A single day gives just "M10,50", which
  // draws no line, so the circle alone marks it.
  const pathOf = (series: Series) => `M${points.map(({ x, y }) => `${x},${y[series]}`).join('L')}`;

  function handleMove(usage: DayUsage, { clientX, clientY }: PointerEvent) {
    // The SVG is scaled to its box, so the event's position is passed on in window pixels and not
    // in the units of the viewBox.
    onHover({ usage, pointer: { x: clientX, y: clientY } });
    onHoverChange(true);
  }
  return (
    <svg className="size-full" viewBox={`0 0 ${SVG_WIDTH} ${SVG_HEIGHT}`} fontSize={12}>
      {ticks.map(({ y, value }) => (
        <g key={y} fill="currentColor">
          <text x={VALUE_LABEL_X} y={y} textAnchor="end" dominantBaseline="middle">
            {value}
          </text>
          <line
            x1={PADDING.left}
            x2={SVG_WIDTH - PADDING.right}
            y1={y}
            y2={y}
            stroke="currentColor"
            strokeWidth={0.5}
            opacity={0.2}
          />
        </g>
      ))}
      {points
        .filter((point) => point.hasLabel)
        .map(({ x, usage }) => (
          <text key={usage.day} x={x} y={DAY_LABEL_Y} textAnchor="middle" fill="currentColor">
            {dayFormat.format(startOfDay(usage.day))}
          </text>
        ))}
      {visible.map((series) => (
        <path
          key={series}
          d={pathOf(series)}
          fill="none"
          stroke={seriesLooks[series].color}
          strokeWidth={2.5}
        />
      ))}
      {points.map(({ x, y, usage }) => (
        <g
          key={usage.day}
          onPointerMove={(event) => handleMove(usage, event)}
          onPointerLeave={() => onHoverChange(false)}
        >
          <rect x={x - BAND_WIDTH / 2} width={BAND_WIDTH} height={SVG_HEIGHT} fill="transparent" />
          {visible.map((series) => (
            <circle key={series} cx={x} cy={y[series]} r={4} fill={seriesLooks[series].color} />
          ))}
        </g>
      ))}
    </svg>
  );
});

interface TooltipProps {
  /** The last day under the pointer. It stays while the tooltip fades out. */
  readonly hover: Hover | undefined;
  readonly isShown: boolean;
  readonly visible: readonly Series[];
}

function Tooltip({ hover, isShown, visible }: TooltipProps) {
  const ref = useRef<HTMLDivElement>(null);
  // Runs after the new text is in the page, so the measured size is that of the current content,
  // and before the browser paints, so the tooltip isn't seen at its former place.
  useLayoutEffect(() => {
    const tooltip = ref.current;
    const area = tooltip?.parentElement?.getBoundingClientRect();
    // Before the first hover there is nothing to place.
    if (!tooltip || !area || !hover) return;
    // The tooltip sits at the top left of its parent, so its offset has to count from there. With
    // the pointer at 500 in the window and the area starting at 120, x becomes 380.
    const pointer = { x: hover.pointer.x - area.left, y: hover.pointer.y - area.top };
    const { x, y } = placeTooltip(pointer, tooltip.getBoundingClientRect(), area.width);
    // Written straight to the element, which avoids a second render. The JSX sets no style here,
    // so React doesn't overwrite it, and the position holds during the fade.
    tooltip.style.translate = `${x}px ${y}px`;
  }, [hover]);

  return (
    <div
      ref={ref}
      role="tooltip"
      aria-hidden={!isShown}
      className={`tooltip pointer-events-none absolute top-0 left-0 bg-[#111827] text-white transition-opacity duration-100 ${isShown ? '' : 'opacity-0'}`}
    >
      {hover && (
        <>
          <p className="font-semibold">{startOfDay(hover.usage.day).toLocaleDateString()}</p>
          {visible.map((series) => (
            <p key={series} className="flex items-center gap-2">
              <i
                className="size-2 rounded-full"
                style={{ background: seriesLooks[series].color }}
              />
              {seriesLooks[series].tooltipLabel}: {hover.usage[series]}
            </p>
          ))}
        </>
      )}
    </div>
  );
}
