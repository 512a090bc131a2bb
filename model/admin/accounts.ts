/** Accounts as the administration console lists and edits them. */
import { reuseEqualParts } from '../account/fields';
import { type UserDocument, userSample } from '../account/user';
import { DEFAULT_STORAGE_LIMIT } from '../knowledge/quota';
import { likeSample, shownText } from '../stored-record';

/** A user document as it is stored, without defaults. */
export type Account = Partial<UserDocument> & Pick<UserDocument, 'id'>;

/** Every account is listed, whatever its document holds: an administrator must be able to disable it. */
export function readAccount(
  id: string,
  stored: Readonly<Record<string, unknown>>,
  unreadable: string,
): Account {
  return {
    ...likeSample<UserDocument>(stored, userSample),
    id,
    name: shownText(stored.name, unreadable),
    email: shownText(stored.email, unreadable),
  };
}

export type UserRights = Required<
  Pick<
    UserDocument,
    'canManageKB' | 'canPublishToKB' | 'canCreateKBCategories' | 'allowedKBCategories'
  >
>;

export interface UserForm extends UserRights {
  readonly name: string;
}

export interface NewUserForm extends UserForm {
  readonly email: string;
  readonly password: string;
}

/** What the super administrator may change on an account. An absent field is left as it is. */
export type AdminUpdate = Pick<
  Account,
  'aiAssistantQueryLimit' | 'kbStorageLimit' | 'company' | 'name' | 'phoneNumber'
>;

export interface AdminForm {
  readonly queryLimit: string;
  readonly storageLimitMb: string;
  readonly company: string;
  readonly name: string;
  readonly phoneNumber: string;
}

const MEGABYTE = 1024 ** 2;
/** Offered for an account that has no quota stored. */
const SUGGESTED_QUERY_LIMIT = 12_000;
export const MAX_STORAGE_LIMIT_MB = Math.floor(Number.MAX_SAFE_INTEGER / MEGABYTE);

export function userFormOf(user: Partial<UserDocument>): UserForm {
  return {
    name: user.name ?? '',
    canManageKB: user.canManageKB ?? false,
    canPublishToKB: user.canPublishToKB ?? true,
    canCreateKBCategories: user.canCreateKBCategories ?? true,
    allowedKBCategories: user.allowedKBCategories ?? [],
  };
}

export const emptyNewUser: NewUserForm = { ...userFormOf({}), email: '', password: '' };

/**
 * Leaves out what the account already had when it was listed: somebody may have changed that since, and a right that
 * was taken away must not come back.
 */
export function changedFields<Update extends Partial<Account>>(
  account: Account,
  update: Update,
): Partial<Update> {
  const listed = new Map<string, unknown>(Object.entries(account));
  const changed = Object.entries(update).filter(
    ([name, value]) =>
      !listed.has(name) || reuseEqualParts(listed.get(name), value) !== listed.get(name),
  );
  return Object.fromEntries(changed) as Partial<Update>;
}

/** The form has no field for the storage limit: the user's own is written back, in whole megabytes. */
export function userUpdateOf(user: Account, form: UserForm): Partial<UserDocument> {
  return {
    ...form,
    allowedKBCategories: form.canCreateKBCategories ? [] : form.allowedKBCategories,
    kbStorageLimit: Math.floor(storageLimitMb(user)) * MEGABYTE,
  };
}

export function adminFormOf(admin: Account): AdminForm {
  return {
    queryLimit: String(admin.aiAssistantQueryLimit ?? SUGGESTED_QUERY_LIMIT),
    storageLimitMb: String(storageLimitMb(admin)),
    company: admin.company ?? '',
    name: admin.name ?? '',
    phoneNumber: admin.phoneNumber ?? '',
  };
}

/** An empty number field counts as 0. */
export function adminUpdateOf(form: AdminForm): AdminUpdate {
  return {
    aiAssistantQueryLimit: Number(form.queryLimit),
    kbStorageLimit: Number(form.storageLimitMb) * MEGABYTE,
    company: form.company,
    name: form.name,
    phoneNumber: form.phoneNumber,
  };
}

function storageLimitMb({ kbStorageLimit }: Account): number {
  return (kbStorageLimit || DEFAULT_STORAGE_LIMIT) / MEGABYTE;
}
