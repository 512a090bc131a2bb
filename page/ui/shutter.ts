/** The camera sound that confirms a screenshot. */
const shutterUrl = '/assets/shutter.wav';

let player: HTMLAudioElement | undefined;

/** Loads the sound ahead of time, so that the first screenshot does not sound late. */
export function preloadShutterSound(): HTMLAudioElement {
  player ??= new Audio(shutterUrl);
  return player;
}

/** Plays the sound from its start, even while it is playing. */
export function playShutterSound(): void {
  const audio = preloadShutterSound();
  audio.currentTime = 0;
  audio.play().catch((error) => console.error('Error playing shutter sound:', error));
}
