import { existsSync } from 'node:fs';
import { expect, test, vi } from 'vitest';
import type { AiPayloads } from '#model/ai/protocol';
import { inspect, recording } from './testing/inspect';
import { isolateMediaJobs, replaceTool, scratchFile } from './testing/workspace';
import { saveTempVideo, transcribeAudio } from './transcription';

isolateMediaJobs();

const language = 'es-ES';

test('the sound goes to the AI service as 16 kHz mono WAV, once', async () => {
  const callProxy = vi.fn().mockResolvedValue('Hola');
  const name = 'a/Grabación 1.webm';
  const filePath = await saveTempVideo({ ...recording('stereo-portrait'), name });
  expect(filePath).toMatch(/\/veldo-temp-video-\d+-Grabaci_n_1\.webm$/);
  expect(await transcribeAudio(callProxy, 'token', { filePath, language })).toBe('Hola');

  const [action, token, payload] = callProxy.mock.lastCall ?? [];
  const file = { bufferData: expect.any(String), type: 'audio/wav', name: 'transcription.wav' };
  expect([action, token]).toEqual(['generateTranscriptFromAudio', 'token']);
  expect(payload).toEqual({ language, file });
  const { bufferData } = (payload as AiPayloads['generateTranscriptFromAudio']).file;
  const { audio } = inspect(scratchFile(Buffer.from(bufferData, 'base64')));
  expect(audio).toMatchObject({ codec_name: 'pcm_s16le', sample_rate: '16000', channels: 1 });
  await expect(transcribeAudio(callProxy, 'token', { filePath, language })).rejects.toThrow(
    'not saved for transcription',
  );
});

test('any other file is neither uploaded nor deleted', async () => {
  const callProxy = vi.fn();
  const filePath = scratchFile(recording('mono').bufferData);
  await expect(transcribeAudio(callProxy, 'token', { filePath, language })).rejects.toThrow(
    'not saved for transcription',
  );
  expect(callProxy).not.toHaveBeenCalled();
  expect(existsSync(filePath)).toBe(true);
});

test.each([
  ['still', true, /^ffmpeg process exited with code \d+\. Error: /],
  ['mono', true, /^Proxy Error \(413\): too large$/],
  ['mono', false, /^Failed to start ffmpeg\. Ensure it's installed and in your PATH\. Error: /],
] as const)('a failure leaves no file: %s, FFmpeg %s', async (name, hasFfmpeg, message) => {
  if (!hasFfmpeg) replaceTool('ffmpeg');
  const callProxy = vi.fn().mockRejectedValue(new Error('Proxy Error (413): too large'));
  const filePath = await saveTempVideo(recording(name));
  await expect(transcribeAudio(callProxy, 'token', { filePath, language })).rejects.toThrow(
    message,
  );
});
