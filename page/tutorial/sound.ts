/** The tutorial's voice and music. `scripts/speak-tutorial.mjs` makes the files that `narration.json` lists. */
import { useEffect } from 'react';
import type { Language } from '#locales/languages';
import type { TutorialStep } from '#page/hub/tutorial';
import { desktop } from '#page/outside/desktop';
import narration from './narration.json';

const stepAudioMap: Partial<Record<TutorialStep, { readonly file: string }>> = narration;

interface Playback {
  readonly type: string;
  readonly volume: number;
  readonly loop: boolean;
  readonly logPrefix: string;
}

const MUSIC_PATH = 'music/luxury_chill.mp3';
const MUSIC: Playback = {
  type: 'audio/mpeg',
  volume: 0.12,
  loop: true,
  logPrefix: '[Tutorial BG Music]',
};
const VOICE: Playback = {
  type: 'audio/wav',
  volume: 0.85,
  loop: false,
  logPrefix: '[Tutorial Audio]',
};

/** In the other languages the tutorial is silent. */
export function hasNarration(lang: Language): boolean {
  return lang === 'es' || lang === 'en';
}

/** Reads each step aloud from its start, over music that runs on across steps and languages. */
export function useTutorialSound(step: TutorialStep, lang: Language, isMuted: boolean): void {
  const isAudible = hasNarration(lang) && !isMuted;
  const file = stepAudioMap[step]?.file;
  useEffect(() => {
    if (isAudible && file) return play(`tutorial-${lang}/${file}`, VOICE);
  }, [isAudible, lang, file]);
  useEffect(() => {
    if (isAudible) return play(MUSIC_PATH, MUSIC);
  }, [isAudible]);
}

/** Returns the function that stops the sound. One that is stopped while it loads never starts. */
function play(path: string, { type, volume, loop, logPrefix }: Playback): () => void {
  let isStopped = false;
  let player: HTMLAudioElement | undefined;
  let objectUrl: string | undefined;

  async function start() {
    const sound = await loadAudioFromAsset(path, type);
    if (isStopped) return;
    objectUrl = sound && URL.createObjectURL(sound);
    player = Object.assign(new Audio(objectUrl ?? `/assets/${path}`), { volume, loop });
    await player.play();
  }
  start().catch((error: unknown) => {
    // Pausing rejects a `play` that is still pending.
    if (!isStopped) console.warn(`${logPrefix} Playback failed:`, error);
  });
  return () => {
    isStopped = true;
    player?.pause();
    if (objectUrl) URL.revokeObjectURL(objectUrl);
  };
}

async function loadAudioFromAsset(path: string, type: string): Promise<Blob | undefined> {
  try {
    const base64 = await desktop.readAssetAudio(path);
    if (!base64) return undefined;
    return new Blob([Uint8Array.from(atob(base64), (byte) => byte.charCodeAt(0))], { type });
  } catch (error) {
    console.warn('[Tutorial Audio] IPC load failed, falling back to relative path:', error);
    return undefined;
  }
}
