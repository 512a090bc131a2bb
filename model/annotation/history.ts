/** An undo history. Entries are immutable and compared by identity. */
export interface History<Entry> {
  readonly entries: readonly Entry[];
  readonly index: number;
  readonly current: Entry;
  /** The entry that it started with, even after that was overwritten. */
  readonly loaded: Entry;
}

export type HistoryAction<Entry> =
  /** A new undo step. What could have been redone is dropped. */
  | { readonly type: 'push'; readonly entry: Entry }
  /** Replaces the current entry, without a new step. */
  | { readonly type: 'overwrite'; readonly entry: Entry }
  /** "takeBack" is an undo that cannot be redone. */
  | { readonly type: 'undo' | 'redo' | 'takeBack' };

export function startHistory<Entry>(entry: Entry): History<Entry> {
  return { entries: [entry], index: 0, current: entry, loaded: entry };
}

export function reduceHistory<Entry>(
  history: History<Entry>,
  action: HistoryAction<Entry>,
): History<Entry> {
  const { entries, index } = history;
  const moveTo = (target: number, list = entries): History<Entry> => {
    const current = list[target];
    return current === undefined ? history : { ...history, entries: list, index: target, current };
  };
  switch (action.type) {
    case 'push':
      return moveTo(index + 1, [...entries.slice(0, index + 1), action.entry]);
    case 'overwrite':
      return moveTo(index, entries.with(index, action.entry));
    case 'undo':
      return moveTo(index - 1);
    case 'redo':
      return moveTo(index + 1);
    case 'takeBack':
      return moveTo(index - 1, entries.slice(0, index));
  }
}

export function canUndo(history: History<unknown> | undefined): boolean {
  return history !== undefined && history.index > 0;
}

export function canRedo(history: History<unknown> | undefined): boolean {
  return history !== undefined && history.index < history.entries.length - 1;
}

/** Whether the current entry is such a one, or was made after one. */
export function isInEffect<Entry>(
  history: History<Entry> | undefined,
  matches: (entry: Entry) => boolean,
): boolean {
  return history?.entries.slice(0, history.index + 1).some(matches) ?? false;
}

/** The index cannot tell: an overwrite changes the first entry without a step. */
export function isDirty(history: History<unknown> | undefined): boolean {
  return history?.current !== history?.loaded;
}
