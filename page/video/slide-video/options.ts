import type { VoiceGender } from '#page/outside/ai';
import type { Compression } from '#page/outside/desktop';
import type { VideoMusic } from '../music-tracks';
import type { SlideBackground } from '../still-slides';

export interface TtsSettings {
  readonly voiceGender: VoiceGender;
  /** Default: the language's first voice of that gender. */
  readonly voiceName?: string;
  /** 1 is normal speed. */
  readonly speakingRate: number;
}

/** What the user chose in the dialog. */
export interface SlideVideoOptions extends SlideBackground {
  /** Seconds. Null with narration, where each slide lasts as long as its speech. */
  readonly durationPerStep: number | null;
  /** Only without narration, and only on slides without a picture. */
  readonly summarizeLongDescriptions: boolean;
  readonly musicConfig: VideoMusic;
  readonly endingText: string;
  /** Null: no narration. */
  readonly ttsSettings: TtsSettings | null;
  readonly compression: Compression;
  readonly includeSubtitles: boolean;
  readonly includeStepNumbers: boolean;
}
