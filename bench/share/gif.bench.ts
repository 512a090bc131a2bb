/*
 * Makes one GIF in a page and reports its time, its memory growth and the longest pause. The
 * finished GIF then goes to FFmpeg, whose time and peak memory for the same frames are the
 * yardsticks. The page's memory is read from `/proc`, so the peak must be reset after the
 * preparation and read again before the GIF is fetched.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { openScript } from '../../e2e/support/script-page';
import { ffmpeg } from '../support/bare-work';
import { report, type Timing } from '../support/report';

const STEPS = 40;
const PAUSE_LIMIT_MS = 100;
/**
 * One copy of each frame yields a palette of its own, and the other copy is drawn with it.
 */
const PALETTE_FILTERS =
  'split[a][b];[a]palettegen=stats_mode=single[p];[b][p]paletteuse=new=1:dither=none';

interface GifLoad {
  prepare: (steps: number) => void;
  run: () => Timing;
  gifAsBase64: () => string;
}

/** The first GIF of a page, beside FFmpeg's palette filters. Linux only. */
export default async function gifExport(): Promise<void> {
  const { script, processes, close } = await openScript<GifLoad>('page/video/gif/testing/load.ts');
  try {
    await script.prepare(STEPS);
    const pages = (await processes()).filter(({ type }) => type === 'renderer').map(({ id }) => id);
    // Resets the peak to the present size.
    for (const id of pages) writeFileSync(`/proc/${id}/clear_refs`, '5');
    const before = peakMegabytes(pages);
    const { took, pause } = await script.run();
    // Taken before the GIF is turned into Base64, which would need memory of its own.
    const growth = peakMegabytes(pages) - before;
    const gif = Buffer.from(await script.gifAsBase64(), 'base64');
    const bare = await runPaletteFilters(gif);

    report(`GIF of ${STEPS} steps of 1920x1080, ${(gif.length / 1e6).toFixed(1)} MB`, took, {
      yardstick: {
        name: "FFmpeg's palette filters on the finished frames",
        value: bare.took,
      },
    });
    report('peak memory of the page, above that at the start', growth, {
      unit: 'MB',
      yardstick: { name: "FFmpeg's peak", value: bare.megabytes },
    });
    report('longest pause of the page', pause, { limit: PAUSE_LIMIT_MS });
  } finally {
    await close();
  }
}

/**
 * The kernel gives each peak in kB, so 204800 counts as 200 MB. The processes may peak at
 * different moments, which makes the sum an upper bound.
 */
function peakMegabytes(processIds: readonly number[]): number {
  const statuses = processIds.map((id) => readFileSync(`/proc/${id}/status`, 'latin1'));
  return statuses.reduce((sum, text) => sum + Number(/VmHWM:\s+(\d+)/.exec(text)?.[1]) / 1024, 0);
}

/** FFmpeg gets the frames of the GIF, whose colours are reduced already: that favours it. */
async function runPaletteFilters(gif: Buffer): Promise<{ took: number; megabytes: number }> {
  const folder = mkdtempSync(join(tmpdir(), 'veldo-gif-'));
  // The array keeps `ffmpeg` from splitting a path at its blanks.
  const file = (name: string) => [join(folder, name)];
  try {
    writeFileSync(join(folder, 'in.gif'), gif);
    // Unpacking stays outside the measured time. Passthrough writes each frame once, without
    // repeating or dropping any to suit a frame rate.
    await ffmpeg('-i', file('in.gif'), '-vsync passthrough', file('%d.bmp'));
    const start = performance.now();
    const { stderr } = await ffmpeg(
      '-benchmark -i',
      file('%d.bmp'),
      '-filter_complex',
      PALETTE_FILTERS,
      file('out.gif'),
    );
    const took = performance.now() - start;
    return { took, megabytes: Number(/maxrss=(\d+)/.exec(stderr)?.[1]) / 1024 };
  } finally {
    rmSync(folder, { recursive: true });
  }
}
