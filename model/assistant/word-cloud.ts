import type { WordCount } from './words';

/** Sizes are in rem. */
export interface Pill extends WordCount {
  readonly fontSize: number;
  readonly paddingY: number;
  readonly paddingX: number;
  /** In pixels, downwards. */
  readonly shift: number;
}

const CENTER_PILL = { fontSize: 2.5, paddingY: 1.5, paddingX: 2.5, shift: 0 };
const MIN_FONT_SIZE = 0.8;
/** Above 1, so that only the most frequent words stand out. */
const GROWTH_EXPONENT = 1.5;

/** Returns three rows: the first word in the middle one, and the others above and below it. */
export function layOutCloud([first, ...others]: readonly WordCount[]): Pill[][] {
  if (!first) return [];
  const max = others.at(0)?.count ?? 0;
  const min = others.at(-1)?.count ?? 0;
  const pills = others.map((entry, index) => {
    const weight = max === min ? 0.5 : (entry.count - min) / (max - min);
    const fontSize = MIN_FONT_SIZE + weight ** GROWTH_EXPONENT;
    const shift = scatter(index);
    return { ...entry, fontSize, paddingY: fontSize / 2, paddingX: fontSize * 1.1, shift };
  });
  const half = Math.ceil(pills.length / 2);
  return [pills.slice(0, half), [{ ...first, ...CENTER_PILL }], pills.slice(half)];
}

/** Looks random, but is the same on every render. */
function scatter(index: number): number {
  const distance = 5 + (index % 8);
  return index % 3 === 0 ? distance : -distance;
}
