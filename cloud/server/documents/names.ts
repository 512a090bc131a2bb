import { ServiceError } from '../service-error';

/** Converts between paths ("users/u1") and resource names ("projects/P/databases/D/documents/users/u1"). */
export interface DocumentNames {
  /** Returns a document's path, or "" for the root. */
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
        throw new ServiceError('INVALID_ARGUMENT', `Not a document of ${database}: ${name}`);
      return path;
    },
    nameOf: (path) => `${root}/${path}`,
  };
}

/** Splits "users/u1" into "users" and "u1". */
export function splitPath(path: string): { collection: string; id: string } {
  const end = path.lastIndexOf('/');
  return { collection: path.slice(0, end), id: path.slice(end + 1) };
}
