/*
 * Exports a slide video through the program's own buttons and measures the making of its main clip
 * from two sides. An interval in the page records pauses, while a loop in this process samples
 * processor time and memory until the program's output shows that the next job has begun. When the
 * preview is there, FFmpeg encodes the same stretch of the finished file again, which gives the
 * yardstick for the processor time.
 */
import { spawnSync } from 'node:child_process';
import { setTimeout as sleep } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import type { Program } from '../../e2e/support/driver';
import { pngPicture, recordedSteps } from '../../e2e/support/guides';
import { launchSignedIn } from '../../e2e/support/signed-in';
import { processesOf } from '../support/processes';
import { report } from '../support/report';

/** At five seconds each, a minute. */
const STEPS = 12;
const SAMPLE_INTERVAL_MS = 250;
const TIMEOUT_MS = 180_000;

/** The main clip of a slide video in the running program, beside FFmpeg encoding that clip again. */
export default async function slideVideo(): Promise<void> {
  const picture = pngPicture({ width: 1920, height: 1080 });
  const steps = recordedSteps(STEPS).map((step) => ({ ...step, picture }));
  const { program, page, openGuide, stop } = await launchSignedIn({
    guides: [{ title: 'A minute', steps }],
  });
  try {
    const press = (name: string) => program.click(page.getByRole('button', { name, exact: true }));
    await openGuide('A minute');
    await press('Export');
    await press('Video Slides AI Voice');
    await program.click(page.getByRole('switch', { name: 'AI Neural Voice Narration' }));
    // Set up before the export starts, and read as soon as the clip is done, so that pauses during
    // the later MP4 job are left out.
    const longestPause = await watchPauses(page);
    await press('Generate Video Slides');
    const clip = await watchClip(program);
    const pause = await longestPause();

    await page.getByText('Video Preview').waitFor({ timeout: TIMEOUT_MS });
    // The program prints the path of the finished file, which is looked up after the preview has
    // appeared.
    const [, file = ''] = /Preview copy saved to: (.*)/.exec(program.output) ?? [];
    report('clip of a minute', clip.seconds, { unit: 's', limit: 30 });
    report('processor time of all processes', clip.cpuSeconds, {
      unit: 's',
      yardstick: { name: 'FFmpeg encoding it again', value: encodeAgain(file), maxRatio: 5 },
    });
    report('longest pause of the page', pause, { limit: 100 });
    report('peak memory at the end of the clip', clip.memory.late, {
      unit: 'MB',
      yardstick: { name: 'half-way', value: clip.memory.early, maxRatio: 1.1 },
    });
  } finally {
    await stop();
  }
}

/** Returns a function that reads the longest pause so far. */
async function watchPauses(page: Page): Promise<() => Promise<number>> {
  const watch = await page.evaluateHandle(() => {
    const state = { lastTick: performance.now(), pause: 0 };
    // Even an idle page shows a pause of about 10 ms, the length of the interval.
    setInterval(() => {
      const now = performance.now();
      state.pause = Math.max(state.pause, now - state.lastTick);
      state.lastTick = now;
    }, 10);
    return state;
  });
  return () => watch.evaluate((state) => state.pause);
}

/** Samples all processes until the MP4 job takes the clip over. FFmpeg's last moments may go uncounted. */
async function watchClip(program: Program) {
  const start = performance.now();
  const sum = (values: Iterable<number>) => [...values].reduce((total, value) => total + value, 0);
  // Keeps the last known time of each process, so one that ends between samples still counts. If
  // the sum was 10 s before, and later one process stands at 12 s and an ended one at 25 s, the
  // clip took 27 s.
  const cpu = new Map(processesOf(program).map((usage) => [usage.id, usage.cpuSeconds]));
  const cpuBefore = sum(cpu.values());
  const peaks: number[] = [];
  while (!program.output.includes('[video] Compression mode')) {
    if (performance.now() - start > TIMEOUT_MS) throw new Error('The clip was not finished.');
    const processes = processesOf(program);
    for (const usage of processes) cpu.set(usage.id, usage.cpuSeconds);
    peaks.push(sum(processes.map((usage) => usage.peakMegabytes)));
    await sleep(SAMPLE_INTERVAL_MS);
  }
  // Of 100 samples, the first 50 give the early peak and all of them the late one, so the late
  // peak is never the lower. Memory that keeps growing shows as a ratio: 800 MB and then 900 MB
  // make 1.125, above the 1.1 allowed.
  return {
    seconds: (performance.now() - start) / 1000,
    cpuSeconds: sum(cpu.values()) - cpuBefore,
    memory: { early: Math.max(...peaks.slice(0, peaks.length / 2)), late: Math.max(...peaks) },
  };
}

/** The processor time for the part of the MP4 that is the clip, after three seconds of intro. */
function encodeAgain(file: string): number {
  // The null format discards the result, so no output file is written.
  const output = ['-c:v', 'libx264', '-preset', 'ultrafast', '-c:a', 'aac', '-f', 'null', '-'];
  // Placed before the input, the start and the length limit what is read from the file.
  const args = ['-benchmark', '-ss', '3', '-t', '60.8', '-i', file, ...output];
  const { stderr } = spawnSync('ffmpeg', args, { encoding: 'utf8' });
  // FFmpeg prints these figures for `-benchmark`: 20.5 s of user time and 1.5 s of system time
  // give 22. Without them the result is NaN.
  const [, user, system] = /utime=([\d.]+)s stime=([\d.]+)s/.exec(stderr) ?? [];
  return Number(user) + Number(system);
}
