import { mkdtempSync, readFileSync, readdirSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { startScriptedAi } from '#standin/ai/service';
import { startProgram } from '../support/driver';
import { shareVideo } from '../support/share-video';

const recording = readFileSync('desktop/media/testing/recordings/mono.webm');

test('a page has an MP4 made, plays and saves it, and gets a transcript', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'veldo-media-'));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true, maxRetries: 10 }));
  const ai = await startScriptedAi();
  onTestFinished(ai.close);
  const program = await startProgram({ env: { ...ai.env, TMPDIR: folder } });
  onTestFinished(() => program.stop());
  const page = await program.page('index.html');

  const file = await shareVideo(page, recording);
  const made = await page.evaluate(async (videoFile) => {
    const request = { videoFile, introSlides: [] };
    // Below `page/outside`, a long request takes an id in place of a signal.
    const result = await desktopApi?.videoAddIntroAndConvertToMp4?.(request, 'mp4' as never);
    const video = Object.assign(document.createElement('video'), { src: result?.url });
    video.currentTime = 1.5;
    await new Promise((resolve, reject) => {
      video.addEventListener('seeked', resolve);
      video.addEventListener('error', () => reject(new Error(video.error?.message)));
    });
    return { ...result, width: video.videoWidth };
  }, file);
  expect(made.width).toBe(1920);
  expect(made.warning).toBeUndefined();

  const save = (path = made.filePath ?? '') =>
    page.evaluate((source) => desktopApi?.videoSaveFileTo?.(source, 'Guide.mp4'), path);
  expect(await save(process.execPath)).toEqual({ success: false, error: expect.any(String) });
  const cancelled = save();
  await (await program.dialog()).answer(null);
  expect(await cancelled).toEqual({ success: false });
  const savedPath = join(folder, 'saved.mp4');
  const saved = save();
  const dialog = await program.dialog();
  expect(dialog.path).toBe('Guide.mp4');
  await dialog.answer([savedPath]);
  expect(await saved).toEqual({ success: true, savedPath });
  expect(readFileSync(savedPath)).toEqual(readFileSync(made.filePath ?? ''));

  const transcript = await page.evaluate(
    (sound) =>
      desktopApi?.transcribeAudio?.('token', { file: sound, language: 'en-US' }, 'ai' as never),
    file,
  );
  expect(transcript).toMatch(/\w/);
  expect(ai.requests).toMatchObject([{ action: 'generateTranscriptFromAudio', token: 'token' }]);

  await program.closeWindow();
  await program.click(page.getByRole('button', { name: 'Yes' }));
  await program.ended();
  // The page's folder was still open.
  const left = readdirSync(folder).filter((name) => /^veldo-(video|media|preview)-/.test(name));
  expect(left).toEqual([expect.stringMatching(/^veldo-preview-/)]);
});
