import { logoutUser } from '#page/outside/cloud/accounts';

let leave = logoutUser;

/** Signs out, by whatever way the main window has set. */
export function signOut(): Promise<void> {
  return leave();
}

/** Sets another way to sign out: one that saves the open guide first. */
export function replaceSignOut(way: () => Promise<void>): void {
  leave = way;
}
