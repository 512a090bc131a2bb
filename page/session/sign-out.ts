import { logoutUser } from '#page/outside/cloud/accounts/accounts';

let signOutHandler = logoutUser;

/** Signs out through the handler that the main window registered, if any. */
export function signOut(): Promise<void> {
  return signOutHandler();
}

/** Replaces the sign-out handler, for example with one that saves the open guide first. */
export function replaceSignOut(handler: () => Promise<void>): void {
  signOutHandler = handler;
}
