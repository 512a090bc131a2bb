import { currentHub, waitForHub } from '../store';
import { isCurrentUser } from './display';

/**
 * Resolves once this user is signed in and their library has loaded. Rejects when the signal is aborted. Long work
 * calls it before anything that uses the sign-in or shows on screen, since someone else may be there by then.
 */
export function waitForUser(userId: string, signal?: AbortSignal): Promise<void> {
  const isPresent = () => isCurrentUser(userId) && !['auth', 'loading'].includes(currentHub().view);
  return waitForHub(isPresent, signal);
}
