import type { UserDocument } from '../account/user';
import type { KbMeta } from './records';

/** 1 GiB. Applies wherever a limit is absent or 0. */
export const DEFAULT_STORAGE_LIMIT = 1024 ** 3;

/** In bytes. */
export interface StorageUsage {
  readonly used: number;
  readonly limit: number;
}

/** The copy of the quota in the user document of the tenant's owner. */
export type OwnerQuota = Pick<UserDocument, 'kbStorageUsed' | 'kbStorageLimit'>;

export class StorageLimitError extends Error {
  constructor() {
    super('Storage limit exceeded.');
  }
}

/** The tenant's record wins over the owner's document. */
export function storageUsage(
  meta: KbMeta | undefined,
  owner: OwnerQuota | undefined,
): StorageUsage {
  const used = meta ? meta.storageUsed : owner?.kbStorageUsed;
  const limit = meta ? meta.storageLimit : owner?.kbStorageLimit;
  return { used: used ?? 0, limit: limit || DEFAULT_STORAGE_LIMIT };
}

/** The bytes in use once a publication of `oldSize` is replaced by one of `newSize`. */
export function usedAfter(used: number, oldSize: number, newSize: number): number {
  return Math.max(0, used - oldSize + newSize);
}
