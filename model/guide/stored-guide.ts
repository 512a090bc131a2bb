import type { Frame, Guide, GuideDetails, GuideStep } from './guide';
import type { StoredPicture, Thumbnail } from './library/list-item';
import { type YoutubeHosts, youtubeImage } from './steps/youtube-link';

/**
 * A serialized picture: a media store reference, or a data URL in files and legacy records. Those
 * may also have `null` for a missing picture.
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

/** Migrates the lists of a legacy record to the current format, leaving other fields unchanged. */
export function sanitizeGuide<Old extends Partial<StoredGuide>>(
  record: Old,
): Omit<Old, keyof Lists> & Lists {
  return {
    ...record,
    steps: record.steps ?? [],
    tags: record.tags ?? [],
    ...pairFrames(record.frames?.map(frameOf) ?? [], record.renderedFrames ?? []),
    history: record.history ?? [],
  };
}

/**
 * Makes both lists equally long, since a new picture is appended to both under one index. The source stands in
 * for a missing rendered picture only without annotations: it may show what a blur hides.
 */
function pairFrames(
  frames: Lists['frames'],
  rendered: Lists['renderedFrames'],
): Pick<Lists, 'frames' | 'renderedFrames'> {
  const all = [...frames, ...rendered.slice(frames.length).map((picture) => bareFrame(picture))];
  return {
    frames: all,
    renderedFrames: all.map(
      ({ sourceImage, annotations }, i) => rendered[i] ?? (annotations.length ? '' : sourceImage),
    ),
  };
}

const bareFrame = (sourceImage: KeptPicture): Frame<KeptPicture> => ({
  sourceImage,
  annotations: [],
});

function frameOf(frame: StoredFrame | string): Frame<KeptPicture> {
  if (typeof frame === 'string') return bareFrame(frame);
  return { ...frame, annotations: frame.annotations ?? [] };
}

/** Returns a stored guide without its media, with defaults for missing lists and texts. */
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

/** Deduplicates ids: steps created in the same millisecond could share one, and so share edits. */
function stepsOf(stored: readonly StoredStep[]): readonly GuideStep[] {
  const ids = new Set<string>();
  // One counter for all steps, so that no candidate is tried twice.
  let suffix = 0;
  return stored.map((step) => {
    const wanted = step.id || 'step';
    let id = wanted;
    while (ids.has(id)) id = `${wanted}_${++suffix}`;
    ids.add(id);
    return { ...step, id, title: step.title ?? '', description: step.description ?? '' };
  });
}

/** Returns a guide's videos from whichever current or legacy field has them. */
export function storedVideos(guide: StoredGuide): readonly unknown[] | undefined {
  const { _serializedVideoFiles, videoFiles, videoFile } = guide;
  const lists = [_serializedVideoFiles, videoFiles, videoFile ? [videoFile] : undefined];
  return lists.find((list) => list?.length) ?? videoFiles ?? undefined;
}

/** Returns the list thumbnail: the first frame. Older records keep it even if no step uses it any more. */
export function storedThumbnail(guide: StoredGuide, hosts: YoutubeHosts): Thumbnail | undefined {
  const { steps, frames, renderedFrames } = sanitizeGuide(guide);
  const hasData = (picture: KeptPicture | undefined) =>
    typeof picture === 'string' ? picture.length > 20 : picture != null;
  const video = steps.find((step) => step.youtubeVideoId)?.youtubeVideoId;
  // The source of an annotated frame may show what a blur hides.
  const bareFrames = frames.filter(({ annotations }) => !annotations.length);
  return (
    renderedFrames.find(hasData) ??
    bareFrames.find((frame) => hasData(frame.sourceImage))?.sourceImage ??
    (video ? youtubeImage(video, hosts) : undefined)
  );
}
