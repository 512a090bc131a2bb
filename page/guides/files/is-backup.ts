import { readJson } from './json-reader';

/** Whether a file contains a library rather than one guide. False for unrecognized files. */
export async function isBackup(file: File): Promise<boolean> {
  if (await hasBackupLines(file)) return true;
  return readJson(file).then(
    ({ value }) => isOldBackup(value),
    () => false,
  );
}

/** Whether the file is a backup in JSON lines format. */
export async function hasBackupLines(file: File): Promise<boolean> {
  if (file.name.endsWith('.veldb')) return true;
  return (await file.slice(0, 512).text()).trimStart().startsWith('{"guideCount":');
}

/** Detects the older backup format: one list of guides and one of folders. */
export function isOldBackup(content: unknown): boolean {
  const lengthOf = (name: string) => {
    const list: unknown = Reflect.get(Object(content), name);
    return Array.isArray(list) ? list.length : 0;
  };
  return lengthOf('guides') > 1 || (lengthOf('guides') === 1 && lengthOf('folders') > 0);
}
