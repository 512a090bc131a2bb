/*
 * Runs the reading in a rendered editor with the browser's speech calls replaced, so that a test
 * decides when an utterance ends or fails. Each test starts with `startReading`, which presses
 * Play, and then compares the utterance last handed over and the position in the playback store.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import type { Guide } from '#model/guide/guide';
import { deleteStep } from '#model/guide/steps/steps';
import { changeOpenGuide } from '#page/guides/open-guide';
import { currentHub } from '#page/hub/store';
import { renderEditor, stepNamed } from '../testing/render-editor';
import { usePlayback } from './playback';

const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
const position = () => usePlayback.getState().position;

/** Starts reading with a synthesizer that reports cancelled speech as failed. */
async function startReading(changes: Partial<Guide>) {
  let current: SpeechSynthesisUtterance | undefined;
  function fail(error: SpeechSynthesisErrorCode) {
    current?.dispatchEvent(new SpeechSynthesisErrorEvent('error', { utterance: current, error }));
  }
  vi.spyOn(console, 'warn').mockImplementation(() => undefined);
  vi.spyOn(speechSynthesis, 'speak').mockImplementation((utterance) => (current = utterance));
  // The failure is sent before `current` is cleared, while there is still an utterance to receive
  // it. `speak` drops its listeners before it cancels, so this error must not reach the page.
  vi.spyOn(speechSynthesis, 'cancel').mockImplementation(() => {
    fail('synthesis-failed');
    current = undefined;
  });
  const screen = await renderEditor(changes);
  await press('Play');
  return {
    screen,
    fail,
    // The ended utterance stays in `current` until the next one replaces it, so tests poll for the
    // next text.
    end: () => current?.dispatchEvent(new Event('end')),
    speech: () => current && `${current.lang}|${current.text}`,
  };
}

test('it reads the description and the playable steps, then ends', async () => {
  const { speech, end } = await startReading({
    language: undefined,
    description: '<p>One</p><p>Two</p>',
    steps: [
      stepNamed('Hidden', { hiddenFromExport: true }),
      stepNamed('A', { description: '<p>Text</p>' }),
      stepNamed('Embedded', { stepType: 'embedded_guide' }),
    ],
  });
  await expect.poll(speech).toBe('es-ES|One Two');
  end();
  // Steps are spoken with the guide's own language. It is unset here, so `lang` stays empty,
  // whereas the description gets one from `languageOf`.
  await expect.poll(speech).toBe('|A. Text');
  await press('Previous');
  await expect.poll(speech).toBe('es-ES|One Two');
  await press('Next');
  // The first Next goes from the description to step A. The second finds only the embedded step,
  // which is not playable, and so ends the reading.
  await press('Next');
  expect(position()).toBeUndefined();
  expect(currentHub().topErrors).toEqual([]);
});

test('a pause, a deleted step and leaving the editor each cut the speech off', async () => {
  // The markup is not empty, so reading starts at the description; it holds no text, so reading
  // moves on to step A.
  const { screen, speech } = await startReading({ language: 'en-GB', description: '<p></p>' });
  await expect.poll(speech).toBe('en-GB|A. ');
  await press('Pause');
  expect(speech()).toBeUndefined();
  await press('Play');
  await expect.poll(speech).toBe('en-GB|A. ');
  // The position keeps its number, and step B moves into it.
  changeOpenGuide((guide) => deleteStep(guide, 'A'));
  await expect.poll(speech).toBe('en-GB|B. ');
  await screen.unmount();
  expect([speech(), position()]).toEqual([undefined, undefined]);
});

test('failed speech is reported: it skips the description, and stops at a step', async () => {
  const { speech, fail } = await startReading({ language: 'en-GB', description: 'Text' });
  await expect.poll(speech).toBe('en-GB|Text');
  fail('canceled');
  fail('interrupted');
  // Both codes stand for cancelled speech, so the reading stays at the description, position -1,
  // with no message.
  expect([position(), currentHub().topErrors]).toEqual([-1, []]);
  fail('synthesis-failed');
  await expect.poll(speech).toBe('en-GB|A. ');
  fail('synthesis-failed');
  expect(position()).toBeUndefined();
  // Two failures leave a single message.
  expect(currentHub().topErrors).toMatchObject([
    { message: expect.stringMatching(/^Could not read the guide aloud\..*computer\.$/) },
  ]);
});
