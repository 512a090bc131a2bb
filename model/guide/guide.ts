/**
 * The records that make up a guide. None is ever changed in place: an operation returns a new guide, so that a
 * snapshot is a reference and unchanged pictures compare equal at once.
 *
 * `Picture` is a Blob in memory; on disk and in files the same records hold another form of it. A picture that a
 * damaged or older record lacks is an empty Blob: `stepPicture` tells.
 */
import type { Annotation } from '../annotation/annotation';

/** Fractions of the frame's width and height. */
export interface ClickPoint {
  readonly x: number;
  readonly y: number;
}

export const stepTypes = [
  'normal',
  'warning',
  'info',
  'success',
  'danger',
  'question',
  'embedded_guide',
] as const;
export type StepType = (typeof stepTypes)[number];

export interface GuideStep {
  /** Unique within the guide. */
  readonly id: string;
  readonly title: string;
  /** HTML. */
  readonly description: string;
  /** Index into the guide's `frames` and `renderedFrames`; absent or null: no image. */
  readonly frameIndex?: number | null;
  readonly clickPoint?: ClickPoint | null;
  /** Absent: true. */
  readonly isNumbered?: boolean;
  /** A sub-step of the nearest main step above it. */
  readonly isSubStep?: boolean;
  /** Absent: "normal". */
  readonly stepType?: StepType;
  /** With "embedded_guide" only: the guide whose steps stand in this one's place. It may be missing. */
  readonly embeddedGuideId?: string;
  readonly hiddenFromExport?: boolean;
  readonly youtubeVideoId?: string;
}

export interface Frame<Picture = Blob> {
  /** The picture without annotations; after a crop or a focus, the cropped one. */
  readonly sourceImage: Picture;
  readonly annotations: readonly Annotation<Picture>[];
  readonly isFocused?: boolean;
  /** What the focus took away; present while focused. */
  readonly originalImage?: Picture;
  readonly originalClickPoint?: ClickPoint | null;
  readonly originalAnnotations?: readonly Annotation<Picture>[];
}

export interface HistoryEntry {
  readonly version: number;
  /** E-mail address. */
  readonly user: string;
  readonly userName?: string;
  readonly timestamp: string;
  readonly action: 'created' | 'modified';
}

/** A video whose bytes cannot be read. It keeps its place and is saved again as it was stored. */
export interface UnreadableVideo {
  readonly stored: unknown;
}

/** Tell them apart with `instanceof File`. */
export type GuideVideo = File | UnreadableVideo;

/** Everything of a guide but its pictures and videos. Times are ISO-8601. */
export interface GuideDetails {
  readonly id: string;
  readonly userId: string;
  /** What the guide was made from. */
  readonly name?: string;
  readonly title: string;
  /** HTML. */
  readonly description: string;
  /** Absent: true. */
  readonly descriptionVisible?: boolean;
  readonly createdAt: string;
  readonly modifiedAt?: string;
  readonly steps: readonly GuideStep[];
  readonly videoDimensions?: { readonly width: number; readonly height: number };
  /** Null or absent: no folder. It may name a folder that is gone. */
  readonly folderId?: string | null;
  /** Locale of the content; absent: "es-ES". */
  readonly language?: string;
  readonly includeIndex?: boolean;
  /** Absent: the editor shows the switch off, while documents include the history. */
  readonly includeHistoryInExport?: boolean;
  readonly tags: readonly string[];
  readonly isFavorite?: boolean;
  readonly history: readonly HistoryEntry[];

  /** Four lists by index into `videoFiles`; each may be shorter than it. */
  readonly videoNames?: readonly string[];
  readonly videoRecordedAt?: readonly string[];
  readonly videoAuthors?: readonly string[];
  readonly videoNotes?: readonly string[];

  /** Present while the guide is in the trash. */
  readonly deletedAt?: string;

  readonly driveFileId?: string;
  readonly driveVideoFileId?: string;
  readonly lastSynced?: string;

  readonly isPublishedToKB?: boolean;
  readonly publishedCategoryId?: string | null;
  readonly publishedSubcategoryId?: string | null;
  readonly kbIsUnlisted?: boolean;
  readonly kbExcludeFromAI?: boolean;
  readonly sizeInBytes?: number;
  readonly views?: number;
  readonly helpfulVotes?: number;
  readonly totalVotes?: number;
}

export interface Guide<Picture = Blob> extends GuideDetails {
  /** Only grows: steps point into it, so no frame is ever removed or moved. */
  readonly frames: readonly Frame<Picture>[];
  /** Entry i is frame i with its annotations drawn in, without the click marker. */
  readonly renderedFrames: readonly Picture[];
  readonly videoFiles?: readonly GuideVideo[];
}

export interface Folder {
  readonly id: string;
  readonly name: string;
  readonly userId: string;
  readonly createdAt: string;
  readonly color: string;
}

/** The picture that a step shows, or undefined when it has none. */
export function stepPicture(
  guide: Pick<Guide, 'renderedFrames'>,
  step: GuideStep,
): Blob | undefined {
  const picture = guide.renderedFrames[step.frameIndex ?? -1];
  return picture?.size ? picture : undefined;
}
