import { execFileSync } from 'node:child_process';
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { openScript } from '../../e2e/support/script-page';
import { report, type Timing } from '../support/report';

const STEPS = 40;
const PAUSE_LIMIT_MS = 100;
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
    const growth = peakMegabytes(pages) - before;
    const gif = Buffer.from(await script.gifAsBase64(), 'base64');

    report(`GIF of ${STEPS} steps of 1920x1080, ${(gif.length / 1e6).toFixed(1)} MB`, took, {
      yardstick: {
        name: "FFmpeg's palette filters on the finished frames",
        value: ffmpegTime(gif),
      },
    });
    report('peak memory of the page, above that at the start', growth, { unit: 'MB' });
    report('longest pause of the page', pause, { limit: PAUSE_LIMIT_MS });
  } finally {
    await close();
  }
}

function peakMegabytes(processIds: readonly number[]): number {
  const statuses = processIds.map((id) => readFileSync(`/proc/${id}/status`, 'latin1'));
  return statuses.reduce((sum, text) => sum + Number(/VmHWM:\s+(\d+)/.exec(text)?.[1]) / 1024, 0);
}

/** FFmpeg gets the frames of the GIF, whose colours are reduced already: that favours it. */
function ffmpegTime(gif: Buffer): number {
  const folder = mkdtempSync(join(tmpdir(), 'veldo-gif-'));
  const ffmpeg = (...args: string[]) =>
    execFileSync('ffmpeg', ['-v', 'error', ...args], { cwd: folder });
  try {
    writeFileSync(join(folder, 'in.gif'), gif);
    ffmpeg('-i', 'in.gif', '-vsync', 'passthrough', '%d.bmp');
    const start = performance.now();
    ffmpeg('-i', '%d.bmp', '-filter_complex', PALETTE_FILTERS, 'out.gif');
    return performance.now() - start;
  } finally {
    rmSync(folder, { recursive: true });
  }
}
