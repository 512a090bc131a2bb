import { toHex } from '#model/to-hex';

export type Rgb = readonly [red: number, green: number, blue: number];

export const BLACK: Rgb = [0, 0, 0];

export function grey(value: number): Rgb {
  return [value, value, value];
}

/** Reads six hexadecimal digits or `rgb(r, g, b)`. Anything else is black. */
export function hexToRgbArray(color = ''): Rgb {
  const hex = /^#?([\da-f]{2})([\da-f]{2})([\da-f]{2})$/i.exec(color);
  const match = hex ?? /rgb\(\s*(\d+)\s*,\s*(\d+)\s*,\s*(\d+)\s*\)/.exec(color);
  if (!match) return BLACK;
  const channel = (index: number) => Math.min(255, parseInt(match[index] ?? '', hex ? 16 : 10));
  return [channel(1), channel(2), channel(3)];
}

/** A colour as office files write it: six hexadecimal digits without "#". */
export function hexDigits(color: string): string {
  return toHex(hexToRgbArray(color));
}
