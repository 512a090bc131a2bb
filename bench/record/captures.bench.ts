import { statSync } from 'node:fs';
import { join } from 'node:path';
import { poll } from '#standin/electron/poll';
import { injectModule } from '../../e2e/support/inject-module';
import { launchSignedIn, type SignedIn } from '../../e2e/support/signed-in';
import { ffmpeg, timeOf } from '../support/bare-work';
import { peaksOf, reportPeaks } from '../support/processes';
import { median, report } from '../support/report';

const rounds = 3;
const megabyte = 1024 * 1024;
const cutTimeoutMs = 180_000;

/** From a shortcut to its screenshot step, and the time and memory of cutting a recording of 300 MB. */
export default async function measure(): Promise<void> {
  const signedIn = await launchSignedIn({ guides: [{ title: 'Print', steps: [] }] });
  try {
    const video = await attachLargeVideo(signedIn);
    await signedIn.openGuide('Print');
    await measureScreenshots(signedIn);
    await measureCut(signedIn, video);
  } finally {
    await signedIn.stop();
  }
}

async function measureScreenshots({ program, page }: SignedIn): Promise<void> {
  const activeWindow = () =>
    program.run('xdotool', 'getactivewindow', 'getwindowname').catch(() => '');
  const waitForSteps = (count: number) =>
    page.waitForFunction(
      (wanted) => document.querySelectorAll('[data-step-card]').length === wanted,
      count,
      { polling: 10 },
    );
  const [snapshots, regions]: [number[], number[]] = [[], []];
  for (let round = 0; round < rounds; round++) {
    await program.run('wmctrl', '-a', 'VELDO');
    await page.waitForFunction(() => document.hasFocus());
    const snapshot = await timeOf(async () => {
      await program.press('ctrl+shift+i');
      await program.click(page.locator('[data-source^="screen:"]'));
      await waitForSteps(2 * round + 1);
    });
    const region = await timeOf(async () => {
      await program.press('ctrl+s');
      await poll('the overlay', async () => (await activeWindow()).includes('region') || undefined);
      await program.drag({ x: 100, y: 100 }, { x: 900, y: 700 });
      await waitForSteps(2 * round + 2);
    });
    snapshots.push(snapshot);
    regions.push(region);
  }
  const grab = () =>
    ffmpeg('-f x11grab -i', [program.display], '-frames:v 1', [join(program.userData, 'grab.png')]);
  const yardstick = { name: 'FFmpeg saving the screen', value: await timeOf(grab) };
  report('shortcut to snapshot step, with the picker and 150 ms of waiting', median(snapshots), {
    yardstick,
  });
  report('shortcut to region step, with the drag and 400 ms of waiting', median(regions), {
    yardstick,
  });
}

/** Twenty seconds of Full HD, which the encoder pads to 300 MB. Returns its path. */
async function attachLargeVideo({ program, page }: SignedIn): Promise<string> {
  const file = join(program.userData, 'large.mp4');
  const encoding = '-c:v libx264 -preset ultrafast -pix_fmt yuv420p -x264-params nal-hrd=cbr';
  const rate = '-b:v 126M -minrate 126M -maxrate 126M -bufsize 10M';
  await ffmpeg('-f lavfi -i testsrc=s=1920x1080:r=30:d=20', encoding, rate, [file]);

  const session = await page.context().newCDPSession(page);
  const { result } = await session.send('Runtime.evaluate', {
    expression: `document.body.appendChild(
      Object.assign(document.createElement('input'), { type: 'file', id: 'video', hidden: true }))`,
  });
  await session.send('DOM.setFileInputFiles', { files: [file], objectId: result.objectId });
  const { attachVideo } = await injectModule<{
    attachVideo: (guideId: string, inputId: string) => void;
  }>(page, 'page/guides/testing/attach-video.ts');
  await attachVideo('guide_1', 'video');
  return file;
}

async function measureCut({ program, page }: SignedIn, video: string): Promise<void> {
  await page.getByRole('region', { name: 'Videos' }).getByRole('button', { name: 'Edit' }).click();
  await page.locator('[role="slider"][aria-valuetext="00:20.0"]').waitFor();
  await page.getByRole('slider', { name: 'End' }).press('PageDown');
  await page.getByRole('slider', { name: 'Start' }).click();
  for (let second = 0; second < 18; second++) await page.keyboard.press('PageUp');
  const before = peaksOf(program);
  await page.getByRole('button', { name: 'Delete Selection' }).click();
  const elapsed = await timeOf(async () => {
    await page.getByRole('button', { name: 'Yes, delete' }).click();
    await page.getByText('Video trimmed successfully').waitFor({ timeout: cutTimeoutMs });
  });
  const bare = await timeOf(() =>
    ffmpeg('-i', [video], '-t 19 -c:v libx264 -preset ultrafast', [
      join(program.userData, 'cut.mp4'),
    ]),
  );
  report(`cutting a second out of ${Math.round(statSync(video).size / megabyte)} MB`, elapsed, {
    yardstick: { name: 'bare FFmpeg', value: bare },
  });
  reportPeaks(program, before);
}
