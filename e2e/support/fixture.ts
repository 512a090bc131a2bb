/**
 * How a journey begins. The program is stopped when the test ends.
 *
 *   const { program, page, openGuide, storedGuide } = await startSignedIn({
 *     guides: [{ title: 'Print a page', steps: recordedSteps(3) }],
 *   });
 *   await openGuide('Print a page');
 */
import { onTestFinished } from 'vitest';
import { startProgram, type ProgramOptions } from './driver';
import { launchSignedIn, type SignedIn, type SignedInOptions } from './signed-in';

export { pngPicture, recordedSteps } from './guides';
export { logOut } from './signed-in';
export { accountButton, waitForView } from './views';

/** Starts the program with a signed-in user, on the library. */
export async function startSignedIn(options?: SignedInOptions): Promise<SignedIn> {
  const signedIn = await launchSignedIn(options);
  onTestFinished(signedIn.stop);
  return signedIn;
}

/** Starts the program as on a new machine. */
export async function startSignedOut(options?: ProgramOptions) {
  const program = await startProgram(options);
  onTestFinished(() => program.stop());
  return { program, page: await program.page() };
}
