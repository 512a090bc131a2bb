import type { BlurAnnotation } from '#model/annotation/annotation';
import type { Frame, Guide } from '#model/guide/guide';
import type { Match } from '#model/matching/match-template';
import { findImageMatch } from '#page/drawing/matching/find-image-match';
import { isSamePicture } from '#page/guides/records';

/** A blur, and the picture that it was drawn on. The guide may not have that picture yet. */
export interface BlurSource {
  readonly frameIndex: number;
  readonly picture: Blob;
  readonly blur: BlurAnnotation;
}

const BATCH_SIZE = 4;
const BATCH_PAUSE_MS = 50;
const MIN_SCORE = 0.8;

/** Searches that overlap take turns, batch by batch, so that they need no more workers than a single one. */
let lastBatch: Promise<unknown> = Promise.resolve();

/** Looks for a blur's content in the other frames. A result holds only as long as its frame keeps its picture. */
export class BlurSearch {
  readonly #source: BlurSource;
  /** By frame index. No match means that the search failed. */
  readonly #results = new Map<number, { readonly picture: Blob; readonly match?: Match }>();

  constructor(source: BlurSource) {
    this.#source = source;
  }

  /** Searches the frames that `isWanted` and have no result. Reports the number of each batch's first frame. */
  async run(
    { frames }: Guide,
    isWanted: (index: number, frame: Frame) => boolean,
    onProgress: (position: number, total: number) => void,
  ): Promise<void> {
    const entries = [...frames.entries()];
    for (let first = 0; first < entries.length; first += BATCH_SIZE) {
      const batch = entries
        .slice(first, first + BATCH_SIZE)
        .filter(
          ([index, frame]) => isWanted(index, frame) && this.statusOf(index, frame) === 'pending',
        );
      if (!batch.length) continue;
      onProgress(first + 1, entries.length);
      lastBatch = lastBatch.then(() =>
        Promise.allSettled(batch.map(([index, frame]) => this.#search(index, frame.sourceImage))),
      );
      await lastBatch;
      await new Promise((resolve) => setTimeout(resolve, BATCH_PAUSE_MS));
    }
  }

  statusOf(index: number, frame: Frame): 'pending' | 'failed' | 'absent' | 'found' {
    const result = this.#results.get(index);
    if (!result || !isSamePicture(result.picture, frame.sourceImage)) return 'pending';
    if (!result.match) return 'failed';
    return result.match.score >= MIN_SCORE ? 'found' : 'absent';
  }

  /** The blur on the place that was found. It grows with its content, but never shrinks. */
  copyFor(index: number, frame: Frame): BlurAnnotation | undefined {
    const match = this.#results.get(index)?.match;
    if (!match || this.statusOf(index, frame) !== 'found') return undefined;
    const { blur } = this.#source;
    const growth = Math.max(1, match.scale);
    const { x, y } = match;
    return { ...blur, x, y, width: blur.width * growth, height: blur.height * growth };
  }

  async #search(index: number, picture: Blob): Promise<void> {
    const match = await findImageMatch(this.#source.picture, this.#source.blur, picture);
    this.#results.set(index, { picture, match });
  }
}
