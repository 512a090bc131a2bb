/**
 * How a journey begins. The program is stopped when the test ends.
 *
 *   const { program, page, openGuide, storedGuide } = await startSignedIn({
 *     guides: [{ title: 'Print a page', steps: recordedSteps(3) }],
 *   });
 *   await openGuide('Print a page');
 */
import { onTestFinished } from 'vitest';
import { type Program, startProgram, type ProgramOptions } from './driver';
import { launchSignedIn, type SignedIn, type SignedInOptions } from './signed-in';

export { pngPicture, recordedSteps } from './guides';
export { logOut } from './signed-in';
export { accountButton, waitForView } from './views';

/** Starts the program with a signed-in user, on the library. */
export async function startSignedIn(options?: SignedInOptions): Promise<SignedIn> {
  const signedIn = await launchSignedIn(options);
  onTestFinished(signedIn.stop);
  describeOnFailure(signedIn.program);
  return signedIn;
}

/** Starts the program as on a new machine. */
export async function startSignedOut(options?: ProgramOptions) {
  const program = await startProgram(options);
  onTestFinished(() => program.stop());
  describeOnFailure(program);
  return { program, page: await program.page() };
}

/** A journey that fails once on another machine leaves nothing but its report, so that says what the program did. */
export function describeOnFailure(program: Program): void {
  onTestFinished(async ({ task }) => {
    if (task.result?.state !== 'fail') return;
    const file = `.cache/failures/${Date.now()}.png`;
    const picture = await program.screenshot(file).then(() => file, String);
    const output = program.output.slice(-2000) || 'nothing';
    throw new Error(`The program's screen: ${picture}\nIt printed last: ${output}`);
  });
}
