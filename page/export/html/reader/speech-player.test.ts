/*
 * Drives the speech player through a fake speech engine and fake timers, to check what it says
 * when events, pauses and skips fall between entries. `startPlayer` records each utterance, and a
 * test then reports events on the latest one. `textsAfterDelays` lets all delays pass and joins
 * the spoken texts, so "ac" means that the second entry was never begun.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { SpeechPlayer } from './speech-player';

class Utterance extends EventTarget {
  constructor(readonly text: string) {
    super();
  }
}

/**
 * Returns with "a" already being spoken, since the start delay has run.
 */
function startPlayer() {
  const spoken: Utterance[] = [];
  const report = (type: string) => spoken.at(-1)?.dispatchEvent(new Event(type));
  const speech = {
    speak: (utterance: Utterance) => spoken.push(utterance),
    // Reports an error at once, as the player must ignore errors of an utterance that it has
    // cancelled itself. Before the first utterance there is nothing to report on.
    cancel: () => report('error'),
    pause: vi.fn(),
    resume: vi.fn(),
  };
  const list = { language: 'en', entries: ['a', 'b', 'c'].map((text) => ({ id: text, text })) };
  const player = new SpeechPlayer(speech as unknown as SpeechSynthesis, list, vi.fn());
  player.play();
  vi.runAllTimers();
  const textsAfterDelays = () => {
    vi.runAllTimers();
    return spoken.map(({ text }) => text).join('');
  };
  return { player, report, textsAfterDelays };
}

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('SpeechSynthesisUtterance', Utterance);
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test('a pause between two entries holds the next one back until it is lifted', () => {
  const { player, report, textsAfterDelays } = startPlayer();
  report('end');
  // The gap timer is still running here. It fires during the pause, and its action waits for the
  // second toggle.
  player.togglePause();
  expect(textsAfterDelays()).toBe('a');
  player.togglePause();
  expect(textsAfterDelays()).toBe('ab');
});

test('Next between two entries skips nothing', () => {
  const { player, report, textsAfterDelays } = startPlayer();
  report('end');
  // The index is still that of "a" during the gap. The skip must clear the gap timer, or "c" would
  // follow.
  player.skip(1);
  expect(textsAfterDelays()).toBe('ab');
});

test.each(['end', 'error'])('the player stops at the %s of the last entry', (event) => {
  const { player, report, textsAfterDelays } = startPlayer();
  player.skip(1);
  // Follows before the start delay of "b" has passed, which cancels "b".
  player.skip(1);
  expect(textsAfterDelays()).toBe('ac');
  report(event);
  vi.runAllTimers();
  expect(player.isActive).toBe(false);
});
