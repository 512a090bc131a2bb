/*
 * Exports a guide's recordings as one MP4 and its steps as a GIF, saves both through the program's
 * file dialog and inspects the files on disk. Colours sampled at chosen times and points show
 * whether the background and the recording are where they belong. The video has to be finished and
 * its dialogs closed before the GIF is started from the same page.
 */
import { execFileSync } from 'node:child_process';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { colorAt, distance, inspect, recording, red } from '#desktop/media/testing/inspect';
import { recordedSteps, startSignedIn } from '../support/fixture';

/** "#4F46E5" at 40 % over white. */
const background = [185, 181, 245] as const;

test('three recordings of different sizes become one MP4, and the steps a GIF', async () => {
  const videoFiles = (['mono', 'stereo-portrait', 'silent-odd'] as const)
    .map(recording)
    .map(
      ({ bufferData, name }) =>
        new File([new Uint8Array(bufferData)], name, { type: 'video/webm' }),
    );
  const { program, page, openGuide } = await startSignedIn({
    guides: [{ title: 'Print', steps: recordedSteps(2), videoFiles }],
  });
  const press = (name: string) => program.click(page.getByRole('button', { name, exact: true }));
  // Answers the file dialog that the press opens, after checking the suggested name, and returns
  // the chosen path. The file may not be written yet, so callers wait for a sign of completion
  // before they read it.
  async function save(name: string): Promise<string> {
    await press('Save');
    const dialog = await program.dialog();
    expect(dialog.path).toContain(name);
    const file = join(program.userData, name);
    await dialog.answer(file);
    return file;
  }
  await openGuide('Print');

  const videos = page.getByRole('region', { name: 'Videos' });
  await videos.evaluate((section) => section.scrollIntoView({ block: 'center' }));
  await program.click(videos.getByRole('button', { name: 'Download', exact: true }).first());
  await press('Solid');
  await press('Generate Video');
  const preview = page.getByRole('dialog', { name: /Video Preview/ });
  await preview.waitFor({ timeout: 180_000 });
  const mp4 = await save('Print_completo.mp4');
  await expect.poll(() => program.output).toContain('File saved to');
  const { video, audio, seconds } = inspect(mp4);
  expect(video).toMatchObject({ codec_name: 'h264', width: 1920, height: 1080 });
  expect(audio).toMatchObject({ codec_name: 'aac' });
  // The intro, the first and the last recording, and the ending before it fades out.
  for (const time of [1, 3.5, seconds - 3.5, seconds - 2]) {
    // A point near the left edge at half height, beside the picture. The expected red value, for
    // example, is 0.4 * 79 + 0.6 * 255 = 184.6, rounded to 185.
    expect(distance(colorAt(mp4, time, 40, 540), background), `at ${time} s`).toBeLessThan(4);
  }
  expect(distance(colorAt(mp4, 3.5, 960, 900), red)).toBeLessThan(10);
  await press('Cancel');
  await program.click(page.getByRole('dialog').getByRole('button', { name: 'Close' }));

  await press('Export');
  await press('GIF');
  await press('Generate GIF');
  const gif = await save('Print.gif');
  await press('Cancel');
  await press('Notifications');
  // The output already contains "File saved to" from the MP4, so waiting for that text again would
  // prove nothing about the GIF.
  await page.getByText('Export completed: Print.gif').waitFor();
  const info = execFileSync('gifsicle', ['--info', gif], { encoding: 'utf8' });
  expect(info).toMatch(/4 images\s+logical screen 1280x720[^]*loop forever/);
  // Three images of five seconds and a last one of three make a loop of 18 seconds.
  expect(info.match(/(?<=delay )\S+/g)).toEqual(['5.00s', '5.00s', '5.00s', '3.00s']);
  expect(distance(colorAt(gif, 0, 40, 360), background)).toBeLessThan(4);
});
