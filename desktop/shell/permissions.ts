import { session } from 'electron';
import { isOwnPage } from './page-scheme';

/** What only the program's own pages may use. The rest keeps the shell's default, which allows it. */
const guarded = new Set([
  'media',
  'display-capture',
  'clipboard-read',
  'clipboard-sanitized-write',
  'deprecated-sync-clipboard-read',
]);

export function mayUse(permission: string, address: string): boolean {
  return !guarded.has(permission) || isOwnPage(address);
}

export function guardPermissions(): void {
  const { defaultSession } = session;
  defaultSession.setPermissionRequestHandler((_contents, permission, answer, { requestingUrl }) =>
    answer(mayUse(permission, requestingUrl)),
  );
  defaultSession.setPermissionCheckHandler((_contents, permission, origin, { requestingUrl }) =>
    mayUse(permission, requestingUrl ?? origin),
  );
}
