/*
 * Shows Electron's dialogs as zenity processes. Each method turns its options into command-line
 * values and gives show() a function that reads zenity's output. show() also lists the dialog in
 * open-dialogs, so a test can answer in place of the user, and it cleans up both sides whichever
 * answers first. A null answer stands for a cancelled dialog, and the methods translate it into
 * Electron's return values.
 */
import { type ChildProcess, spawn, spawnSync } from 'node:child_process';
import { homedir } from 'node:os';
import { isAbsolute, join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import type {
  FileFilter,
  MessageBoxOptions,
  MessageBoxReturnValue,
  OpenDialogOptions,
  OpenDialogReturnValue,
  SaveDialogOptions,
  SaveDialogReturnValue,
} from 'electron';
import { runtime } from '../runtime';
import { type DialogAnswer, type OpenDialog, listDialog } from './open-dialogs';

/** A window that a dialog belongs to. */
export interface Owner {
  getMediaSourceId(): string;
  focus(): void;
  isDestroyed(): boolean;
}

type DialogArgs<Options> = [options: Options] | [owner: unknown, options: Options];

/**
 * Electron lets callers leave out the window, so the number of arguments decides: one means
 * options alone, two means owner and options.
 */
function split<Options>(args: DialogArgs<Options>): [Owner | undefined, Options] {
  return args.length === 1 ? [undefined, args[0]] : [args[0] as Owner | undefined, args[1]];
}

/** Shows a zenity dialog. The first answer wins, whether from the user or from a test. */
async function show(
  details: Partial<OpenDialog> & Pick<OpenDialog, 'kind'>,
  owner: Owner | undefined,
  values: readonly string[],
  read: (output: string, code: number | null) => DialogAnswer,
  signal?: AbortSignal,
): Promise<DialogAnswer> {
  const listed = listDialog(details);
  // The window id is the second part of the source id: 'window:123:0' gives '123'. Without an
  // owner the dialog is not attached.
  const [, window] = owner?.getMediaSourceId().split(':') ?? [];
  const attached = window ? [`--attach=${window}`, '--modal'] : [];
  const box = spawn('zenity', [...attached, ...values], { stdio: ['ignore', 'pipe', 'ignore'] });
  if (window) void keepInFrontOf(Number(window), box);
  signal?.addEventListener('abort', () => box.kill());
  // A signal that was aborted earlier fires no event any more, so its state is checked as well.
  if (signal?.aborted) box.kill();
  // The losing promise needs no handling: close() removes the listing, and a killed zenity merely
  // resolves a promise that nobody reads.
  const answer = await Promise.race([listed.answered, answerOf(box, read)]);
  listed.close();
  box.kill();
  // The owner may have been destroyed while the dialog was open.
  if (owner && !owner.isDestroyed()) owner.focus();
  return answer;
}

/** zenity attaches only its message boxes: a click on the window would hide a file dialog behind it. */
async function keepInFrontOf(owner: number, box: ChildProcess): Promise<void> {
  const { x11 } = runtime();
  const isFromBox = async (window: number) =>
    (await x11.numbers(window, '_NET_WM_PID'))[0] === box.pid;
  // The pid is undefined if zenity did not start. A normal end sets exitCode and a kill sets
  // signalCode, so both must still be null for a running process.
  while (box.pid !== undefined && box.exitCode === null && box.signalCode === null) {
    for (const window of await x11.windows()) {
      if (await isFromBox(window))
        return x11.setNumbers(window, 'WM_TRANSIENT_FOR', 'WINDOW', [owner]);
    }
    // zenity's window appears some time after the process starts, so the list is polled until one
    // of its windows is found and tied to the owner.
    await sleep(50);
  }
}

function answerOf(
  box: ChildProcess,
  read: (output: string, code: number | null) => DialogAnswer,
): Promise<DialogAnswer> {
  return new Promise((resolve) => {
    let output = '';
    box.stdout?.on('data', (data) => {
      output += String(data);
    });
    // 'close' comes after the output has been read to its end, which 'exit' does not promise.
    // trimEnd removes the line break that zenity prints last, so that labels and paths compare
    // exactly.
    box.once('close', (code) => resolve(read(output.trimEnd(), code)));
    box.once('error', (error) => {
      console.error('A dialog could not be shown:', error);
      resolve(null);
    });
  });
}

/**
 * Splits at the separator that fileValues sets: 'a\nb' becomes ['a', 'b']. Empty output means that
 * nothing was chosen.
 */
const filePaths = (output: string) => (output ? output.split('\n') : null);

function fileValues(defaultPath = '', filters: readonly FileFilter[] = []): string[] {
  // A relative path counts from the home folder: with /home/me, 'notes.txt' becomes
  // /home/me/notes.txt.
  const path = isAbsolute(defaultPath) ? defaultPath : join(homedir(), defaultPath);
  return [
    '--file-selection',
    '--separator=\n',
    `--filename=${path}`,
    ...filters.map(({ name, extensions }) => {
      // The name Images with png and jpg becomes 'Images | *.png *.jpg'. A lone '*' stays as it
      // is, since '*.*' would leave out names without a dot.
      const patterns = extensions.map((end) => (end === '*' ? '*' : `*.${end}`));
      return `--file-filter=${name} | ${patterns.join(' ')}`;
    }),
  ];
}

const icons = {
  none: 'dialog-information',
  info: 'dialog-information',
  question: 'dialog-question',
  warning: 'dialog-warning',
  error: 'dialog-error',
};

/** zenity parses its text as markup. */
const escaped = (text: string) =>
  text.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('>', '&gt;');

export const dialog = {
  async showOpenDialog(...args: DialogArgs<OpenDialogOptions>): Promise<OpenDialogReturnValue> {
    const [owner, { title = 'Open', defaultPath = '', filters, properties = [] }] = split(args);
    const values = [
      `--title=${title}`,
      ...fileValues(defaultPath, filters),
      ...(properties.includes('openDirectory') ? ['--directory'] : []),
      ...(properties.includes('multiSelections') ? ['--multiple'] : []),
    ];
    const answer = await show({ kind: 'open', title, path: defaultPath }, owner, values, filePaths);
    // A test may answer with a number or null; both count as cancelled here.
    const chosen = Array.isArray(answer) ? (answer as string[]) : [];
    return { canceled: !chosen.length, filePaths: chosen };
  },

  async showSaveDialog(...args: DialogArgs<SaveDialogOptions>): Promise<SaveDialogReturnValue> {
    const [owner, { title = 'Save', defaultPath = '', filters }] = split(args);
    const values = [
      `--title=${title}`,
      ...fileValues(defaultPath, filters),
      '--save',
      '--confirm-overwrite',
    ];
    const answer = await show({ kind: 'save', title, path: defaultPath }, owner, values, filePaths);
    const [filePath = ''] = Array.isArray(answer) ? (answer as string[]) : [];
    return { canceled: !filePath, filePath };
  },

  async showMessageBox(...args: DialogArgs<MessageBoxOptions>): Promise<MessageBoxReturnValue> {
    const [owner, options] = split(args);
    const { title = '', message, detail = '', checkboxChecked = false } = options;
    // An empty list is treated like a missing one, so there is always a button to close the box
    // with.
    const buttons = options.buttons?.length ? options.buttons : ['OK'];
    const text = detail ? `${message}\n\n${detail}` : message;
    // The default button exits zenity without output; the others print their labels.
    const focused = options.defaultId ?? 0;
    const values = [
      '--info',
      `--icon-name=${icons[options.type ?? 'none']}`,
      `--title=${title}`,
      `--text=${escaped(text)}`,
      `--ok-label=${buttons[focused]}`,
      ...buttons.filter((_, at) => at !== focused).map((button) => `--extra-button=${button}`),
    ];
    // With Save, Discard and Cancel and default 0, Discard prints its label and gives 1. Save
    // prints nothing and exits with 0, which gives 0. Closing the box prints nothing and exits
    // with another code, which gives null. The label is the sole link to the index, so labels must
    // differ.
    const read = (output: string, code: number | null) => {
      if (output) return buttons.indexOf(output);
      return code === 0 ? focused : null;
    };
    const details = { kind: 'message', title, message: text, buttons } as const;
    const answer = await show(details, owner, values, read, options.signal);
    // A box that was closed, aborted or could not be shown gives cancelId, or 0 without one.
    const response = typeof answer === 'number' ? answer : (options.cancelId ?? 0);
    return { response, checkboxChecked };
  },

  /** Blocks until the user dismisses it. Under test it does not block and is listed as an open dialog. */
  showErrorBox(title: string, content: string) {
    console.error(`${title}: ${content}`);
    const values = ['--error', `--title=${title}`, `--text=${escaped(`${title}\n\n${content}`)}`];
    // The result is not awaited, so the caller goes on at once; there is no choice to read, hence
    // the constant null.
    if (process.env.STANDIN_CONTROL)
      void show({ kind: 'error', title, message: content }, undefined, values, () => null);
    else spawnSync('zenity', values, { stdio: 'ignore' });
  },
};
