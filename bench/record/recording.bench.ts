import { setTimeout as sleep } from 'node:timers/promises';
import { spawnBound } from '#scripts/display.mjs';
import { startProgram, type Program } from '../../e2e/support/driver';
import { Fields } from '../../e2e/support/fields';
import { createPerson } from '../../e2e/support/person';
import { startRecording } from '../../e2e/support/recorder';
import { processesOf } from '../support/processes';
import { median, report } from '../support/report';

const clicks = 40;
const clickIntervalMs = 450;
const holdMs = 80;

/**
 * What the first recorder (commit 6e0d86f), without patched pictures and without a panel, took on a virtual machine
 * with eight cores. On one with faster memory it took 73 and 181 ms: only runs on the same machine can be compared.
 */
const baselines = [
  { screen: '1920x1080', latencyMs: 135, slowLatencyMs: 164, stillCores: 0.4, cores: 1.7 },
  { screen: '3840x2160', latencyMs: 367, slowLatencyMs: 399, stillCores: 1.1, cores: 3.5 },
] as const;
type Baseline = (typeof baselines)[number];

const against = (value: number) => ({ name: 'the first recorder', value, maxRatio: 1.2 });

/** Measures the latency from click to picture, lost clicks, and CPU load. */
export default async function measure(): Promise<void> {
  for (const baseline of baselines) {
    const program = await startProgram({ screen: baseline.screen });
    const ann = await createPerson(program, { lang: 'en' });
    await ann.signIn();
    const fields = await Fields.open(program.display);
    try {
      await measureOn(baseline, program, fields);
    } finally {
      await fields.close();
      await ann.close();
      await program.stop();
    }
  }
}

async function measureOn(baseline: Baseline, program: Program, fields: Fields): Promise<void> {
  const recorder = await startRecording(program, 'screen:');
  const still = await load(program, () => sleep(5000));

  await recorder.evaluate(() => {
    const kept: number[] = [];
    Object.assign(globalThis, { kept });
    new MutationObserver(() => {
      const count = Number(document.querySelector('output')?.textContent ?? 0);
      while (kept.length < count) kept.push(Date.now());
    }).observe(document.body, { childList: true, subtree: true, characterData: true });
  });
  const pressed: number[] = [];
  const listener = listenToPresses(program.display, (time) => pressed.push(time));
  await sleep(500);
  // One process makes all clicks: a new one for each would not keep the pace.
  const script = Array.from({ length: clicks }, (_, index) => {
    const { x, y } = fields.placeIn(index % 11);
    const up = (clickIntervalMs - holdMs) / 1000;
    const commands = `mousemove ${x} ${y} mousedown 1 sleep ${holdMs / 1000} mouseup 1 sleep ${up}`;
    return commands.split(' ');
  });
  const busy = await load(program, () => program.run('xdotool', ...script.flat()));
  listener.kill();
  await sleep(2000);
  const kept = await recorder.evaluate<number[]>('kept');

  const latencies = kept.map((time) => time - (pressed.findLast((press) => press < time) ?? 0));
  const sorted = latencies.toSorted((one, other) => one - other);
  const { screen, latencyMs, slowLatencyMs, stillCores, cores } = baseline;
  const slow = sorted[Math.floor(sorted.length * 0.95)] ?? NaN;
  report(`${screen}, click to picture, median`, median(sorted), { yardstick: against(latencyMs) });
  report(`${screen}, click to picture, 95 %`, slow, { yardstick: against(slowLatencyMs) });
  report(`${screen}, lost of ${clicks}`, clicks - kept.length, { unit: 'clicks', limit: 0 });
  report(`${screen}, load on a still screen`, still, {
    unit: 'cores',
    yardstick: against(stillCores),
  });
  report(`${screen}, load with clicks`, busy, { unit: 'cores', yardstick: against(cores) });
}

/** In a process of its own, since the input hook stays with the display on which it was loaded. */
function listenToPresses(display: string, onPress: (time: number) => void) {
  const script = `const { uIOhook } = require('uiohook-napi');
    uIOhook.on('mousedown', () => console.log(Date.now()));
    uIOhook.start();`;
  const listener = spawnBound(process.execPath, ['-e', script], {
    stdio: ['ignore', 'pipe', 'inherit'],
    env: { ...process.env, DISPLAY: display },
  });
  listener.stdout?.on('data', (times) =>
    String(times).trim().split('\n').map(Number).forEach(onPress),
  );
  return listener;
}

/** Returns how many cores the app and its Chromium keep busy during `work`. */
async function load(program: Program, work: () => Promise<unknown>): Promise<number> {
  const [before, start] = [processorTime(program), Date.now()];
  await work();
  return (processorTime(program) - before) / ((Date.now() - start) / 1000);
}

/** Returns the CPU seconds that the app and its child processes have used so far. */
function processorTime(program: Program): number {
  return processesOf(program).reduce((sum, { cpuSeconds }) => sum + cpuSeconds, 0);
}
