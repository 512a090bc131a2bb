import { randomUUID } from 'node:crypto';
import { dirname, join } from 'node:path';

/**
 * Names a new file beside the one that it will replace. Rename it when it is whole, so that neither a full disk nor a
 * crash costs the older one.
 */
export function partPathOf(path: string): string {
  // Short, since the file's own name may be as long as the system allows.
  return join(dirname(path), `veldo-${randomUUID().slice(0, 8)}.part`);
}
