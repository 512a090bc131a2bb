import type { Point, Rect, Size } from '../geometry';

/** A screen or a window that can be recorded. */
export interface ScreenSource {
  /** The shell's own: "screen:N:..." or "window:N:...", where N is the system's number of the window. */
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

/** The system's number of the window that a source shows. */
export function windowIdOf(sourceId: string): number | undefined {
  const number = /^window:(\d+)/.exec(sourceId)?.[1];
  return number === undefined ? undefined : Number(number);
}

/** What one recording was started with. */
export interface RecorderConfig {
  readonly source: ScreenSource;
  readonly withAudio: boolean;
  readonly withCamera: boolean;
  /** The language of the guide to be written, such as "es-ES". */
  readonly language: string;
  readonly userId: string;
  readonly noAiDescriptions: boolean;
  /** Absent: the system's default microphone. */
  readonly audioDeviceId?: string;
  /** Absent: the default camera. */
  readonly videoDeviceId?: string;
  /** Crop the picture of each step around its click once the guide is made. */
  readonly autoFocus: boolean;
  /** A press of Enter makes a step too. */
  readonly captureWithEnter: boolean;
  /** Of a screen, each picture shows the active window only. */
  readonly captureActiveWindow: boolean;
  readonly isTutorialActive: boolean;
  /** The steps go into the open guide, at `insertAtIndex`, instead of making a new one. */
  readonly isIntermediate?: boolean;
  readonly insertAtIndex?: number;
}

interface AcceptedPress {
  /** Absent when Enter was pressed. */
  readonly clickPoint?: Point;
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

/** What the desktop process tells the recording page of an accepted press. */
export type GlobalClick = ScreenClick | WindowClick;

/** One of our own windows that is, or recently was, on the recorded screen. Times are ms since the epoch. */
export interface Overlay {
  readonly kind: 'window' | 'ripple';
  /** In fractions of the recorded picture. */
  readonly area: Rect;
  readonly shownAt: number;
  /** Frames captured from this time on should no longer show it. */
  readonly goneAt: number;
}

/** When a press happened, and what must be removed from its picture. */
export interface PressMoment {
  /** Milliseconds since the epoch. */
  readonly pressedAt: number;
  /** Ripples come first: where they overlap the recording window, its patch must win. */
  readonly overlays: readonly Overlay[];
}

/** One picture of a recording. `Bytes` is a Blob in a page, and a list of bytes on the way between pages. */
export interface ClickFrame<Bytes = Blob> {
  /** A PNG; after an edit the picture with its annotations. */
  readonly frame: Bytes;
  readonly width: number;
  readonly height: number;
  /** In pixels of the picture. Absent when Enter was pressed, null when an edit removed the mark. */
  readonly clickPoint?: Point | null;
  readonly annotations?: readonly unknown[];
  /** The picture without annotations, since the first edit. */
  readonly sourceFrame?: Bytes;
  readonly description?: string;
}

export interface RecordingResult {
  /** The whole WebM; undefined when nothing could be recorded but the pictures. */
  readonly file: File | undefined;
  readonly transcript: string;
  readonly clickFrames: readonly ClickFrame[];
  readonly clickCount: number;
  readonly videoDimensions: Size;
  readonly withCamera: boolean;
  /** False when the microphone was not wanted, refused or missing. */
  readonly hasAudio: boolean;
}

/** A finished recording on its way from the recording page to the main one. */
export interface RecordingMessage {
  readonly result: Omit<RecordingResult, 'file' | 'clickFrames'> & {
    readonly file: SentFile | undefined;
    readonly clickFrames: readonly ClickFrame<Uint8Array<ArrayBuffer>>[];
  };
  /** Who has recorded it. */
  readonly userId: string;
  readonly language: string;
  readonly noAiDescriptions: boolean;
  readonly withAudio: boolean;
  /** Only of a recording whose steps go into the open guide. */
  readonly insertAtIndex?: number;
}

export interface SentFile {
  readonly buffer: Uint8Array<ArrayBuffer>;
  readonly name: string;
  readonly type: string;
}

/** Most pictures that one recording keeps. */
export const maxSteps = 100;
