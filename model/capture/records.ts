import type { Annotation } from '../annotation/annotation';
import type { Point, Rect, Size } from '../geometry';
import type { StepPlace } from '../guide/steps/insert-recording';

/** A screen or a window that can be recorded. */
export interface ScreenSource {
  /** Electron's source id: "screen:N:..." or "window:N:...", where N is the native window id. */
  readonly id: string;
  readonly name: string;
  /** A PNG as a data URL. */
  readonly thumbnail: string | null;
  /** The display that a screen source shows; empty for a window. */
  readonly display_id: string;
  readonly scaleFactor: number;
}

export type SourceKind = 'screen' | 'window';

export function kindOf(source: Pick<ScreenSource, 'id'>): SourceKind {
  return source.id.startsWith('window:') ? 'window' : 'screen';
}

/** Returns the native id of the window that a source shows. */
export function windowIdOf(sourceId: string): number | undefined {
  const number = /^window:(\d+)/.exec(sourceId)?.[1];
  return number === undefined ? undefined : Number(number);
}

/** What the user chooses in the source picker. */
export interface CaptureOptions {
  readonly withAudio: boolean;
  readonly withCamera: boolean;
  readonly noAiDescriptions: boolean;
  /** Absent or empty: the system's default microphone. */
  readonly audioDeviceId?: string;
  /** Absent or empty: the default camera. */
  readonly videoDeviceId?: string;
  /** Crop the picture of each step around its click once the guide is made. */
  readonly autoFocus: boolean;
  /** A press of Enter makes a step too. */
  readonly captureWithEnter: boolean;
  /** When a screen is recorded, crop each picture to the active window. */
  readonly captureActiveWindow: boolean;
}

/** Where the steps of a recording go, if it does not make a new guide. */
export interface RecordingPlace extends StepPlace {
  readonly guideId: string;
}

/** All that the recording window needs to know. */
export interface RecorderConfig extends CaptureOptions {
  readonly source: ScreenSource;
  /** The language of the guide to be written, such as "es-ES". */
  readonly language: string;
  readonly userId: string;
  readonly isTutorialActive: boolean;
  readonly insertAt?: RecordingPlace;
}

interface AcceptedPress {
  /** Absent when Enter was pressed. */
  readonly clickPoint?: Point;
  readonly isRightClick?: true | undefined;
  /** Of the display that is recorded, or on which the recorded window lies. */
  readonly scaleFactor: number;
  /** As Node names it: "win32", "darwin", "linux". */
  readonly platform: string;
}

/** A press while a screen is recorded. `clickPoint`: physical pixels from the display's corner. */
export interface ScreenClick extends AcceptedPress {
  /** The active window in logical pixels from the display's corner; null for the whole display. */
  readonly windowBounds: Rect | null;
  /** The display's logical size. */
  readonly displayWidth: number;
  readonly displayHeight: number;
}

/** A press while a window is recorded. `clickPoint`: from its corner, in the unit of its bounds. */
export interface WindowClick extends AcceptedPress {
  readonly windowBounds: Rect;
  readonly displayWidth?: undefined;
}

/** The desktop process's message to the recording page about an accepted press. */
export type GlobalClick = ScreenClick | WindowClick;

/** One of our own windows that is, or recently was, on the recorded screen. */
export interface Overlay {
  readonly kind: 'window' | 'ripple';
  /** In fractions of the recorded picture. */
  readonly area: Rect;
  /** The area together with the shadow that the system may draw around it. */
  readonly areaWithShadow?: Rect;
  readonly shownAt: number;
  /** Frames captured from this time on should no longer show it. */
  readonly goneAt: number;
}

/** Where the pointer was at a time, in physical pixels from the place of a later press. */
export interface PointerPlace extends Point {
  readonly at: number;
}

/**
 * When a press happened, and what must be removed from its picture. Its times are milliseconds since the epoch on the
 * way between processes, and else those of `performance.now()`: see `moment.ts`.
 */
export interface PressMoment {
  readonly pressedAt: number;
  /** Ripples come first: where they overlap the recording window, its patch must win. */
  readonly overlays: readonly Overlay[];
  /** The way of the pointer to a click, oldest first. Absent when Enter was pressed. */
  readonly pointerPath?: readonly PointerPlace[];
}

/** One picture of a recording. It is stored as it is. */
export interface ClickFrame {
  /** A PNG; after an edit the picture with its annotations. */
  readonly frame: Blob;
  readonly width: number;
  readonly height: number;
  /** In pixels of the picture. Absent when Enter was pressed, null when an edit removed the mark. */
  readonly clickPoint?: Point | null;
  /** An edit may add a mark, or remove that of a click, so `clickPoint` does not tell. */
  readonly isEnterPress?: true;
  readonly isRightClick?: true;
  readonly annotations?: readonly Annotation[];
  /** The picture without annotations, since the first edit. */
  readonly sourceFrame?: Blob;
  readonly description?: string;
  /** For reading the label under the click: see `label-strip.ts`. Absent once the picture was edited. */
  readonly labelStrip?: Blob;
}

export interface RecordingResult {
  /** The whole WebM; undefined when only the pictures could be recorded. */
  readonly file: File | undefined;
  readonly transcript: string;
  readonly clickFrames: readonly ClickFrame[];
  readonly clickCount: number;
  readonly videoDimensions: Size;
  readonly withCamera: boolean;
  /** False when the microphone was not wanted, refused or missing. */
  readonly hasAudio: boolean;
}

/** The options that travel with a recording, and decide how its guide is made. */
export type RecordingOptions = Pick<
  RecorderConfig,
  'userId' | 'language' | 'noAiDescriptions' | 'withAudio' | 'autoFocus' | 'insertAt'
>;

/** Only these of whatever else the object has. */
export function recordingOptionsOf(options: RecordingOptions): RecordingOptions {
  const { userId, language, noAiDescriptions, withAudio, autoFocus, insertAt } = options;
  return {
    userId,
    language,
    noAiDescriptions,
    withAudio,
    autoFocus,
    insertAt,
  } satisfies Record<keyof RecordingOptions, unknown>;
}

/** A finished recording. `insertAt` is set only if its steps go into an existing guide. */
export interface FinishedRecording extends RecordingOptions {
  /** Its id on disk, which goes into the ids of its steps. */
  readonly id?: string;
  readonly result: RecordingResult;
}

/** The maximum number of pictures in one recording. */
export const maxSteps = 100;
