import { session } from 'electron';
import { isOwnPage } from './page-scheme';

/** Foreign pages get no permission at all: Electron's default allows everything, even starting other programs. */
export function guardPermissions(): void {
  const { defaultSession } = session;
  defaultSession.setPermissionRequestHandler((_contents, _permission, callback, details) =>
    callback(isOwnPage(details.requestingUrl)),
  );
  defaultSession.setPermissionCheckHandler((_contents, _permission, origin, details) =>
    isOwnPage(details.requestingUrl || origin),
  );
}
