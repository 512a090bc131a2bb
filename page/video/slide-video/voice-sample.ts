/*
 * Speaks one fixed sentence in the voice that the settings name and returns an object URL for
 * playing it. The base language picks the sentence, the current user's token goes with the
 * request, and a single abort signal is passed to the synthesis and later frees the audio.
 */
import { getDefaultVoice, synthesizeSpeech } from '#page/outside/ai';
import { getCurrentUserToken } from '#page/outside/cloud/accounts/accounts';
import type { Sample } from '../options/use-sample';
import { baseLanguage } from './language-names';
import type { TtsSettings } from './options';

const SPANISH_SAMPLE =
  'Esta es una demostración de la voz seleccionada para la narración del video.';
const SAMPLE_TEXTS: Readonly<Record<string, string>> = {
  es: SPANISH_SAMPLE,
  en: 'This is a preview of the selected voice for the video narration.',
  fr: 'Ceci est un aperçu de la voix sélectionnée pour la narration de la vidéo.',
  de: 'Dies ist eine Vorschau der ausgewählten Stimme für die Videoerzählung.',
  it: "Questa è un'anteprima della voce selezionata per la narrazione del video.",
  pt: 'Esta é uma demonstração da voz selecionada para a narração do vídeo.',
  ja: 'これはビデオナレーション用に選択した音声のプレビューです。',
  ko: '이것은 비디오 내레이션에 선택된 음성의 미리보기입니다.',
  zh: '这是视频旁白所选语音的预览。',
};

/** A sentence in the chosen voice. Its address is released when the signal aborts. */
export async function loadVoiceSample(
  languageCode: string,
  {
    voiceGender,
    voiceName = getDefaultVoice(languageCode, voiceGender),
    speakingRate,
  }: TtsSettings,
  signal: AbortSignal,
): Promise<Sample | undefined> {
  const token = await getCurrentUserToken();
  if (!token) return undefined;
  // A language without a sentence of its own gets the Spanish one, while the voice still receives
  // the full languageCode.
  const text = SAMPLE_TEXTS[baseLanguage(languageCode)] ?? SPANISH_SAMPLE;
  const voice = { languageCode, voiceName, speakingRate };
  const { audioBuffer } = await synthesizeSpeech(text, voice, token, signal);
  const url = URL.createObjectURL(new Blob([audioBuffer], { type: 'audio/mp3' }));
  // The URL keeps the audio in memory until it is revoked, so a caller must abort the signal when
  // done; dropping the result is not enough.
  signal.addEventListener('abort', () => URL.revokeObjectURL(url));
  return { url };
}
