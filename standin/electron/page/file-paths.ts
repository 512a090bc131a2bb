import { ask, nextCall } from './messages';
import type { KnownFile } from './protocol';

/**
 * Paths of files that the user chose or dropped. Electron knows them synchronously; here they come from the
 * desktop process, so the event that carries a file is deferred until they arrive.
 */
const paths = new Map<string, string>();
const keyOf = ({ name, size }: { name: string; size: number }) => `${size} ${name}`;

/** Read by the desktop process, which asks Chromium for the path of each. */
export const heldFiles = new Map<number, readonly File[]>();

export function knowFiles(files: readonly KnownFile[]) {
  for (const file of files) paths.set(keyOf(file), file.path);
}

export function getPathForFile(file: File): string {
  if (!(file instanceof File)) throw new TypeError('getPathForFile expected to receive a File');
  return paths.get(keyOf(file)) ?? '';
}

const released = new WeakSet<Event>();

async function hold(event: Event, files: readonly File[], copy: Event) {
  const { target } = event;
  event.stopImmediatePropagation();
  event.preventDefault();
  const held = nextCall();
  heldFiles.set(held, files);
  try {
    knowFiles(await ask('filePaths', held, files.length));
  } finally {
    heldFiles.delete(held);
    released.add(copy);
    target?.dispatchEvent(copy);
  }
}

export function watchFiles() {
  for (const type of ['input', 'change'])
    addEventListener(
      type,
      (event) => {
        const { target } = event;
        const files = target instanceof HTMLInputElement && target.files;
        if (!files || !files.length || released.has(event)) return;
        // Paths from the stand-in's own dialog are already known.
        if ([...files].every((file) => paths.has(keyOf(file)))) return;
        void hold(event, [...files], new Event(type, { bubbles: true }));
      },
      true,
    );

  addEventListener(
    'drop',
    (event) => {
      const files = [...(event.dataTransfer?.files ?? [])];
      if (!files.length || released.has(event)) return;
      const dataTransfer = new DataTransfer();
      for (const file of files) dataTransfer.items.add(file);
      const { clientX, clientY } = event;
      const copy = { bubbles: true, cancelable: true, dataTransfer, clientX, clientY };
      void hold(event, files, new DragEvent('drop', copy));
    },
    true,
  );
}
