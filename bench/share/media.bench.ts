import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { startProgram } from '../../e2e/support/driver';
import { ffmpeg } from '../support/bare-work';
import { memoryOf } from '../support/processes';
import { report } from '../support/report';

const megabyte = 1024 * 1024;
const largeRecording = 500 * megabyte;

/** The MP4 job for a minute of Full HD beside a bare FFmpeg run, and the desktop process's memory for 500 MB. */
export default async function measure(): Promise<void> {
  const folder = mkdtempSync(join(tmpdir(), 'veldo-bench-'));
  const program = await startProgram({ env: { TMPDIR: folder } });
  try {
    const page = await program.page('index.html');
    const [short, minute] = [join(folder, 'short.webm'), join(folder, 'minute.webm')];
    await ffmpeg(
      '-f lavfi -i testsrc=s=1920x1080:r=30:d=2 -c:v libvpx-vp9 -deadline realtime -cpu-used 8',
      '-vf scale=out_color_matrix=bt709:out_range=pc,format=yuv420p -colorspace bt709 -color_range pc',
      [short],
    );
    await ffmpeg('-stream_loop 29 -i', [short], '-f lavfi -i sine=d=60 -ac 2 -c:v copy', [minute]);

    const start = performance.now();
    await ffmpeg(
      '-i',
      [minute],
      '-vf scale=out_color_matrix=bt709:out_range=tv,format=yuv420p -r 30',
      '-c:v libx264 -preset ultrafast -c:a aac -ar 44100 -movflags +faststart',
      [join(folder, 'bare.mp4')],
    );
    const bare = performance.now() - start;
    report('the MP4 job for a minute of 16:9', await timeJob(page, readFileSync(minute)), {
      yardstick: { name: 'bare FFmpeg', value: bare, maxRatio: 1.3 },
    });

    // FFmpeg's memory is its own, so a short video with padding loads the desktop process like a long one.
    writeFileSync(`/proc/${program.pid}/clear_refs`, '5');
    const before = memoryOf(program.pid, 'VmRSS');
    await timeJob(page, readFileSync(short), largeRecording);
    report("growth of the desktop process's memory", memoryOf(program.pid, 'VmHWM') - before, {
      unit: 'MB',
      yardstick: { name: 'the recording', value: largeRecording / megabyte },
    });
  } finally {
    await program.stop();
    rmSync(folder, { recursive: true, force: true, maxRetries: 10 });
  }
}

/** Returns the milliseconds from the page's request to the result. */
function timeJob(page: Page, video: Buffer, paddedSize = video.length): Promise<number> {
  return page.evaluate(
    async ({ base64, size }) => {
      const bufferData = new Uint8Array(size);
      bufferData.set(Uint8Array.from(atob(base64), (character) => character.charCodeAt(0)));
      const request = { videoFile: { bufferData }, introSlides: [], includeMusic: false };
      const start = performance.now();
      // Below `page/outside`, a long request takes an id in place of a signal.
      await desktopApi?.videoAddIntroAndConvertToMp4?.(request, 'bench' as never);
      return performance.now() - start;
    },
    { base64: video.toString('base64'), size: paddedSize },
  );
}
