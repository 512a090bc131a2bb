/*
 * Compares the processor load at three resting points of the tutorial with that of the library
 * after leaving it. The steps build on one another: the welcome card, the first step with sound,
 * the same step muted, then the exit. The reports wait until the end because their common
 * yardstick can be measured only once the tutorial is closed.
 */
import { setTimeout as sleep } from 'node:timers/promises';
import type { Program } from '../../e2e/support/driver';
import { launchSignedIn } from '../../e2e/support/signed-in';
import { processesOf } from '../support/processes';
import { report } from '../support/report';

/** Longer than the motion with which a step begins. */
const SETTLE_MS = 4000;
const MEASURE_MS = 6000;

/** How much of a processor the tutorial takes while it waits, without a graphics card. */
export default async function measure(): Promise<void> {
  const { program, page, stop } = await launchSignedIn({ user: { hasSeenTutorial: false } });
  // The exact match matters: without it, 'Exit' would also match the button 'Exit tutorial'.
  const press = (name: string) => program.click(page.getByRole('button', { name, exact: true }));
  try {
    const intro = await processorLoad(program);
    await press("Let's start");
    const withMusic = await processorLoad(program);
    await press('Silenciar');
    const muted = await processorLoad(program);
    await press('Exit');
    await press('Exit tutorial');
    const yardstick = { name: 'the idle library', value: await processorLoad(program) };
    report('waiting on a target, with sound', withMusic, { unit: '%', limit: 15, yardstick });
    report('waiting on a target, muted', muted, { unit: '%', limit: 10, yardstick });
    report('the welcome card, with sound', intro, { unit: '%', limit: 15, yardstick });
  } finally {
    await stop();
  }
}

async function processorLoad(program: Program): Promise<number> {
  const cpuSeconds = () => processesOf(program).reduce((sum, usage) => sum + usage.cpuSeconds, 0);
  await sleep(SETTLE_MS);
  const before = cpuSeconds();
  await sleep(MEASURE_MS);
  // Sums all processes as a share of one processor, so several busy ones can exceed 100. For
  // example, 0.9 s of work in 6 s gives 15.
  return ((cpuSeconds() - before) / (MEASURE_MS / 1000)) * 100;
}
