/** A change made by several commands. */
interface Change {
  /** The HTML before the change, and after each command. */
  readonly states: string[];
  readonly reselect: () => void;
}

/**
 * Undoes and redoes the commands of a change together. The browser would take one of them at a time, and select what it
 * worked on, which the next key would replace.
 */
export class UndoHistory {
  readonly #changes: Change[] = [];
  #current: Change | undefined;
  readonly #readHtml: () => string;

  constructor(readHtml: () => string) {
    this.#readHtml = readHtml;
  }

  /** @param reselect selects the same text before and after the change */
  join(runCommands: () => void, reselect: () => void): void {
    this.#current = { states: [this.#readHtml()], reselect };
    runCommands();
    this.#changes.push(this.#current);
    this.#current = undefined;
  }

  run(command: string, value?: string): void {
    if (command === 'undo' || command === 'redo') return this.#travel(command);
    document.execCommand(command, false, value);
    if (!this.#current) return;
    const html = this.#readHtml();
    if (html !== this.#current.states.at(-1)) this.#current.states.push(html);
  }

  /** The browser tells nothing of its history, so a change is known by its HTML. */
  #travel(command: 'undo' | 'redo'): void {
    const step = command === 'undo' ? -1 : 1;
    let html = this.#readHtml();
    for (;;) {
      const last = html;
      document.execCommand(command);
      html = this.#readHtml();
      const change = this.#changes.findLast(({ states }) =>
        states.some((state, index) => state === last && states[index + step] === html),
      );
      if (!change) return;
      if (html === change.states.at(step === 1 ? -1 : 0)) return change.reselect();
    }
  }
}
