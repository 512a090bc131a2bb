/*
 * Tests the path of a recording from the page's shared file through FFmpeg to the AI call, which a
 * mock replaces. The success case decodes the uploaded base64 again and measures it, so it checks
 * the sound itself and not just the arguments. The other cases check that each failure surfaces
 * with its own message.
 */
import { expect, test, vi } from 'vitest';
import type { AiPayloads } from '#model/ai/protocol';
import { inspect, recording } from './testing/inspect';
import { openPageFolder, share } from './testing/shared';
import { isolateMediaJobs, replaceTool, scratchFile } from './testing/workspace';
import { transcribeAudio } from './transcription';

vi.mock('electron', () => import('../shell/testing/electron'));
isolateMediaJobs();
openPageFolder();

const language = 'es-ES';

test('the sound goes to the AI service as 16 kHz mono WAV', async () => {
  const callProxy = vi.fn().mockResolvedValue('Hola');
  const file = await share({ ...recording('stereo-portrait'), name: 'a/Grabación 1.webm' });
  expect(await transcribeAudio(callProxy, 'token', { file, language })).toBe('Hola');

  const [action, token, payload] = callProxy.mock.lastCall ?? [];
  expect([action, token]).toEqual(['generateTranscriptFromAudio', 'token']);
  const wav = { bufferData: expect.any(String), type: 'audio/wav', name: 'transcription.wav' };
  expect(payload).toEqual({ language, file: wav });
  const { bufferData } = (payload as AiPayloads['generateTranscriptFromAudio']).file;
  const { audio } = inspect(scratchFile(Buffer.from(bufferData, 'base64')));
  expect(audio).toMatchObject({ codec_name: 'pcm_s16le', sample_rate: '16000', channels: 1 });
});

test('a file that the page has not sent is not uploaded', async () => {
  const callProxy = vi.fn();
  // The id is the path of a file that exists, but it was never registered. The lookup must refuse
  // it rather than open it as a path.
  const fileId = scratchFile(recording('mono').bufferData);
  const request = { file: { fileId, name: 'a.webm' }, language };
  await expect(transcribeAudio(callProxy, 'token', request)).rejects.toThrow('No file provided');
  expect(callProxy).not.toHaveBeenCalled();
});

// The first row fails inside FFmpeg, the second gets as far as the AI call, whose error must pass
// through unchanged, and the third fails before any process runs.
test.each([
  ['still', true, /^ffmpeg process exited with code \d+\. Error: /],
  ['mono', true, /^Proxy Error \(413\): too large$/],
  ['mono', false, /^Failed to start ffmpeg\. Ensure it's installed and in your PATH\. Error: /],
] as const)('a failure says why: %s, FFmpeg %s', async (name, hasFfmpeg, message) => {
  if (!hasFfmpeg) replaceTool('ffmpeg');
  const callProxy = vi.fn().mockRejectedValue(new Error('Proxy Error (413): too large'));
  const request = { file: await share(recording(name)), language };
  await expect(transcribeAudio(callProxy, 'token', request)).rejects.toThrow(message);
});
