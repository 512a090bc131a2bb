import type { Frame, Guide, GuideDetails, GuideStep } from './guide';
import type { StoredPicture, Thumbnail } from './list-item';
import { youtubeImage } from './list-item';

/**
 * A picture outside memory: named, where the store keeps it; or a data URL, in files and older records. Where one
 * was missing, those can have null.
 */
export type KeptPicture = StoredPicture | string | null;

export interface StoredVideo extends StoredPicture {
  readonly name: string;
  readonly type: string;
}

type Texts = 'title' | 'description';
type StoredStep = Omit<GuideStep, Texts> & Partial<Pick<GuideStep, Texts>>;
type Lists = Pick<Guide<KeptPicture>, 'tags' | 'frames' | 'renderedFrames' | 'history'> & {
  readonly steps: readonly StoredStep[];
};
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
  readonly _serializedVideoFiles?: readonly unknown[] | null;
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

/** All of a stored guide but its pictures and videos, with the lists and texts that older ones lack. */
export function storedDetails(guide: StoredGuide): GuideDetails {
  const {
    frames: _frames,
    renderedFrames: _rendered,
    _serializedVideoFiles,
    videoFiles: _videos,
    videoFile: _video,
    ...details
  } = sanitizeGuide(guide);
  const { title, description, steps } = details;
  return {
    ...details,
    title: title ?? '',
    description: description ?? '',
    steps: stepsOf(steps),
  };
}

/** Two steps of one millisecond could share an id: then what is typed for one would also replace the other. */
function stepsOf(stored: readonly StoredStep[]): readonly GuideStep[] {
  const ids = new Set<string>();
  return stored.map((step) => {
    let id = step.id || 'step';
    while (ids.has(id)) id += '_';
    ids.add(id);
    return { ...step, id, title: step.title ?? '', description: step.description ?? '' };
  });
}

/** The videos of a guide, from whichever member the program of the time has put them in. */
export function storedVideos(guide: StoredGuide): readonly unknown[] | undefined {
  const { _serializedVideoFiles, videoFiles, videoFile } = guide;
  const lists = [_serializedVideoFiles, videoFiles, videoFile ? [videoFile] : undefined];
  return lists.find((list) => list?.length) ?? videoFiles ?? undefined;
}

/** The picture of a listed guide: the first in the pool, also when no step uses it any more. */
export function storedThumbnail(guide: StoredGuide): Thumbnail | undefined {
  const { steps, frames, renderedFrames } = sanitizeGuide(guide);
  const holds = (picture: KeptPicture | undefined) =>
    typeof picture === 'string' ? picture.length > 20 : picture != null;
  const video = steps.find((step) => step.youtubeVideoId)?.youtubeVideoId;
  return (
    renderedFrames.find(holds) ??
    frames.find((frame) => holds(frame.sourceImage))?.sourceImage ??
    (video ? youtubeImage(video) : undefined)
  );
}
