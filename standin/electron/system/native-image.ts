/*
 * Holds images as raw pixels, four bytes each in the order red, green, blue, alpha, row by row
 * without padding. Methods that change an image return a new one and leave the old as it was. PNG
 * and JPEG exist at the edges only, in the to and create methods. Failed decoding, reading or
 * capturing gives an image of size 0 by 0, so callers check isEmpty() instead of catching.
 */
import { readFileSync } from 'node:fs';
import type { Rectangle, Size } from 'electron';
import { encode as encodeJpeg } from 'jpeg-js';
import { PNG } from 'pngjs';
import { runtime } from '../runtime';

/** An RGBA image. */
export class NativeImage {
  readonly #pixels: Buffer;
  readonly #size: Size;

  /**
   * The buffer is kept, not copied, so the caller must not change it afterwards. It must hold
   * width * height * 4 bytes.
   */
  constructor(pixels: Buffer, { width, height }: Size) {
    this.#pixels = pixels;
    this.#size = { width, height };
  }

  isEmpty() {
    return this.#size.width === 0 || this.#size.height === 0;
  }

  getSize(): Size {
    return { ...this.#size };
  }

  toPNG(): Buffer {
    if (this.isEmpty()) return Buffer.alloc(0);
    const png = new PNG(this.#size);
    this.#pixels.copy(png.data);
    // A low deflate level gives a somewhat larger file in less time.
    return PNG.sync.write(png, { deflateLevel: 3 });
  }

  toJPEG(quality: number): Buffer {
    return Buffer.from(encodeJpeg({ data: this.#pixels, ...this.#size }, quality).data);
  }

  toDataURL() {
    return `data:image/png;base64,${this.toPNG().toString('base64')}`;
  }

  crop({ x, y, width, height }: Rectangle): NativeImage {
    const pixels = Buffer.alloc(width * height * 4);
    for (let row = 0; row < height; row++) {
      // In an image 10 pixels wide, x 2 and y 3 start at (3 * 10 + 2) * 4 = byte 128. The
      // rectangle must lie inside the image, as nothing is clamped.
      const start = ((y + row) * this.#size.width + x) * 4;
      this.#pixels.copy(pixels, row * width * 4, start, start + width * 4);
    }
    return new NativeImage(pixels, { width, height });
  }

  /** Each new pixel is the mean of those that it covers. */
  resize({ width: toWidth, height: toHeight }: Partial<Size>): NativeImage {
    const { width, height } = this.#size;
    // One given side sets the scale for the other: 200 by 100 with width 50 has ratio 0.25 and
    // becomes 50 by 25. With both given, each is used as it stands; with neither, the ratio is 1.
    const ratio = toWidth ? toWidth / width : (toHeight ?? height) / height;
    const size = {
      width: Math.max(1, Math.round(toWidth ?? width * ratio)),
      height: Math.max(1, Math.round(toHeight ?? height * ratio)),
    };
    const pixels = Buffer.alloc(size.width * size.height * 4);
    for (let y = 0, at = 0; y < size.height; y++)
      for (let x = 0; x < size.width; x++, at += 4) this.#mean(pixels, at, x, y, size);
    return new NativeImage(pixels, size);
  }

  #mean(target: Buffer, at: number, x: number, y: number, size: Size) {
    const { width, height } = this.#size;
    const left = Math.floor((x * width) / size.width);
    // From 5 columns to 2, the first target covers columns 0 and 1 and the second 2 to 4, without
    // gap or overlap. When enlarging, the range could be empty, so at least one column is taken;
    // the rows work alike.
    const right = Math.max(left + 1, Math.floor(((x + 1) * width) / size.width));
    const top = Math.floor((y * height) / size.height);
    const bottom = Math.max(top + 1, Math.floor(((y + 1) * height) / size.height));
    const count = (right - left) * (bottom - top);
    for (let channel = 0; channel < 4; channel++) {
      let sum = 0;
      for (let row = top; row < bottom; row++)
        for (let column = left; column < right; column++)
          sum += this.#pixels[(row * width + column) * 4 + channel] ?? 0;
      target[at + channel] = sum / count;
    }
  }

  /** For the menu bar of macOS. */
  setTemplateImage(_isTemplate: boolean) {}
}

const empty = () => new NativeImage(Buffer.alloc(0), { width: 0, height: 0 });

export const nativeImage = {
  createEmpty: empty,

  /** Returns an empty image if the bytes are not a PNG. */
  createFromBuffer(bytes: Buffer): NativeImage {
    try {
      const png = PNG.sync.read(bytes);
      return new NativeImage(png.data, png);
    } catch {
      return empty();
    }
  },

  createFromDataURL: (url: string) =>
    nativeImage.createFromBuffer(Buffer.from(url.slice(url.indexOf(',') + 1), 'base64')),

  createFromPath(path: string): NativeImage {
    try {
      return nativeImage.createFromBuffer(readFileSync(path));
    } catch {
      return empty();
    }
  },
};

/** Captures a window or a screen area. Returns an empty image for a hidden window. */
export async function captureWindow(window: number, area: Rectangle): Promise<NativeImage> {
  // A failed read of the pixels gives an empty image, but a call before the app is ready still
  // rejects, because runtime() throws ahead of the catch.
  const pixels = await runtime()
    .x11.pixels(window, area)
    .catch(() => undefined);
  if (!pixels) return empty();
  // The copy gives the words a buffer of their own that starts at 0; a Buffer may be a slice at an
  // offset that does not fit 32-bit words.
  const words = new Uint32Array(Uint8Array.from(pixels).buffer);
  for (let at = 0; at < words.length; at++) {
    const colour = words[at] ?? 0;
    // Swaps the first and third byte and makes the pixel opaque: 0x00112233 becomes 0xff332211.
    // The bit operations give a negative number, which the array stores as the same 32 bits.
    words[at] = 0xff000000 | (colour & 0xff00) | ((colour & 0xff) << 16) | ((colour >>> 16) & 0xff);
  }
  return new NativeImage(Buffer.from(words.buffer), area);
}
