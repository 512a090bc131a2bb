/** Speech that starts right after a cancel is lost on some systems. */
const START_DELAY_MS = 50;
/** What a synthesizer reports for speech that was cancelled while speaking or while waiting. */
const CANCELLED: readonly SpeechSynthesisErrorCode[] = ['interrupted', 'canceled'];

interface Speech {
  readonly text: string;
  /** Without it the system's default voice speaks. */
  readonly language: string | undefined;
  onEnd(): void;
  onError(): void;
}

/** Speaks a text. Returns a function that stops it, after which no callback is called. */
export function speak({ text, language, onEnd, onError }: Speech): () => void {
  const utterance = new SpeechSynthesisUtterance(text);
  if (language) utterance.lang = language;
  const listeners = new AbortController();
  const options = { signal: listeners.signal };
  utterance.addEventListener('end', onEnd, options);
  utterance.addEventListener(
    'error',
    ({ error }) => {
      console.warn('[ReadAloud] Speech failed:', error);
      if (!CANCELLED.includes(error)) onError();
    },
    options,
  );
  const timer = setTimeout(() => speechSynthesis.speak(utterance), START_DELAY_MS);
  return () => {
    clearTimeout(timer);
    // First, because some synthesizers report a cancelled utterance as ended.
    listeners.abort();
    speechSynthesis.cancel();
  };
}
