/*
 * Builds the stored document of a user whom an administrator creates. Look and language come from
 * the administrator's own document, rights from the caller, and the rest is fixed. Members left
 * out, such as the layout, get their defaults when `readUserDocument` reads the document.
 */
import { DEFAULT_PRIMARY_COLOR, type UserChange } from './user';

export type MemberRights = Pick<
  UserChange,
  'canManageKB' | 'canPublishToKB' | 'canCreateKBCategories' | 'allowedKBCategories'
>;

interface Tenant {
  readonly adminId: string;
  readonly admin: Pick<UserChange, 'lang' | 'theme' | 'primaryColor'> | undefined;
  readonly defaultTemplateId: string | undefined;
}

/** Returns the document, without its id, of a new user in an administrator's tenant. */
export function createMemberDocument(
  { name, email }: { readonly name: string; readonly email: string },
  { adminId, admin, defaultTemplateId }: Tenant,
  rights: MemberRights = {},
): UserChange {
  // `??` replaces only null and undefined, so `canPublishToKB: false` stays false, while an absent
  // right becomes true.
  return {
    email,
    name,
    role: 'user',
    createdBy: adminId,
    isDisabled: false,
    isApproved: true,
    lang: admin?.lang ?? 'es',
    theme: admin?.theme ?? 'system',
    primaryColor: admin?.primaryColor ?? DEFAULT_PRIMARY_COLOR,
    logo: null,
    libraryViewMode: 'list',
    activeTemplateId: defaultTemplateId ?? null,
    hasSeenTutorial: false,
    canManageKB: rights.canManageKB ?? false,
    canPublishToKB: rights.canPublishToKB ?? true,
    canCreateKBCategories: rights.canCreateKBCategories ?? true,
    allowedKBCategories: rights.allowedKBCategories ?? [],
  };
}
