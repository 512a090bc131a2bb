/** Video and audio jobs, and the music preference. */
import type { FrameBatch } from '#model/video-frames';
import { longRequest, request } from './channel';

/**
 * A file that a page and the desktop process hand to each other on disk, in a folder that the page has opened with
 * `openMediaFolder`. A message that holds a whole video takes as much memory, and above 512 MB it ends the window.
 */
export interface SharedFile {
  readonly fileId: string;
  readonly name: string;
}

/** A video that a job has made. It goes with the folder of the job's first video. */
export interface EncodedVideo extends SharedFile {
  readonly type: 'video/mp4' | 'video/webm';
  /** From which the page can load it. */
  readonly url: string;
}

/** A whole file, for small ones. Only the base name of `name` is used. */
export interface MediaFile {
  readonly bufferData: Uint8Array;
  readonly name: string;
  readonly type?: string;
}

export interface NarrationTrack {
  /** An MP3 clip; blank for a silent slot. */
  readonly audioBase64: string;
  /** The length of the slot, which begins where the previous one ends. */
  readonly durationMs: number;
}

/** "medium" is fast, "max" makes a smaller file. */
export type Compression = 'medium' | 'max';

/** Everything of an MP4 except its main clip. */
export interface Mp4Options {
  /** PNG data URLs of 1920x1080 pixels. */
  readonly introSlides: readonly string[];
  readonly endingSlides?: readonly string[];
  /** Milliseconds, one per intro slide; 0 or a missing entry means 3 s. */
  readonly introSlideDurations?: readonly number[];
  /** Replaces the video's sound. The last track sets the length of the ending slides. */
  readonly ttsAudioTracks?: readonly NarrationTrack[];
  /** Default: true. */
  readonly includeMusic?: boolean;
  readonly customMusic?: MediaFile;
  /** From 0 to 1. Default: 0.2 under narration, else 0.3. */
  readonly musicVolume?: number;
  /** File name of a track in `assets/music`. Default: "free.mp3". */
  readonly defaultTrack?: string;
  readonly compression?: Compression;
}

export interface RecordingAssemblyRequest extends Mp4Options {
  readonly videoFile: SharedFile;
  /** Image data URL of 1920x1080 pixels that frames the video. Without it a blurred copy fills the sides. */
  readonly frameBackground?: string;
}

export interface ClipAssemblyRequest extends Mp4Options {
  /** A clip that `videoEndClip` has finished. The MP4 gets the clip's compression, and uses the clip up. */
  readonly clipId: string;
}

export type Mp4AssemblyRequest = RecordingAssemblyRequest | ClipAssemblyRequest;

/** A way in which the sound of a finished video falls short of the request. The page puts it into words. */
export type SoundtrackFlaw =
  | 'narrationFailed'
  | 'narrationPartlySilent'
  | 'narrationAhead'
  | 'musicFailed'
  | 'musicNotFound'
  | 'musicUnreadable'
  | 'musicReplaced';

export interface Mp4AssemblyResult {
  /** For saving and uploading. The file is never removed. */
  readonly filePath: string;
  /** For playing the file in a page. */
  readonly url: string;
  readonly type: 'video/mp4';
  /** Absent if the sound is complete. Callers must show it. */
  readonly warning?: readonly SoundtrackFlaw[];
}

export interface ConversionRequest {
  readonly videoFile: SharedFile;
  /**
   * A phone's or camera's video is large, so it is reduced to full HD and encoded fast. It is refused if it is damaged
   * or cut off: by default, what is left of a video is converted.
   */
  readonly isFromCamera?: boolean;
}

/** The message of a trim that would remove the whole video. Only the message of an error crosses the bridge. */
export const NOTHING_LEFT_AFTER_TRIM = 'Nothing would be left of the video.';

export interface TrimRequest {
  readonly videoFile: SharedFile;
  /** The stretch to remove, in seconds. */
  readonly startTime: number;
  readonly endTime: number;
}

export interface ConcatenationRequest {
  readonly videos: readonly SharedFile[];
  /** Has no effect: videos are joined with hard cuts. */
  readonly transitionDuration?: number;
}

export interface TranscriptionRequest {
  readonly file: SharedFile;
  readonly language: string;
}

/** A cancelled dialog is a failure without `error`. */
export type SaveFileResult =
  | { readonly success: true; readonly savedPath: string }
  | { readonly success: false; readonly error?: string };

interface Failure {
  readonly success: false;
  readonly error: string;
}

interface MusicChoice {
  readonly enabled?: boolean;
  readonly source?: 'default' | 'custom';
  readonly volume?: number;
}

export interface MusicPreferenceRequest extends MusicChoice {
  /** The user's own track: its `path` on disk where that is known, else its bytes. */
  readonly file?: {
    readonly name: string;
    readonly type?: string;
    readonly path?: string;
    readonly bufferData?: Uint8Array;
  };
}

export interface StoredMusicSettings extends MusicChoice {
  readonly customMusicPath?: string;
  readonly customMusicName?: string;
}

export interface MusicPreference extends StoredMusicSettings {
  /** Present if the source is "custom" and the stored copy still exists. */
  readonly file?: MediaFile;
}

export type SaveMusicResult = { readonly success: true; readonly path: string } | Failure;

export type YoutubeInfoResult =
  | {
      readonly success: true;
      readonly title: string;
      /** Seconds; 0 if unknown. */
      readonly duration: number;
      readonly description: string;
      readonly thumbnail: string | null;
      readonly uploader: string | null;
    }
  | Failure;

export const mediaChannels = {
  // The recording window needs the first four for dictation.
  /**
   * Opens a folder under a new id of the page's choice. The request stays open as long as the folder exists:
   * cancelling it, as a page that goes away does, ends the jobs that work there and removes all files.
   */
  openMediaFolder: longRequest<[folderId: string], void>('media:openFolder', 'main', 'recorder'),
  /** Returns the id of a new, empty file. */
  createMediaFile: request<[folderId: string, name: string], string>(
    'media:createFile',
    'main',
    'recorder',
  ),
  writeToMediaFile: request<[fileId: string, position: number, part: Uint8Array], void>(
    'media:writeToFile',
    'main',
    'recorder',
  ),
  /** Returns the AI service's answer unchecked: normally the transcript as a string. */
  transcribeAudio: longRequest<[token: string, request: TranscriptionRequest], unknown>(
    'gemini:transcribeAudio',
    'main',
    'recorder',
  ),

  videoAddIntroAndConvertToMp4: longRequest<[request: Mp4AssemblyRequest], Mp4AssemblyResult>(
    'video:addIntroAndConvertToMp4',
  ),
  /**
   * Begins a clip under a new id of the page's choice. The request stays open as long as the clip exists: cancelling
   * it, as a page that goes away does, ends FFmpeg and removes the clip. It fails when FFmpeg does.
   */
  videoBeginClip: longRequest<[clipId: string, compression: Compression], void>('video:beginClip'),
  /** Resolves when FFmpeg has taken the frames. Send one batch at a time. */
  videoAddFrames: request<[clipId: string, batch: FrameBatch], void>('video:addFrames'),
  /** Resolves when the clip is encoded. */
  videoEndClip: request<[clipId: string], void>('video:endClip'),
  // Closing the folder of their first video cancels these three.
  videoTrim: request<[request: TrimRequest], EncodedVideo>('video:trim'),
  videoConcatenateWithTransitions: request<[request: ConcatenationRequest], SharedFile>(
    'video:concatenateWithTransitions',
  ),
  videoConvertToWebm: request<[request: ConversionRequest], EncodedVideo>('video:convert-to-webm'),
  /** `sourcePath` must be the `filePath` of an MP4 that was assembled in this run. */
  videoSaveFileTo: request<[sourcePath: string, defaultFileName: string], SaveFileResult>(
    'video:saveFileTo',
  ),

  saveMusicPreference: request<[settings: MusicPreferenceRequest], SaveMusicResult>(
    'music:savePreference',
  ),
  getMusicPreference: request<[], MusicPreference | null>('music:getPreference'),

  getYoutubeVideoInfo: longRequest<[url: string], YoutubeInfoResult>('youtube:getInfo'),
  /** Returns JSON: the AI's guide plus `frames` (Base64 JPEG), `videoFile`, `videoTitle` and `videoDescription`. */
  processYoutubeVideo: longRequest<[token: string, url: string, language: string], string>(
    'youtube:process',
  ),
};
