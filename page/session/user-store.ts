/** State that belongs to the signed-in user, and that the next one must not find. */
import { create } from 'zustand';

const resets = new Set<() => void>();

/** Creates an area's own store, which returns to its initial state at sign-out. */
export function createUserStore<State extends object>(initial: State) {
  const store = create<State>(() => initial);
  onSignOut(() => store.setState(initial, true));
  return store;
}

/** Registers a clean-up for state that is not in a store, such as a cache or a subscription. */
export function onSignOut(reset: () => void): void {
  resets.add(reset);
}

/** Called when the user signs out or loses access. */
export function resetUserState(): void {
  for (const reset of resets) reset();
}
