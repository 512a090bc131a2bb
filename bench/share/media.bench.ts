import { mkdtempSync, rmSync, truncateSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { startProgram } from '../../e2e/support/driver';
import { injectModule } from '../../e2e/support/inject-module';
import { ffmpeg, timeOf } from '../support/bare-work';
import { memoryOf } from '../support/processes';
import { report } from '../support/report';

const megabyte = 1024 * 1024;
const largeRecording = 500 * megabyte;

/**
 * The MP4 job for a minute of Full HD, and cutting a second out of 300 MB, beside bare FFmpeg runs; and the desktop
 * process's memory for 500 MB.
 */
export default async function measure(): Promise<void> {
  const folder = mkdtempSync(join(tmpdir(), 'veldo-bench-'));
  const program = await startProgram({ env: { TMPDIR: folder } });
  try {
    const page = await program.page('index.html');
    const jobs = await injectModule<typeof import('#page/outside/testing/media-load')>(
      page,
      'page/outside/testing/media-load.ts',
    );
    await jobs.showFileInput();
    const [short, minute] = [join(folder, 'short.webm'), join(folder, 'minute.webm')];
    await ffmpeg(
      '-f lavfi -i testsrc=s=1920x1080:r=30:d=2 -c:v libvpx-vp9 -deadline realtime -cpu-used 8',
      '-vf scale=out_color_matrix=bt709:out_range=pc,format=yuv420p -colorspace bt709 -color_range pc',
      [short],
    );
    await ffmpeg('-stream_loop 29 -i', [short], '-f lavfi -i sine=d=60 -ac 2 -c:v copy', [minute]);

    const bareMp4 = await timeOf(() =>
      ffmpeg(
        '-i',
        [minute],
        '-vf scale=out_color_matrix=bt709:out_range=tv,format=yuv420p -r 30',
        '-c:v libx264 -preset ultrafast -c:a aac -ar 44100 -movflags +faststart',
        [join(folder, 'bare.mp4')],
      ),
    );
    await choose(page, minute);
    report('the MP4 job for a minute of 16:9', (await jobs.makeMp4()).took, {
      yardstick: { name: 'bare FFmpeg', value: bareMp4, maxRatio: 1.3 },
    });

    const large = await makeLargeVideo(folder);
    const bareCut = await timeOf(() =>
      ffmpeg(
        '-i',
        [large],
        // Without `format`, FFmpeg would leave out the conversion to limited range, a fifth of the work.
        "-vf select='not(between(t,5,6))',setpts=N/30/TB,scale=out_range=tv,format=yuv420p",
        '-c:v libx264 -preset ultrafast',
        [join(folder, 'cut.mp4')],
      ),
    );
    await choose(page, large);
    report('cutting a second out of 300 MB', (await jobs.cutSecond()).took, {
      yardstick: { name: 'bare FFmpeg', value: bareCut, maxRatio: 2 },
    });

    // FFmpeg's memory is its own, so a short video with padding loads the desktop process like a long one.
    truncateSync(short, largeRecording);
    await choose(page, short);
    writeFileSync(`/proc/${program.pid}/clear_refs`, '5');
    const before = memoryOf(program.pid, 'VmRSS');
    await jobs.makeMp4();
    report("growth of the desktop process's memory", memoryOf(program.pid, 'VmHWM') - before, {
      unit: 'MB',
      yardstick: { name: 'the recording', value: largeRecording / megabyte },
    });
  } finally {
    await program.stop();
    rmSync(folder, { recursive: true, force: true, maxRetries: 10 });
  }
}

/** A minute at a high bit rate, so that carrying the file weighs as much as it can beside the encoding. */
async function makeLargeVideo(folder: string): Promise<string> {
  const [clip, large] = [join(folder, 'clip.mp4'), join(folder, 'large.mp4')];
  const rate = '-b:v 40M -minrate 40M -maxrate 40M -bufsize 20M -x264-params nal-hrd=cbr';
  const source = '-f lavfi -i testsrc2=s=1920x1080:r=30:d=5';
  // In full range, as Chromium records.
  const color = '-vf scale=out_color_matrix=bt709:out_range=pc,format=yuv420p -colorspace bt709';
  await ffmpeg(`${source} ${color} -color_range pc -c:v libx264 -preset ultrafast ${rate}`, [clip]);
  await ffmpeg('-stream_loop 11 -i', [clip], '-c copy', [large]);
  return large;
}

/** Playwright itself would copy the file through its connection, which takes 50 MB at most. */
async function choose(page: Page, file: string): Promise<void> {
  const session = await page.context().newCDPSession(page);
  const { root } = await session.send('DOM.getDocument');
  const selector = 'body > input[type=file]';
  const { nodeId } = await session.send('DOM.querySelector', { nodeId: root.nodeId, selector });
  await session.send('DOM.setFileInputFiles', { nodeId, files: [file] });
  await session.detach();
}
