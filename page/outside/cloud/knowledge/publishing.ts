/** Adding and removing entries. Each is one transaction with its change of the quota. */
import { runTransaction, type Transaction } from 'firebase/firestore';
import { removeUndefined } from '#model/account/fields';
import { readAccount } from '#model/admin/accounts';
import type { Guide } from '#model/guide/guide';
import {
  type OwnerQuota,
  StorageLimitError,
  storageUsage,
  usedAfter,
} from '#model/knowledge/quota';
import { type PublishChoices, withLaterChanges } from '#model/knowledge/publish-choices';
import { readEntry, readMeta } from '#model/knowledge/read-records';
import type { KbGuideEntry, KbMeta } from '#model/knowledge/records';
import { currentTranslation } from '#page/ui/text/translation';
import { generateEmbedding } from '../../ai';
import { userReference } from '../accounts/user-documents';
import { getFirestoreDb } from '../client';
import { entryReference, metaReference, readRecord } from './references';

export interface Publication extends PublishChoices {
  readonly guide: Pick<Guide, 'id' | 'title' | 'description' | 'steps' | 'createdAt' | 'language'>;
  readonly htmlContent: string;
  readonly sizeInBytes: number;
  /** The publisher's uid. */
  readonly uploadedBy: string;
  readonly uploaderName: string;
  /** The entry that the choices were made from. What has changed in it since stays. */
  readonly before?: KbGuideEntry;
}

const INITIAL_COUNTERS = { views: 0, helpfulVotes: 0, totalVotes: 0 };
/** A bulk removal has six transactions compete for the quota record; the default is five attempts. */
const TRANSACTION_OPTIONS = { maxAttempts: 10 };

/**
 * Creates or updates the entry. Rejects, writing nothing, if it does not fit (with a `StorageLimitError`) or has been
 * removed since the choices were made.
 * @param waitForPublisher awaited before each request, which is made in the name of whoever is signed in
 * @returns the choices as they now stand in the entry
 */
export async function publishGuideToKBSecure(
  tenantId: string,
  publication: Publication,
  waitForPublisher?: () => Promise<void>,
): Promise<PublishChoices> {
  const { guide, sizeInBytes, uploadedBy, before } = publication;
  await waitForPublisher?.();
  const embedding = await generateEmbedding(embeddingText(guide));
  const isOwner = uploadedBy === tenantId;

  await waitForPublisher?.();
  return inTransaction(async (transaction) => {
    const { entry, meta, owner } = await readQuota(transaction, tenantId, guide.id, isOwner);
    if (before && !entry) throw new Error(currentTranslation().t('kb.removedFromKBLive'));
    const choices = withLaterChanges(publication, before, entry);
    const { used, limit } = storageUsage(meta, owner);
    const storageUsed = usedAfter(used, entry?.sizeInBytes ?? 0, sizeInBytes);
    if (storageUsed > limit) throw new StorageLimitError();

    writeMeta(transaction, tenantId, { storageUsed, storageLimit: limit });
    if (isOwner) transaction.update(userReference(tenantId), { kbStorageUsed: storageUsed });
    const fields = {
      ...entryOf({ ...publication, ...choices }),
      embedding,
      ...(!entry && INITIAL_COUNTERS),
    };
    transaction.set(entryReference(tenantId, guide.id), removeUndefined(fields), { merge: true });
    return choices;
  });
}

/** Deletes the entry and frees its share of the quota. Its pictures stay. A missing entry is no failure. */
export async function removeGuideFromKB(
  tenantId: string,
  guideId: string,
  currentUserId = tenantId,
): Promise<void> {
  const isOwner = currentUserId === tenantId;
  // Offline this fails at once, while the transaction would try for a minute.
  const { doc, getDoc, getUncachedDb } = await import('../uncached');
  await getDoc(doc(getUncachedDb(), metaReference(tenantId).path));
  return inTransaction(async (transaction) => {
    const { entry, meta, owner } = await readQuota(transaction, tenantId, guideId, isOwner);
    if (!entry) return;
    const freed = (used = 0) => usedAfter(used, entry.sizeInBytes ?? 0, 0);

    if (meta) writeMeta(transaction, tenantId, { storageUsed: freed(meta.storageUsed) });
    else if (owner) {
      const { used, limit } = storageUsage(undefined, owner);
      writeMeta(transaction, tenantId, { storageUsed: freed(used), storageLimit: limit });
    }
    if (owner)
      transaction.update(userReference(tenantId), { kbStorageUsed: freed(owner.kbStorageUsed) });
    transaction.delete(entryReference(tenantId, guideId));
  });
}

function inTransaction<T>(work: (transaction: Transaction) => Promise<T>): Promise<T> {
  return runTransaction(getFirestoreDb(), work, TRANSACTION_OPTIONS);
}

/** Only the owner may read the owner's document. */
async function readQuota(
  transaction: Transaction,
  tenantId: string,
  guideId: string,
  isOwner: boolean,
): Promise<{ entry?: KbGuideEntry; meta?: KbMeta; owner?: OwnerQuota }> {
  const [entry, meta, owner] = await Promise.all([
    transaction.get(entryReference(tenantId, guideId)),
    transaction.get(metaReference(tenantId)),
    isOwner ? transaction.get(userReference(tenantId)) : undefined,
  ]);
  return {
    entry: entry.exists() ? readRecord(entry, readEntry) : undefined,
    meta: meta.exists() ? readMeta(meta.data()) : undefined,
    owner: owner?.exists() ? readRecord(owner, readAccount) : undefined,
  };
}

function writeMeta(transaction: Transaction, tenantId: string, meta: KbMeta): void {
  const updatedAt = new Date().toISOString();
  transaction.set(metaReference(tenantId), { ...meta, updatedAt }, { merge: true });
}

function entryOf({ guide, ...publication }: Publication): KbGuideEntry {
  return {
    id: guide.id,
    title: guide.title,
    htmlContent: publication.htmlContent,
    categoryId: publication.categoryId,
    subcategoryId: publication.subcategoryId,
    createdAt: guide.createdAt,
    modifiedAt: new Date().toISOString(),
    language: guide.language,
    uploadedBy: publication.uploadedBy,
    uploadedByName: publication.uploaderName || 'Unknown',
    isUnlisted: publication.isUnlisted,
    kbExcludeFromAI: publication.excludeFromAI,
    sizeInBytes: publication.sizeInBytes,
  };
}

function embeddingText({ title, description, steps }: Publication['guide']): string {
  const stepTexts = steps.map((step) => `${step.title}\n${htmlToText(step.description)}`);
  return [title, htmlToText(description), stepTexts.join('\n\n')].join('\n\n');
}

/** The parsed document is inert: nothing in it runs or loads. */
function htmlToText(html: string | undefined): string {
  return html ? new DOMParser().parseFromString(html, 'text/html').body.textContent : '';
}
