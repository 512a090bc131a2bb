import type { BlurAnnotation } from '#model/annotation/annotation';
import type { Frame, Guide } from '#model/guide/guide';
import { intersection, type Rect } from '#model/geometry';
import { isSamePlace } from '#model/matching/match-template';
import { findImageMatch, findRepeat } from '#page/drawing/matching/find-image-match';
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
/** For two places of one picture. Equal texts score more, and so do some numbers that differ in one digit. */
const MIN_REPEAT_SCORE = 0.85;

/** Searches that overlap take turns, batch by batch, so that they need no more workers than a single one. */
let lastBatch: Promise<unknown> = Promise.resolve();

interface Result {
  /** As it was searched. */
  readonly frame: Frame;
  /** Where the frame shows the content. */
  readonly places: readonly Rect[];
  /** There may be more places. */
  readonly hasFailed: boolean;
}

/** Looks for a blur's content in the other frames. A result holds as long as its frame keeps its picture and blurs. */
export class BlurSearch {
  readonly #source: BlurSource;
  /** By frame index. */
  readonly #results = new Map<number, Result>();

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
        Promise.allSettled(batch.map(([index, frame]) => this.#search(index, frame))),
      );
      await lastBatch;
      await new Promise((resolve) => setTimeout(resolve, BATCH_PAUSE_MS));
    }
  }

  statusOf(index: number, frame: Frame): 'pending' | 'failed' | 'absent' | 'found' {
    const result = this.#results.get(index);
    if (!result || !isSamePicture(result.frame.sourceImage, frame.sourceImage)) return 'pending';
    if (JSON.stringify(blursOf(result.frame)) !== JSON.stringify(blursOf(frame))) return 'pending';
    if (result.places.length) return 'found';
    return result.hasFailed ? 'failed' : 'absent';
  }

  /** Whether the last search of this frame failed, if only after a first place was found. */
  hasFailed(index: number): boolean {
    return this.#results.get(index)?.hasFailed ?? false;
  }

  /** A blur for each place that was found. */
  copiesFor(index: number, frame: Frame): readonly BlurAnnotation[] {
    if (this.statusOf(index, frame) !== 'found') return [];
    const places = this.#results.get(index)?.places ?? [];
    return places.map((place) => ({ ...this.#source.blur, ...place }));
  }

  async #search(index: number, frame: Frame): Promise<void> {
    this.#results.set(index, { frame, ...(await this.#findPlaces(frame)) });
  }

  /**
   * The places that can be the right one, however well they are hidden: a blur may have been drawn again, larger. If one
   * is blurred already, that may have been for the same text in another row, so the next place with that text is blurred
   * too.
   */
  async #findPlaces(frame: Frame): Promise<Omit<Result, 'frame'>> {
    const { picture, blur } = this.#source;
    const match = await findImageMatch(picture, blur, frame.sourceImage);
    if (!match) return { places: [], hasFailed: true };
    if (match.score < MIN_SCORE) return { places: [], hasFailed: false };
    const blurs = blursOf(frame);
    const places: Rect[] = [];
    const add = (found: Rect) => {
      if (!places.some((place) => isSamePlace(place, found))) places.push(found);
    };
    let hasFailed = false;
    for (const { x, y, scale } of [match, ...(match.others ?? [])]) {
      const placeOf = (growth: number) => ({
        x,
        y,
        width: blur.width * growth,
        height: blur.height * growth,
      });
      // A copy grows with its content, but never shrinks.
      const place = placeOf(Math.max(1, scale));
      add(place);
      if (!blurs.some((other) => intersection(other, place))) continue;

      const repeat = await findRepeat(frame.sourceImage, placeOf(scale), [...blurs, place]);
      if (!repeat) hasFailed = true;
      else if (repeat.score >= MIN_REPEAT_SCORE) add({ ...place, x: repeat.x, y: repeat.y });
    }
    return { places, hasFailed };
  }
}

function blursOf({ annotations }: Frame): readonly BlurAnnotation[] {
  return annotations.filter((annotation) => annotation.type === 'blur');
}
