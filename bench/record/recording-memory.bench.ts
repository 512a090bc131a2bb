import { setTimeout as sleep } from 'node:timers/promises';
import { spawnBound } from '#scripts/display.mjs';
import { pressFinish, startRecording } from '../../e2e/support/recorder';
import { launchSignedIn } from '../../e2e/support/signed-in';
import { memoryOf, processesOf } from '../support/processes';
import { report } from '../support/report';

const minutes = Number(process.env.RECORDING_MINUTES ?? 3);
const minuteMs = 60_000;

/** Measures whether a moving screen's video fills the memory while it is recorded. `RECORDING_MINUTES=30` records longer. */
export default async function measure(): Promise<void> {
  const { program, stop } = await launchSignedIn();
  const command = ['-c', 'sleep infinity | zenity --progress --pulsate --width=800'];
  const env = { ...process.env, DISPLAY: program.display };
  const animation = spawnBound('sh', command, { stdio: 'ignore', env });
  const total = () =>
    processesOf(program).reduce((sum, { id }) => sum + memoryOf(Number(id), 'VmRSS'), 0);
  try {
    await startRecording(program, 'screen:');
    await sleep(minuteMs);
    const afterOne = total();
    await sleep((minutes - 1) * minuteMs);
    report(`memory of all processes after ${minutes} min of recording`, total(), {
      unit: 'MB',
      yardstick: { name: 'after 1 min', value: afterOne, maxRatio: 1.1 },
    });
    await pressFinish(program);
  } finally {
    animation.kill();
    await stop();
  }
}
