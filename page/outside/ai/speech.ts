import { membersOf, stringOr } from '#model/json';
import { plainText } from '#page/ui/text/plain-text';
import { desktop } from '../desktop';
import { reportFailure } from './request';

export interface TTSConfig {
  readonly languageCode: string;
  readonly voiceName: string;
  /** 1 is normal speed. */
  readonly speakingRate: number;
}

export interface TTSResult {
  /** The MP3 clip in Base64, as received. */
  readonly audioContent: string;
  readonly audioBuffer: Uint8Array<ArrayBuffer>;
  readonly durationMs: number;
}

/** An MP3 of 128 kbit/s. */
const ESTIMATED_BYTES_PER_MS = 16;
const DECODING_SAMPLE_RATE = 48_000;

/** The caller supplies the token, so that all clips of a video share one. */
export async function synthesizeSpeech(
  text: string,
  { languageCode, voiceName, speakingRate }: TTSConfig,
  authToken: string | undefined,
  signal?: AbortSignal,
): Promise<TTSResult> {
  if (!text.trim()) throw new Error('Text cannot be empty');
  if (!authToken) throw new Error('Authentication token is required for TTS');
  try {
    const payload = { text, languageCode, voiceName, speakingRate };
    const answer = await desktop.synthesizeSpeech(authToken, payload, signal);
    const audioContent = stringOr(membersOf(answer).audioContent, '');
    if (!audioContent) throw new Error('No audio content returned from TTS service');
    const audioBuffer = Uint8Array.fromBase64(audioContent);
    const durationMs = await getAudioDuration(audioBuffer);
    signal?.throwIfAborted();
    return { audioContent, audioBuffer, durationMs };
  } catch (error) {
    throw reportFailure('synthesizeSpeech', error, signal);
  }
}

/** The length of a clip in whole milliseconds; estimated from its size if it cannot be decoded. */
async function getAudioDuration(bytes: Uint8Array): Promise<number> {
  try {
    // An offline context opens no audio device, so there is nothing to close.
    const context = new OfflineAudioContext({ length: 1, sampleRate: DECODING_SAMPLE_RATE });
    // Decoding detaches the buffer that it is given.
    const { duration } = await context.decodeAudioData(bytes.slice().buffer);
    return Math.ceil(duration * 1000);
  } catch (error) {
    console.warn('Failed to decode audio for duration, estimating from file size', error);
    return Math.ceil(bytes.length / ESTIMATED_BYTES_PER_MS);
  }
}

/** The text that is spoken for a step: its title as a sentence, then its description. */
export function prepareTextForSpeech(
  title: string,
  description: string,
  { includeTitle = true, stripHtml = true } = {},
): string {
  const heading = includeTitle ? title.trim() : '';
  const body = stripHtml ? plainText(description) : description.trim();
  const needsFullStop = heading && body && !/[.!?]$/.test(heading);
  return `${heading}${needsFullStop ? '.' : ''} ${body}`.replace(/\s+/g, ' ').trim();
}
