import { toHex } from '#model/to-hex';

/** Returns an opaque `rgb(...)` colour as `#rrggbb`. */
export function toHexColor(color: string): string | undefined {
  const channels = /^rgb\((\d+), (\d+), (\d+)\)$/.exec(color)?.slice(1);
  return channels && `#${toHex(channels.map(Number))}`;
}
