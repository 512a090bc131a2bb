/** What the screens offer a user. The access rules in `cloud/` enforce the same. */
import type { UserDocument } from '../account/user';

export function canManageKB(user: Pick<UserDocument, 'role' | 'canManageKB'>): boolean {
  return user.role === 'admin' || user.role === 'superadmin' || user.canManageKB === true;
}

export function canPublishToKB(user: Pick<UserDocument, 'canPublishToKB'>): boolean {
  return user.canPublishToKB !== false;
}
