import { useCallback, useEffect, useRef, useState } from 'react';

export interface Sample {
  readonly url: string;
  /** From 0 to 1. Default: 1. */
  readonly volume?: number;
  /** Default: it plays to its end. */
  readonly limitMs?: number | undefined;
}

/** Gets a sample, or undefined if there is none to be had. The signal aborts when the sample stops. */
type LoadSample = (signal: AbortSignal) => Promise<Sample | undefined>;

/** Plays one audio sample at a time. It ends with the component, and one that arrives late is not played. */
export function useSample() {
  const [status, setStatus] = useState<'idle' | 'loading' | 'playing'>('idle');
  const current = useRef<AbortController>(undefined);
  const stop = useCallback(() => {
    current.current?.abort();
    setStatus('idle');
  }, []);
  useEffect(() => stop, [stop]);

  async function play(load: LoadSample): Promise<void> {
    stop();
    current.current = new AbortController();
    const { signal } = current.current;
    setStatus('loading');
    try {
      const sample = await load(signal);
      if (signal.aborted) return;
      if (!sample) return stop();
      setStatus('playing');
      await startAudio(sample, signal, stop);
    } catch (error) {
      if (signal.aborted) return;
      console.error('The sample could not be played:', error);
      stop();
    }
  }
  return { status, play, stop };
}

function startAudio(sample: Sample, signal: AbortSignal, onEnd: () => void): Promise<void> {
  const audio = new Audio(sample.url);
  audio.volume = sample.volume ?? 1;
  audio.addEventListener('ended', onEnd, { signal });
  audio.addEventListener('error', onEnd, { signal });
  const timer = sample.limitMs ? setTimeout(onEnd, sample.limitMs) : undefined;
  signal.addEventListener('abort', () => {
    clearTimeout(timer);
    audio.pause();
    audio.removeAttribute('src');
    audio.load();
  });
  return audio.play();
}
