/**
 * The records that make up a guide. They are immutable: an operation returns a new guide, so that a
 * snapshot is a reference and unchanged pictures compare equal at once.
 *
 * `Picture` is a Blob in memory; on disk and in files the same records hold another form of it. A picture that a
 * damaged or older record lacks is an empty Blob; see `stepPicture`.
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
  /** Defaults to true. */
  readonly isNumbered?: boolean;
  /** A sub-step of the nearest main step above it. */
  readonly isSubStep?: boolean;
  /** Defaults to "normal". */
  readonly stepType?: StepType;
  /** With "embedded_guide" only: the guide whose steps replace this one. It may be missing. */
  readonly embeddedGuideId?: string;
  readonly hiddenFromExport?: boolean;
  readonly youtubeVideoId?: string;
}

export interface Frame<Picture = Blob> {
  /** The picture without annotations; after a crop or a focus, the cropped one. */
  readonly sourceImage: Picture;
  readonly annotations: readonly Annotation<Picture>[];
  readonly isFocused?: boolean;
  /** The state before focusing; present only while focused. */
  readonly originalImage?: Picture;
  readonly originalClickPoint?: ClickPoint | null;
  readonly originalAnnotations?: readonly Annotation<Picture>[];
}

export const historyActions = ['created', 'modified'] as const;

export interface HistoryEntry {
  readonly version: number;
  /** E-mail address. */
  readonly user: string;
  readonly userName?: string;
  readonly timestamp: string;
  readonly action: (typeof historyActions)[number];
}

/** A video that cannot be read. It keeps its index and is written back unchanged. */
export interface UnreadableVideo {
  readonly stored: unknown;
}

/** Narrow with `instanceof File`. */
export type GuideVideo = File | UnreadableVideo;

/** A guide without its pictures and videos. Times are ISO-8601. */
export interface GuideDetails {
  readonly id: string;
  readonly userId: string;
  /** The name of the source that the guide was created from. */
  readonly name?: string;
  readonly title: string;
  /** HTML. */
  readonly description: string;
  /** Defaults to true. */
  readonly descriptionVisible?: boolean;
  readonly createdAt: string;
  readonly modifiedAt?: string;
  readonly steps: readonly GuideStep[];
  readonly videoDimensions?: { readonly width: number; readonly height: number };
  /** Null or absent: no folder. May refer to a deleted folder. */
  readonly folderId?: string | null;
  /** Locale of the content; absent: "es-ES". */
  readonly language?: string;
  readonly includeIndex?: boolean;
  /** Absent: the editor shows the switch off, while documents include the history. */
  readonly includeHistoryInExport?: boolean;
  readonly tags: readonly string[];
  readonly isFavorite?: boolean;
  readonly history: readonly HistoryEntry[];

  /** Four arrays parallel to `videoFiles`; each may be shorter. */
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
  /** Append-only: steps refer to frames by index. */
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
  /** Absent: the default look. */
  readonly color?: string;
}

/** Returns a step's picture, or undefined when it has none. */
export function stepPicture(
  guide: Pick<Guide, 'renderedFrames'>,
  step: GuideStep,
): Blob | undefined {
  const picture = guide.renderedFrames[step.frameIndex ?? -1];
  return picture?.size ? picture : undefined;
}
