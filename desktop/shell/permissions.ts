/*
 * Answers Electron's permission requests and checks for the default session. Both handlers pass
 * the permission and the asking address to `isPermissionAllowed`, so they cannot disagree: a name
 * in `guarded` needs one of the app's own pages, and other names pass for any address.
 */
import { session } from 'electron';
import { isOwnPage } from './page-scheme';

/** Permissions restricted to the app's own pages. The rest keep Electron's default: allowed. */
const guarded = new Set([
  'media',
  'display-capture',
  'clipboard-read',
  'clipboard-sanitized-write',
  'deprecated-sync-clipboard-read',
]);

export function isPermissionAllowed(permission: string, url: string): boolean {
  return !guarded.has(permission) || isOwnPage(url);
}

export function guardPermissions(): void {
  const { defaultSession } = session;
  defaultSession.setPermissionRequestHandler((_contents, permission, callback, { requestingUrl }) =>
    callback(isPermissionAllowed(permission, requestingUrl)),
  );
  // A check can come without a requesting URL; the origin then identifies the page.
  defaultSession.setPermissionCheckHandler((_contents, permission, origin, { requestingUrl }) =>
    isPermissionAllowed(permission, requestingUrl ?? origin),
  );
}
