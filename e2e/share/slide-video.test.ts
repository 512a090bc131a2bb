/*
 * Makes slide videos from a guide and measures the saved files: their length, colours and loudness
 * at given moments. The first test runs without narration, so its timing is fixed, and it also
 * covers reopening the preview and a failed save. The second takes speech from a scripted service
 * whose duration follows from the text, which lets it work backwards from the end of the video to
 * the last slide.
 */
import { basename, join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { black, colorAt, distance, inspect, volume } from '#desktop/media/testing/inspect';
import { SPEECH_MS_PER_CHARACTER } from '#standin/ai/answers';
import { startScriptedAi } from '#standin/ai/service';
import { recordedSteps, startSignedIn } from '../support/fixture';

/** "#4F46E5" at 40 % over white. */
const background = [185, 181, 245] as const;

test('a slide video is made, played and saved', async () => {
  const { program, page, openGuide } = await startSignedIn({
    guides: [{ title: 'Print a page', steps: recordedSteps(2) }],
  });
  const press = (name: string) => program.click(page.getByRole('button', { name, exact: true }));
  await openGuide('Print a page');
  await press('Export');
  await press('Video Slides AI Voice');
  await press('Solid');
  // Switches narration off, so that the slider decides the length of each step.
  await program.click(page.getByRole('switch', { name: 'AI Neural Voice Narration' }));
  await page.getByRole('slider', { name: 'Seconds per step:' }).fill('1');
  await press('Generate Video Slides');

  const preview = page.getByRole('dialog', { name: /Video Preview/ });
  await preview.waitFor({ timeout: 180_000 });
  // The browser reports a seekable range once it has loaded enough of the video, so this shows
  // that the preview can really be played.
  await page.waitForFunction(() => (document.querySelector('video')?.seekable.length ?? 0) > 0);
  await press('Cancel');
  await press('Notifications');
  // Pressing the notification brings back the preview that was just closed, and saving goes on
  // from there.
  await press('Export completed: Print_a_page_slides.mp4');

  await press('Save');
  // The folder does not exist, so writing fails. The preview has to stay open with its alert,
  // because the next press saves from it again.
  await (await program.dialog()).answer(join(program.userData, 'missing', 'video.mp4'));
  await preview.getByRole('alert').getByText('Not saved').waitFor();
  await press('Save');
  const saveDialog = await program.dialog();
  expect(basename(saveDialog.path)).toBe('Print_a_page_slides.mp4');
  const file = join(program.userData, 'video.mp4');
  await saveDialog.answer(file);
  await expect.poll(() => program.output).toContain('File saved to');

  const { video, audio, seconds } = inspect(file);
  expect(video).toMatchObject({ codec_name: 'h264', width: 1920, r_frame_rate: '30/1' });
  expect(audio).toMatchObject({ codec_name: 'aac' });
  // The title, two steps, the closing fade and the ending.
  expect(Math.abs(seconds - (3 + 2 + 0.8 + 3))).toBeLessThan(0.15);
  // The title lasts until 3 s, the steps until 5 s and the fade until 5.8 s. The samples therefore
  // fall in the title, the second step and the ending.
  for (const time of [1, 4.5, 6.5]) {
    expect(distance(colorAt(file, time, 100, 400), background), `at ${time} s`).toBeLessThan(4);
  }
  expect(distance(colorAt(file, 4.5, 960, 200), [67, 115, 191])).toBeLessThan(6);
});

test('a narrated video speaks its last message over its last slide, and fades to black', async () => {
  const ai = await startScriptedAi();
  onTestFinished(ai.close);
  const { program, page, openGuide } = await startSignedIn({
    env: ai.env,
    guides: [{ title: 'Print a page', steps: recordedSteps(1) }],
  });
  const press = (name: string) => program.click(page.getByRole('button', { name, exact: true }));
  const message = 'Thank you for reading, and see you soon.';
  await openGuide('Print a page');
  await press('Export');
  await press('Video Slides AI Voice');
  await page.getByLabel('Final Message').fill(message);
  // Switches the music off, since the silence measured before the last slide would otherwise be
  // filled.
  await program.click(page.getByRole('switch', { name: 'Background Music' }));
  await press('Generate Video Slides');
  await page.getByRole('dialog', { name: /Video Preview/ }).waitFor({ timeout: 180_000 });
  await press('Save');
  const file = join(program.userData, 'video.mp4');
  await (await program.dialog()).answer(file);
  await page.getByText('Export completed: video.mp4').waitFor();

  const end = inspect(file).frames / 30;
  const spokenSeconds = (message.length * SPEECH_MS_PER_CHARACTER) / 1000;
  // The pause after the message, and the fade.
  const slideStart = end - (spokenSeconds + 0.5 + 1);
  // The speech should lie within 2 dB of -12 dB. A tenth of a second is left out on either side,
  // so small shifts do not count.
  expect(
    Math.abs(volume(file, slideStart + 0.1, slideStart + spokenSeconds - 0.1) + 12),
  ).toBeLessThan(2);
  // Near silence just before the slide shows that the message does not start over the previous
  // one.
  expect(volume(file, slideStart - 0.7, slideStart - 0.1)).toBeLessThan(-80);
  // Still in the pause, 0.2 s before the fade begins, so the slide has its full white.
  expect(distance(colorAt(file, end - 1.2, 100, 400), [255, 255, 255])).toBeLessThan(4);
  expect(distance(colorAt(file, end - 0.05, 100, 400), black)).toBeLessThan(20);
});
