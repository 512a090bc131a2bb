import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { improveTranscription, transcribeAudio } from '#page/outside/ai';
import { reasonOf } from '#page/ui/text/network-failure';
import { currentTranslation } from '#page/ui/text/translation';
import { isTyping } from '../typing';
import { useUnmountSignal } from '../use-unmount-signal';
import { type Recording, recordMicrophone } from './microphone';

type DictationState =
  | { readonly status: 'recording' | 'transcribing' }
  | { readonly status: 'error'; readonly error: string };

/** Words that are recorded or transcribed, and not in the text yet. */
export interface Dictation {
  /** Ends it without its words. */
  discard(): void;
}

interface DictationCallbacks {
  onLevel(level: number): void;
  /** Whether the editor is covered and takes no text, as under the card of a job. The transcript then waits. */
  isCovered(): boolean;
  /** Never called after unmounting. */
  onTranscript(text: string): void;
}

/** Records from mounting until `stop`, and then transcribes. */
export function useDictation({ onLevel, isCovered, onTranscript }: DictationCallbacks) {
  const [state, setState] = useState<DictationState>({ status: 'recording' });
  const recording = useRef<Recording>(undefined);
  const unmountSignal = useUnmountSignal();

  const start = useEffectEvent(() => {
    const signal = unmountSignal();
    recordMicrophone(onLevel, signal).then(
      (started) => (recording.current = started),
      (error: unknown) => {
        if (signal.aborted) return;
        console.error('[Dictation] Microphone access error:', error);
        setState({ status: 'error', error: currentTranslation().t('dictation.micError') });
      },
    );
  });
  useEffect(() => start(), []);

  /** Does nothing until the microphone has been granted. */
  async function stop(enhanceWithAI: boolean): Promise<void> {
    if (!recording.current) return;
    const signal = unmountSignal();
    setState({ status: 'transcribing' });
    try {
      const transcript = await transcribe(await recording.current.finish(), enhanceWithAI, signal);
      while (isCovered() || isTyping()) {
        await new Promise(requestAnimationFrame);
        signal.throwIfAborted();
      }
      onTranscript(transcript);
    } catch (cause) {
      if (signal.aborted) return;
      console.error('[Dictation] Transcription error:', cause);
      const error = reasonOf(cause) || currentTranslation().t('dictation.failed');
      setState({ status: 'error', error });
    }
  }
  return { state, stop };
}

async function transcribe(
  file: File,
  shouldImprove: boolean,
  signal: AbortSignal,
): Promise<string> {
  const { t, lang } = currentTranslation();
  if (file.size === 0) throw new Error(t('dictation.noAudio'));
  const transcript = await transcribeAudio(file, lang, signal);
  const isImproved = shouldImprove && transcript.trim() !== '';
  const improved = isImproved ? await improveTranscription(transcript, lang, signal) : '';
  signal.throwIfAborted();
  return improved.trim() || transcript.trim();
}
