import { create } from 'zustand';
import { type GuidesState, initialGuidesState } from './guide-state';
import { initialJobsState, type JobsState } from './jobs/state';
import { type HubState, initialHubState } from './state';

/** The state that areas of the main window share. What only one area needs goes into a `createUserStore`. */
export interface Hub extends HubState, GuidesState, JobsState {}

export const initialHub: Hub = { ...initialHubState, ...initialGuidesState, ...initialJobsState };

const store = create<Hub>(() => initialHub);

/** Selects a part of the state: `useHub((hub) => hub.view)`. */
export function useHub<Part>(selector: (hub: Hub) => Part): Part {
  return store(selector);
}

/** The state, for code outside components. Read it again after every `await`. */
export function currentHub(): Hub {
  return store.getState();
}

export function changeHub(change: Partial<Hub>): void {
  store.setState(change);
}

/** Subscribes to changes. Returns the unsubscribe function. */
export function onHubChange(callback: (hub: Hub, before: Hub) => void): () => void {
  return store.subscribe(callback);
}

/** Resolves once the condition holds, which it may already. Rejects when the signal is aborted. */
export async function waitForHub(condition: () => boolean, signal?: AbortSignal): Promise<void> {
  signal?.throwIfAborted();
  if (condition()) return;
  await new Promise<void>((resolve) => {
    const unsubscribe = onHubChange(() => condition() && finish());
    signal?.addEventListener('abort', finish);
    function finish() {
      unsubscribe();
      signal?.removeEventListener('abort', finish);
      resolve();
    }
  });
  signal?.throwIfAborted();
}
