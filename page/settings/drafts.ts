/** What was typed into the forms of the settings and not saved. It outlives their tabs, and ends with the screen. */
import { create } from 'zustand';

type Edits = Readonly<Record<string, unknown>>;

const useDrafts = create<Readonly<Record<string, Edits>>>(() => ({}));

export interface Draft<Form> {
  /** The stored settings with the user's edits on top. */
  readonly form: Form;
  /** Only these belong into a save: others may have changed the rest since it was read. */
  readonly edits: Partial<Form>;
  readonly change: (fields: Partial<Form>) => void;
  /** Drops the edits that are now stored. What was typed during the save stays. */
  readonly markSaved: (fields: Partial<Form>) => void;
}

export function useDraft<Form extends object>(key: string, stored: Form): Draft<Form> {
  const edits = useDrafts((drafts) => drafts[key]) as Partial<Form> | undefined;
  const setEdits = (added: Partial<Form>, saved: Partial<Form>) =>
    useDrafts.setState(({ [key]: old }) => ({ [key]: without({ ...old, ...added }, saved) }));
  return {
    form: { ...stored, ...edits },
    edits: edits ?? {},
    change: (fields) => setEdits(fields, stored),
    markSaved: (fields) => setEdits({}, fields),
  };
}

export function hasDrafts(): boolean {
  return Object.values(useDrafts.getState()).some((edits) => Object.keys(edits).length > 0);
}

export function resetDrafts(): void {
  useDrafts.setState({}, true);
}

function without(edits: Edits, saved: object): Edits {
  const stored = new Map<string, unknown>(Object.entries(saved));
  return Object.fromEntries(
    Object.entries(edits).filter(
      ([name, value]) => !stored.has(name) || stored.get(name) !== value,
    ),
  );
}
