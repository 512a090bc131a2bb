/** Writes the channels of a colour, each from 0 to 255, as in "1a73e8". */
export function toHex(channels: readonly number[]): string {
  return channels.map((channel) => channel.toString(16).padStart(2, '0')).join('');
}
