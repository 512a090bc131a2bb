import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { transcribeAudio } from '#page/outside/ai/transcription';
import { improveTranscription } from '#page/outside/ai/writing';
import { openEditor } from '../testing/open-editor';
import { recordMicrophone } from './microphone';

vi.mock('#page/outside/ai/transcription', { spy: true });
vi.mock('#page/outside/ai/writing', { spy: true });
vi.mock('./microphone', { spy: true });

test('Escape closes only the bar, and a microphone granted afterwards is stopped', async () => {
  const grant = Promise.withResolvers<MediaStream>();
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockReturnValue(grant.promise);
  const { caretAfter, press, onCancel } = await openEditor('<p>One</p>');
  caretAfter('One');
  await press('Voice Dictation');
  await press('Stop');
  await expect.element(page.getByText('Recording...')).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByText('Recording...')).not.toBeInTheDocument();
  expect(onCancel).not.toHaveBeenCalled();

  const { stream } = new AudioContext().createMediaStreamDestination();
  grant.resolve(stream);
  await expect.poll(() => stream.active).toBe(false);
});

test('a refused microphone is reported in the bar', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => undefined);
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockRejectedValue(new Error('Denied'));
  const { press } = await openEditor('');
  await press('Voice Dictation');
  await expect.element(page.getByRole('alert')).toHaveTextContent('Could not access microphone.');
});

test.each([
  ['replaces selected text', '', 'One new words !ee'],
  ['leaves what was typed over the selected text', 'typed', 'One new words typed!ee'],
])('a dictation %s', async (_what, typed, text) => {
  const finish = () => Promise.resolve(new File(['sound'], 'dictation.webm'));
  vi.mocked(recordMicrophone).mockResolvedValue({ finish });
  const transcript = Promise.withResolvers<string>();
  vi.mocked(transcribeAudio).mockReturnValue(transcript.promise);
  vi.mocked(improveTranscription).mockImplementation((words) => Promise.resolve(words));
  const { element, press, select } = await openEditor('<p>One two</p><p>three</p>');
  select('two\n\nthr');
  await press('Voice Dictation');
  await press('Stop');
  if (typed) await userEvent.keyboard(typed);
  transcript.resolve('new words');
  await expect.element(element).toHaveTextContent('new words');
  await userEvent.keyboard('!');
  expect(element).toHaveTextContent(text);
});

test.each([
  ['goes on behind it', 'first', 'and then ', 'Onefirst second and then !'],
  [
    'makes a comma of the full stop before it',
    'go in.',
    '{Backspace}{Backspace}, and then ',
    'Onego in, second and then !',
  ],
])('a second dictation splits nothing if the user %s', async (_what, first, keys, text) => {
  const finish = () => Promise.resolve(new File(['sound'], 'dictation.webm'));
  vi.mocked(recordMicrophone).mockResolvedValue({ finish });
  vi.mocked(improveTranscription).mockImplementation((words) => Promise.resolve(words));
  const { element, press, caretAfter } = await openEditor('<p>One</p>');
  caretAfter('One');
  for (const [words, typed] of [
    [first, ''],
    ['second', keys],
  ] as const) {
    const transcript = Promise.withResolvers<string>();
    vi.mocked(transcribeAudio).mockReturnValue(transcript.promise);
    await press('Voice Dictation');
    await press('Stop');
    if (typed) await userEvent.keyboard(typed);
    transcript.resolve(words);
    await expect.element(element).toHaveTextContent(words.trim());
  }
  await userEvent.keyboard('!');
  expect(element).toHaveTextContent(text);
});
