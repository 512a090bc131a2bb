import { Refusal } from '../refusal';

/** "users/u1" for the document that the wire calls "projects/P/databases/D/documents/users/u1", and back. */
export interface DocumentNames {
  /** The path of a document, or "" for the root, where collections begin. */
  pathOf(name: string): string;
  nameOf(path: string): string;
}

export function documentNames(database: string): DocumentNames {
  const root = `${database}/documents`;
  return {
    pathOf(name) {
      if (name === root) return '';
      const path = name.startsWith(`${root}/`) ? name.slice(root.length + 1) : '';
      const ids = path.split('/');
      if (ids.length % 2 !== 0 || ids.some((id) => !id || id === '.' || id === '..'))
        throw new Refusal('INVALID_ARGUMENT', `Not a document of ${database}: ${name}`);
      return path;
    },
    nameOf: (path) => `${root}/${path}`,
  };
}

/** "users/u1" to "users" and "u1". */
export function splitPath(path: string): { collection: string; id: string } {
  const end = path.lastIndexOf('/');
  return { collection: path.slice(0, end), id: path.slice(end + 1) };
}
