import { runCommand, type Action } from './commands';
import type { EditorStore } from './state/store';

/** Runs commands at once, except during a drag: those wait until it has become an undo step. */
export class CommandQueue {
  readonly #store: EditorStore;
  readonly #waiting: Action[] = [];
  readonly dispose: () => void;

  constructor(store: EditorStore) {
    this.#store = store;
    this.dispose = store.subscribe(() => {
      if (this.isHolding) return;
      for (const command of this.#waiting.splice(0)) this.run(command);
    });
  }

  /** The drag of a crop ends when its picture has been made. */
  get isHolding(): boolean {
    const { interaction, pendingCrop } = this.#store.getState();
    return Boolean(interaction ?? pendingCrop);
  }

  run(command: Action): void {
    if (this.isHolding) this.#waiting.push(command);
    else this.#store.update((state) => runCommand(state, command));
  }
}
