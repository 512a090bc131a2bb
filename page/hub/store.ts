import { create } from 'zustand';
import { type GuidesState, initialGuidesState } from '#page/guides/state';
import type { ModalConfig } from '#page/ui/ConfirmationModal';
import type { ErrorRecord } from '#page/ui/Loader';
import { type HubState, initialHubState } from './state';

/** The state of the main window: that of every area, and what the hub shows through the kit. */
export interface Hub extends HubState, GuidesState {
  /** The one confirmation dialog on show: `showModal` and `ask` set it. */
  readonly modalConfig: ModalConfig | undefined;
  /** What went wrong last: `setError` sets it. */
  readonly error: ErrorRecord | undefined;
}

export const initialHub: Hub = {
  ...initialHubState,
  ...initialGuidesState,
  modalConfig: undefined,
  error: undefined,
};

const store = create<Hub>(() => initialHub);

/** Reads a part of the state: `useHub((hub) => hub.view)`. */
export function useHub<Part>(part: (hub: Hub) => Part): Part {
  return store(part);
}

/** The same for functions that are no components. Ask again after every `await`. */
export function currentHub(): Hub {
  return store.getState();
}

export function changeHub(change: Partial<Hub>): void {
  store.setState(change);
}

/** Calls back after every change. The answer ends it. */
export function onHubChange(callback: (hub: Hub, before: Hub) => void): () => void {
  return store.subscribe(callback);
}
