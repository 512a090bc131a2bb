export type { Timing } from '#page/ui/testing/timed';

export interface Yardstick {
  /** The bare work that the figure is compared with, such as "decoding alone". */
  readonly name: string;
  readonly value: number;
  /** The figure may be at most this many times the yardstick. */
  readonly maxRatio?: number;
}

interface ReportOptions {
  /** Default: "ms". */
  readonly unit?: string;
  /** The highest acceptable value. */
  readonly limit?: number;
  readonly yardstick?: Yardstick;
}

const numbers = new Intl.NumberFormat('en', {
  maximumSignificantDigits: 3,
});

/** A figure by itself says little, so it needs a limit, a yardstick or both. */
type Comparison = { readonly limit: number } | { readonly yardstick: Yardstick };

/**
 * Prints a figure beside its yardstick and limit. Exceeding a limit is marked but does not fail the run, since a
 * busy machine can cause it.
 */
export function report(name: string, value: number, options: ReportOptions & Comparison): void {
  const { unit = 'ms', limit, yardstick } = options;
  const amount = (number: number) => `${numbers.format(number)} ${unit}`;
  const verdict = (isWithin: boolean) => (isWithin ? 'ok' : 'OVER THE LIMIT');
  const parts = [`${name}: ${amount(value)}`];
  if (yardstick) {
    const { maxRatio } = yardstick;
    const ratio = value / yardstick.value;
    parts.push(`${numbers.format(ratio)} x ${yardstick.name} (${amount(yardstick.value)})`);
    if (maxRatio !== undefined) parts.push(`limit ${maxRatio} x: ${verdict(ratio <= maxRatio)}`);
  }
  if (limit !== undefined) parts.push(`limit ${amount(limit)}: ${verdict(value <= limit)}`);
  console.log(`  ${parts.join(' | ')}`);
}

/** NaN for no values, which is over every limit. */
export function median(values: readonly number[]): number {
  return values.toSorted((a, b) => a - b)[values.length >> 1] ?? NaN;
}
