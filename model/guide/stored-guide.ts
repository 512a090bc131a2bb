import type { Frame, Guide, GuideDetails } from './guide';
import type { StoredPicture, Thumbnail } from './list-item';
import { youtubeImage } from './list-item';

/** A picture outside memory: named, where the store keeps it; or a data URL, in files and older records. */
export type KeptPicture = StoredPicture | string;

export interface StoredVideo extends StoredPicture {
  readonly name: string;
  readonly type: string;
}

type Lists = Pick<Guide<KeptPicture>, 'steps' | 'tags' | 'frames' | 'renderedFrames' | 'history'>;
type Texts = 'title' | 'description';
type StoredFrame = Partial<Frame<KeptPicture>> & Pick<Frame<KeptPicture>, 'sourceImage'>;

/**
 * A guide on disk or in a file. Older ones lack lists and texts, have bare pictures as frames, and keep their
 * videos in several forms.
 */
export interface StoredGuide
  extends Omit<GuideDetails, keyof Lists | Texts>, Partial<Pick<GuideDetails, Texts>> {
  readonly steps?: Lists['steps'] | null;
  readonly tags?: Lists['tags'] | null;
  readonly frames?: readonly (StoredFrame | string)[] | null;
  readonly renderedFrames?: Lists['renderedFrames'] | null;
  readonly history?: Lists['history'] | null;
  /** Each a `StoredVideo`; in older records an object with all bytes in `bufferData`. */
  readonly _serializedVideoFiles?: readonly unknown[];
  readonly videoFiles?: readonly unknown[] | null;
  readonly videoFile?: unknown;
}

/** Brings the lists of an older record to their present form; all else stays. */
export function sanitizeGuide<Old extends Partial<StoredGuide>>(
  record: Old,
): Omit<Old, keyof Lists> & Lists {
  const { frames, renderedFrames } = record;
  const bare = typeof frames?.[0] === 'string' && !renderedFrames?.length;
  return {
    ...record,
    steps: record.steps ?? [],
    tags: record.tags ?? [],
    frames: frames?.map(frameOf) ?? [],
    renderedFrames: bare
      ? frames.map((frame) => frameOf(frame).sourceImage)
      : (renderedFrames ?? []),
    history: record.history ?? [],
  };
}

function frameOf(frame: StoredFrame | string): Frame<KeptPicture> {
  if (typeof frame === 'string') return { sourceImage: frame, annotations: [] };
  return { ...frame, annotations: frame.annotations ?? [] };
}

/** The picture of a listed guide: the first in the pool, also when no step uses it any more. */
export function storedThumbnail(guide: StoredGuide): Thumbnail | undefined {
  const { steps, frames, renderedFrames } = sanitizeGuide(guide);
  const holds = (picture: KeptPicture | undefined) =>
    typeof picture === 'string' ? picture.length > 20 : picture !== undefined;
  const video = steps.find((step) => step.youtubeVideoId)?.youtubeVideoId;
  return (
    renderedFrames.find(holds) ??
    frames.find((frame) => holds(frame.sourceImage))?.sourceImage ??
    (video ? youtubeImage(video) : undefined)
  );
}
