import { decodePicture } from '#page/drawing/decode';

interface Decoding {
  readonly done: Promise<ImageBitmap | undefined>;
  bitmap?: ImageBitmap;
}

/** The decoded pictures that the editor is showing. A 4K picture takes 33 MB, so no others are kept. */
export class DecodedPictures {
  readonly #decodings = new Map<Blob, Decoding>();

  /** Undefined until it has loaded. */
  get(picture: Blob): ImageBitmap | undefined {
    return this.#decodings.get(picture)?.bitmap;
  }

  /** Whether it has been asked for, successfully or not. */
  has(picture: Blob): boolean {
    return this.#decodings.has(picture);
  }

  /** Resolves to undefined if it cannot be decoded, or was freed meanwhile. */
  load(picture: Blob): Promise<ImageBitmap | undefined> {
    const known = this.#decodings.get(picture);
    if (known) return known.done;
    const keep = (bitmap: ImageBitmap) => {
      if (this.#decodings.get(picture) === decoding) decoding.bitmap = bitmap;
      else bitmap.close();
      return decoding.bitmap;
    };
    const decoding: Decoding = {
      done: decodePicture(picture).then(keep, (error: unknown) => {
        console.error('[ImageEditor] Failed to load image for editor.', error);
        return undefined;
      }),
    };
    this.#decodings.set(picture, decoding);
    return decoding.done;
  }

  /** Frees all others. */
  keepOnly(pictures: readonly Blob[]): void {
    for (const [picture, { bitmap }] of this.#decodings) {
      if (pictures.includes(picture)) continue;
      bitmap?.close();
      this.#decodings.delete(picture);
    }
  }
}
