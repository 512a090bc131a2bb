import type { Document } from '../documents/document';

/** What the rules for files know about a user. A real project must set the same claims. */
export interface CustomClaims {
  readonly tenant: string;
  readonly canManageKB: boolean;
  readonly canPublishToKB: boolean;
}

/** A disabled account, and one without a user document, belongs to no tenant. */
export function customClaims(uid: string, user: Document | undefined): CustomClaims | undefined {
  const flag = (name: string) => {
    const value = user?.fields[name];
    return value && 'booleanValue' in value ? value.booleanValue : undefined;
  };
  const text = (name: string) => {
    const value = user?.fields[name];
    return value && 'stringValue' in value ? value.stringValue : undefined;
  };
  if (!user || flag('isDisabled')) return undefined;
  return {
    tenant: (text('role') === 'user' && text('createdBy')) || uid,
    canManageKB: flag('canManageKB') ?? false,
    canPublishToKB: flag('canPublishToKB') ?? true,
  };
}
