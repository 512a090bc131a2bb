import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openEditor } from '../testing/open-editor';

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
