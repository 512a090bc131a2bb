/** A dialog that is waiting for the user. Tests can answer it instead. */
export interface OpenDialog {
  readonly id: number;
  readonly kind: 'message' | 'error' | 'open' | 'save';
  readonly title: string;
  readonly message: string;
  /** The buttons of a message box; the answer is an index into them. */
  readonly buttons: readonly string[];
  /** The default path of a file dialog. */
  readonly path: string;
}

/** A button of a message box, the chosen files, or null for a dialog that was cancelled. */
export type DialogAnswer = number | readonly string[] | null;

const open = new Map<number, { dialog: OpenDialog; answer: (answer: DialogAnswer) => void }>();
let lastId = 0;

/** Lists a dialog as open until the user or a test answers it. */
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
