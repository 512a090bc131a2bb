/**
 * Reduces a frame to the 256 colours of a GIF. The quantizer of gifenc is not used: it sorts colours into 5-6-5
 * bits, which leaves tinted stripes in grey shading.
 *
 * A pixel is a little-endian RGBA word, so red is its lowest byte.
 */

export type Rgb = readonly [red: number, green: number, blue: number];

const MAX_COLORS = 256;
const SAMPLE_INTERVAL = 11;
const RGB_MASK = 0xff_ff_ff;
/** Colours that differ only in the lowest bit of their channels share one look-up. */
const CACHE_SIZE = 1 << 21;

interface Sample {
  readonly color: number;
  readonly count: number;
}

interface ChannelSpread {
  readonly channel: number;
  readonly mean: number;
  /** The sum of the squared distances from the mean. */
  readonly error: number;
}

interface Box {
  readonly samples: readonly Sample[];
  readonly mean: Rgb;
  readonly widest: ChannelSpread;
}

/** Cuts the box of sampled colours that has the largest error at its mean, until there are enough boxes. */
export function choosePalette(pixels: Int32Array): Rgb[] {
  const boxes = [measureBox(sampleColors(pixels))];
  while (boxes.length < MAX_COLORS) {
    const worst = boxes.reduce((a, b) => (b.widest.error > a.widest.error ? b : a));
    if (worst.widest.error === 0) break;
    boxes.splice(boxes.indexOf(worst), 1, ...splitBox(worst));
  }
  return boxes.map((box) => box.mean);
}

/** The index of each pixel's nearest colour in the palette. */
export function mapPixels(pixels: Int32Array, palette: readonly Rgb[]): Uint8Array {
  const cache = new Int16Array(CACHE_SIZE).fill(-1);
  const indices = new Uint8Array(pixels.length);
  for (let position = 0; position < pixels.length; position++) {
    const pixel = pixels[position] ?? 0;
    const key = ((pixel >> 1) & 0x7f) | ((pixel >> 2) & 0x3f_80) | ((pixel >> 3) & 0x1f_c0_00);
    let index = cache[key] ?? -1;
    if (index < 0) {
      index = nearestIndex(pixel, palette);
      cache[key] = index;
    }
    indices[position] = index;
  }
  return indices;
}

function channelOf(color: number, channel: number): number {
  return (color >> (8 * channel)) & 0xff;
}

function sampleColors(pixels: Int32Array): Sample[] {
  const counts = new Map<number, number>();
  for (let position = 0; position < pixels.length; position += SAMPLE_INTERVAL) {
    const color = (pixels[position] ?? 0) & RGB_MASK;
    counts.set(color, (counts.get(color) ?? 0) + 1);
  }
  return Array.from(counts, ([color, count]) => ({ color, count }));
}

function measureBox(samples: readonly Sample[]): Box {
  const red = measureChannel(samples, 0);
  const green = measureChannel(samples, 1);
  const blue = measureChannel(samples, 2);
  return {
    samples,
    mean: [Math.round(red.mean), Math.round(green.mean), Math.round(blue.mean)],
    widest: [red, green, blue].reduce((a, b) => (b.error > a.error ? b : a)),
  };
}

function measureChannel(samples: readonly Sample[], channel: number): ChannelSpread {
  let total = 0;
  let sum = 0;
  let squares = 0;
  for (const { color, count } of samples) {
    const value = channelOf(color, channel);
    total += count;
    sum += count * value;
    squares += count * value * value;
  }
  const mean = sum / total;
  // Exactly 0 where all values are equal, so that such a box is never cut.
  return { channel, mean, error: squares - mean * sum };
}

function splitBox({ samples, widest: { channel, mean } }: Box): Box[] {
  const low = samples.filter(({ color }) => channelOf(color, channel) <= mean);
  const high = samples.filter(({ color }) => channelOf(color, channel) > mean);
  return [measureBox(low), measureBox(high)];
}

function nearestIndex(pixel: number, palette: readonly Rgb[]): number {
  const red = channelOf(pixel, 0);
  const green = channelOf(pixel, 1);
  const blue = channelOf(pixel, 2);
  let nearest = 0;
  let smallest = Infinity;
  palette.forEach((color, index) => {
    const distance = (color[0] - red) ** 2 + (color[1] - green) ** 2 + (color[2] - blue) ** 2;
    if (distance < smallest) {
      smallest = distance;
      nearest = index;
    }
  });
  return nearest;
}
