import { messageOf } from '#model/errors';
import { log } from './log';

export interface Step {
  readonly name: string;
  readonly run: () => unknown;
}

/** Runs the steps in order. A failure is logged and does not stop the remaining steps. */
export async function runSteps(steps: readonly Step[]): Promise<void> {
  for (const { name, run } of steps) {
    try {
      await run();
    } catch (error) {
      log(`Error during app startup: ${name}: ${messageOf(error)}`);
    }
  }
}
