/** The boxes that wait for a person. A test answers them in that person's place. */
export interface OpenDialog {
  readonly id: number;
  readonly kind: 'message' | 'error' | 'open' | 'save';
  readonly title: string;
  readonly message: string;
  /** Of a message box; its answer is the place of one of them. */
  readonly buttons: readonly string[];
  /** What a file dialog begins with. */
  readonly path: string;
}

/** A button of a message box, the chosen files, or null for a dialog that was cancelled. */
export type DialogAnswer = number | readonly string[] | null;

const open = new Map<number, { dialog: OpenDialog; answer: (answer: DialogAnswer) => void }>();
let lastId = 0;

/** Keeps a dialog in the list until it is answered, by whomever. */
export function listDialog(about: Partial<OpenDialog> & Pick<OpenDialog, 'kind'>) {
  const id = ++lastId;
  const dialog = { title: '', message: '', buttons: [], path: '', ...about, id };
  const answered = new Promise<DialogAnswer>((answer) => open.set(id, { dialog, answer }));
  return { answered, close: () => void open.delete(id) };
}

export const openDialogs = (): OpenDialog[] => [...open.values()].map(({ dialog }) => dialog);

export function answerDialog(id: number, answer: DialogAnswer) {
  const found = open.get(id);
  if (!found) throw new Error(`No dialog ${id} is open`);
  open.delete(id);
  found.answer(answer);
}
