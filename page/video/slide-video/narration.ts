/** The speech of a narrated video. It is all made before the first frame, since it sets the slides' lengths. */
import { messageOf } from '#model/errors';
import type { FlatStep } from '#model/guide/steps/flatten';
import { FADE_MS } from '#page/drawing/slide-frames/timeline';
import type { ExportInput } from '#page/export/contract';
import { getDefaultVoice, prepareTextForSpeech, synthesizeSpeech } from '#page/outside/ai';
import { getCurrentUserToken } from '#page/outside/cloud/accounts/accounts';
import type { Mp4Options, NarrationTrack } from '#page/outside/desktop';
import { currentTranslation } from '#page/ui/text/translation';
import { visibleDescription } from '../still-slides';
import type { TtsSettings } from './options';

const PAUSE_MS = 500;
const SILENT_SLOT = silence(5000);
const LOGO_SLOT = silence(3000);
const CLOSING_FADE_SLOT = silence(FADE_MS);
/** Without an ending text. The MP4 job shows the closing slide for a second more, in which it fades to black. */
const CLOSING_SLIDE_SLOT = silence(2000);
const MIN_FADED_SLIDE_MS = FADE_MS + 100;

export interface Narration {
  /** The title, and the description if it has a slide. */
  readonly intro: readonly NarrationTrack[];
  /** One for each entry. */
  readonly steps: readonly NarrationTrack[];
  /** Empty without an ending text. */
  readonly ending: readonly NarrationTrack[];
  /** Says which speech failed, and why. */
  readonly warnings: readonly string[];
}

interface Script {
  readonly input: Pick<ExportInput, 'guide' | 'language'>;
  readonly entries: readonly FlatStep[];
  readonly endingText: string;
}

/** A blank text, or one whose speech fails, gets a silent slot. */
export async function narrate(
  { input: { guide, language }, entries, endingText }: Script,
  { voiceGender, voiceName, speakingRate }: TtsSettings,
  signal: AbortSignal,
): Promise<Narration> {
  const token = await getCurrentUserToken();
  if (!token) throw new Error('Authentication required for TTS');
  const voice = {
    languageCode: language,
    voiceName: voiceName || getDefaultVoice(language, voiceGender),
    speakingRate,
  };
  const failures: unknown[] = [];
  let requested = 0;

  async function speak(text: string): Promise<NarrationTrack> {
    if (!text.trim()) return SILENT_SLOT;
    requested++;
    try {
      const speech = await synthesizeSpeech(text, voice, token ?? undefined, signal);
      return { audioBase64: speech.audioContent, durationMs: speech.durationMs + PAUSE_MS };
    } catch (error) {
      signal.throwIfAborted();
      failures.push(error);
      return SILENT_SLOT;
    }
  }
  async function speakInTurn(texts: readonly string[]): Promise<NarrationTrack[]> {
    const tracks = [];
    for (const text of texts) tracks.push(await speak(text));
    return tracks;
  }

  console.info('[TTS] Pre-generating all audio tracks before recording...');
  const description = visibleDescription(guide);
  const intro = await speakInTurn(description ? [guide.title, description] : [guide.title]);
  const steps = await speakInTurn(entries.map(spokenText));
  const ending = await speakInTurn(endingText ? [endingText] : []);
  console.info('[TTS] All audio pre-generated. Starting video recording...');
  const warnings = failures.length ? [describeFailures(failures, requested)] : [];
  return { intro, steps: withRoomForFade(steps, entries), ending, warnings };
}

/** The tracks as the MP4 job lays them end to end: one for each stretch of the picture, spoken or not. */
export function alignNarration(
  { intro, steps, ending }: Narration,
  introSlideCount: number,
): Pick<Mp4Options, 'ttsAudioTracks' | 'introSlideDurations'> {
  const introTracks = introSlideCount > intro.length ? [LOGO_SLOT, ...intro] : intro;
  return {
    ttsAudioTracks: [
      ...introTracks,
      ...steps,
      CLOSING_FADE_SLOT,
      ...(ending.length ? ending : [CLOSING_SLIDE_SLOT]),
    ],
    introSlideDurations: introTracks.map((track) => track.durationMs),
  };
}

function silence(durationMs: number): NarrationTrack {
  return { audioBase64: '', durationMs };
}

function spokenText({ step, isEmbeddedTitle }: FlatStep): string {
  return isEmbeddedTitle ? step.title : prepareTextForSpeech(step.title, step.description);
}

/** The first slide outlasts its fade. So must its slot, or all later speech would come early. */
function withRoomForFade(tracks: readonly NarrationTrack[], entries: readonly FlatStep[]) {
  const [first] = tracks;
  if (!first || entries[0]?.isEmbeddedTitle) return tracks;
  return tracks.with(0, { ...first, durationMs: Math.max(first.durationMs, MIN_FADED_SLIDE_MS) });
}

function describeFailures(failures: readonly unknown[], requested: number): string {
  const { t } = currentTranslation();
  const reason = messageOf(failures[0]);
  return failures.length === requested
    ? t('tts.allMissing', reason)
    : t('tts.someMissing', failures.length, requested, reason);
}
