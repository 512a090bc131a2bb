import { bakeBackground, fitBackground } from '../template-images';

/** Holds an uploaded background at its full size, so that each opacity is baked from the original. */
export class BackgroundUpload {
  #source: Blob | undefined;
  #latestUpload: Blob | undefined;
  #latestBake: Promise<unknown> = Promise.resolve();

  /**
   * Resolves to the data URL to store, or to undefined if another background was chosen meanwhile. Rejects if the
   * file is not a picture; the previous one is then still held.
   */
  async load(file: Blob): Promise<string | undefined> {
    this.#latestUpload = file;
    const image = await fitBackground(file);
    if (this.#latestUpload !== file) return undefined;
    this.#source = file;
    return image;
  }

  /**
   * Resolves to the faded data URL, or to undefined if there is nothing to store. Bakes run one at a time, so they
   * finish in order, and those that a dragged slider has passed meanwhile are skipped.
   */
  bake(opacity: number): Promise<string | undefined> {
    const source = this.#source;
    const bake: Promise<string | undefined> = this.#latestBake
      .then(async () => {
        if (!source || this.#latestBake !== bake) return undefined;
        const image = await bakeBackground(source, opacity);
        return this.#source === source ? image : undefined;
      })
      .catch((error: unknown) => {
        console.error('The background could not be faded:', error);
        return undefined;
      });
    this.#latestBake = bake;
    return bake;
  }

  /** Drops the picture, and the results that are still under way. */
  clear(): void {
    this.#source = undefined;
    this.#latestUpload = undefined;
  }
}
