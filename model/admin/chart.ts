/** The geometry of the daily usage chart, in the units of its drawing. */
import { clamp } from '../clamp';
import type { Point, Size } from '../geometry';
import type { DayUsage, Series } from './usage';

export const SVG_WIDTH = 800;
export const SVG_HEIGHT = 350;
export const PADDING = { top: 20, right: 20, bottom: 40, left: 40 };

const PLOT_WIDTH = SVG_WIDTH - PADDING.left - PADDING.right;
const PLOT_HEIGHT = SVG_HEIGHT - PADDING.top - PADDING.bottom;
const HEADROOM = 1.1;
const TICK_FRACTIONS = [0, 0.5, 1];
/** Up to this many days, only the first and the last are labelled. */
const FEW_DAYS = 10;
const LABEL_INTERVALS = 5;
/** What the date of a day takes up, in any language. */
const LABEL_WIDTH = 50;
/** In pixels, between the pointer and the tooltip. */
const TOOLTIP_GAP = 10;

export interface ChartPoint {
  readonly usage: DayUsage;
  readonly x: number;
  readonly y: Readonly<Record<Series, number>>;
  readonly hasLabel: boolean;
}

export interface ChartLayout {
  readonly ticks: readonly { readonly y: number; readonly value: number }[];
  readonly points: readonly ChartPoint[];
}

/** Days are spaced by their index, so those without entries leave no gap. Hidden series do not scale the chart. */
export function layoutChart(days: readonly DayUsage[], visible: readonly Series[]): ChartLayout {
  const highest = Math.max(1, ...days.flatMap((usage) => visible.map((series) => usage[series])));
  const maxCount = Math.ceil(highest * HEADROOM);
  const yOf = (fraction: number) => PADDING.top + PLOT_HEIGHT - fraction * PLOT_HEIGHT;
  const last = days.length - 1;
  const labelStep = days.length > FEW_DAYS ? Math.floor(days.length / LABEL_INTERVALS) : Infinity;
  const touchesLastLabel = (index: number) =>
    index > 0 && ((last - index) / last) * PLOT_WIDTH < LABEL_WIDTH;
  return {
    ticks: TICK_FRACTIONS.map((fraction) => ({
      y: yOf(fraction),
      value: Math.round(fraction * maxCount),
    })),
    points: days.map((usage, index) => ({
      usage,
      x: PADDING.left + (last > 0 ? index / last : 0.5) * PLOT_WIDTH,
      y: { created: yOf(usage.created / maxCount), viewed: yOf(usage.viewed / maxCount) },
      hasLabel: index === last || (index % labelStep === 0 && !touchesLastLabel(index)),
    })),
  };
}

/** The tooltip's top left corner: centred above the pointer, and moved to stay inside the chart's area. */
export function placeTooltip(pointer: Point, tooltip: Size, areaWidth: number): Point {
  return {
    x: clamp(pointer.x - tooltip.width / 2, 0, areaWidth - tooltip.width),
    y: Math.max(0, pointer.y - tooltip.height - TOOLTIP_GAP),
  };
}
