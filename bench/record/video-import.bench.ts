import { execFileSync } from 'node:child_process';
import { mkdtempSync, rmSync, statSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { startScriptedAi } from '#standin/ai/service';
import { openScript } from '../../e2e/support/script-page';
import { launchSignedIn } from '../../e2e/support/signed-in';
import { processesOf } from '../support/processes';
import { report, type Timing } from '../support/report';

const PICTURES = 20;
const SECONDS = 600;
const CLIP_SECONDS = 10;
const PAUSE_LIMIT_MS = 100;
const IMPORT_TIMEOUT_MS = 120_000;

const ffmpeg = (...args: string[]) => execFileSync('ffmpeg', ['-v', 'error', '-y', ...args]);

export default async function videoImport(): Promise<void> {
  const folder = mkdtempSync(join(tmpdir(), 'veldo-bench-'));
  try {
    const video = makeVideo(folder);
    await timeExtraction(video, join(folder, 'frame.png'));
    await measureMemory(video);
  } finally {
    rmSync(folder, { recursive: true });
  }
}

/** Ten minutes of 1080p at a constant bit rate, which makes 500 MB. */
function makeVideo(folder: string): string {
  const [clip, video] = [join(folder, 'clip.mp4'), join(folder, 'video.mp4')];
  const source = `-f lavfi -i testsrc2=s=1920x1080:r=15:d=${CLIP_SECONDS}`;
  const rate = '-b:v 6700k -maxrate 6700k -bufsize 6700k';
  ffmpeg(...`${source} -c:v libx264 -preset ultrafast -g 40 ${rate}`.split(' '), clip);
  ffmpeg('-stream_loop', String(SECONDS / CLIP_SECONDS - 1), '-i', clip, '-c', 'copy', video);
  return video;
}

async function timeExtraction(video: string, picture: string): Promise<void> {
  const start = performance.now();
  for (let index = 0; index < PICTURES; index++)
    ffmpeg('-ss', String((index * SECONDS) / PICTURES), '-i', video, '-frames:v', '1', picture);
  const yardstick = { name: 'FFmpeg', value: performance.now() - start };

  const { script, choose, close } = await openScript<{ timeExtraction: (count: number) => Timing }>(
    'page/create/testing/video-load.ts',
  );
  try {
    await choose([video]);
    const { took, pause } = await script.timeExtraction(PICTURES);
    report(`${PICTURES} pictures of a ten-minute video`, took, { yardstick });
    report('longest pause of the page', pause, { limit: PAUSE_LIMIT_MS });
  } finally {
    await close();
  }
}

async function measureMemory(video: string): Promise<void> {
  const ai = await startScriptedAi();
  const { program, page, stop } = await launchSignedIn({ env: ai.env });
  const peaks = () => processesOf(program).reduce((sum, used) => sum + used.peakMegabytes, 0);
  const press = (name: string) => program.click(page.getByRole('button', { name, exact: true }));
  try {
    for (const name of ['New', 'Import', 'Import Local Video']) await press(name);
    const before = peaks();
    await program.drop(page.getByRole('button', { name: /Click to upload/ }), video);
    await press('Generate Guide');
    await page.locator('[data-view=viewer]').waitFor({ timeout: IMPORT_TIMEOUT_MS });
    report('growth of the peak memory of all processes, up to the open guide', peaks() - before, {
      unit: 'MB',
      yardstick: { name: 'the file', value: statSync(video).size / 1e6 },
    });
  } finally {
    await stop();
    await ai.close();
  }
}
