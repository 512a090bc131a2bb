/** Colours of the form "#rrggbb". Any other text gives some colour, never an error. */

import { clamp } from '#model/clamp';

/** Hue in degrees; saturation and lightness in percent. */
export type Hsl = readonly [hue: number, saturation: number, lightness: number];

/**
 * Text that doesn't parse gives NaN, which the bit operations turn into 0, hence black. Short
 * forms are not expanded: "#fff" is read as 0x000fff, or 0, 15, 255.
 */
function hexToRgb(hex: string): [number, number, number] {
  const value = Number.parseInt(hex.slice(1), 16);
  return [(value >> 16) & 255, (value >> 8) & 255, value & 255];
}

export function hexToRgba(hex: string, alpha: number): string {
  return `rgba(${hexToRgb(hex).join(', ')}, ${alpha})`;
}

export function hexToHsl(hex: string): Hsl {
  const [red, green, blue] = hexToRgb(hex);
  const max = Math.max(red, green, blue);
  const min = Math.min(red, green, blue);
  const chroma = max - min;
  const lightness = (max + min) / 2 / 255;
  // A grey has no hue, and returning here keeps the divisions by `chroma` below from dividing by
  // zero.
  if (chroma === 0) return [0, 0, lightness * 100];

  const saturation = chroma / (255 - Math.abs(max + min - 255));
  let sector = (red - green) / chroma + 4;
  // Adding 6 keeps reds that lean towards blue from getting a negative hue: #f0a0c0 gives -0.4 + 6
  // = 5.6, or 336 degrees.
  if (max === red) sector = (green - blue) / chroma + (green < blue ? 6 : 0);
  else if (max === green) sector = (blue - red) / chroma + 2;
  return [sector * 60, saturation * 100, lightness * 100];
}

/** The hue wraps around; saturation and lightness are limited to 0..100. */
export function hslToRgbStr(hue: number, saturation: number, lightness: number): string {
  const fraction = (percent: number) => clamp(percent, 0, 100) / 100;
  // The second `%` brings negative hues into range: -30 becomes 330, sector 5.5. That sector has
  // no row below and takes the fallback after `??`.
  const sector = (((hue % 360) + 360) % 360) / 60;
  const chroma = (1 - Math.abs(2 * fraction(lightness) - 1)) * fraction(saturation);
  const middle = chroma * (1 - Math.abs((sector % 2) - 1));
  const lowest = fraction(lightness) - chroma / 2;
  const channels = [
    [chroma, middle, 0],
    [middle, chroma, 0],
    [0, chroma, middle],
    [0, middle, chroma],
    [middle, 0, chroma],
  ][Math.floor(sector)] ?? [chroma, 0, middle];
  return `rgb(${channels.map((channel) => Math.round((channel + lowest) * 255)).join(', ')})`;
}
