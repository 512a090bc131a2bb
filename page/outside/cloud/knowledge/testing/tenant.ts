/** A tenant in the test cloud, for page tests. They must mock `generateEmbedding`. */
import { getDocFromServer, setDoc } from 'firebase/firestore';
import { sampleGuide } from '#model/guide/testing/sample-guide';
import { DEFAULT_STORAGE_LIMIT } from '#model/knowledge/quota';
import { newAddress } from '../../../testing/cloud';
import { registerUser } from '../../accounts/registration';
import { getFirebaseAuth } from '../../client';
import { type Publication, publishGuideToKBSecure } from '../publishing';
import { metaReference } from '../references';

export const password = 'secret1';

export function signedInUid(): string {
  return getFirebaseAuth().currentUser?.uid ?? '';
}

/** Registers an administrator, who stays signed in. Returns the tenant's id. */
export async function newTenant(): Promise<string> {
  await registerUser({ name: 'Ann', email: newAddress(), password, phoneNumber: '', company: '' });
  return signedInUid();
}

/** Uses up the quota except for `freeBytes`: only a super administrator could lower the limit. */
export function leaveFree(tenantId: string, freeBytes: number): Promise<void> {
  const quota = {
    storageLimit: DEFAULT_STORAGE_LIMIT,
    storageUsed: DEFAULT_STORAGE_LIMIT - freeBytes,
  };
  return setDoc(metaReference(tenantId), quota);
}

export async function storageUsed(tenantId: string): Promise<unknown> {
  return (await getDocFromServer(metaReference(tenantId))).get('storageUsed');
}

/** Publishes, as the signed-in user, a guide whose title is its id. */
export function publish(tenantId: string, id: string, fields: Partial<Publication> = {}) {
  return publishGuideToKBSecure(tenantId, {
    guide: sampleGuide({ id, title: id, language: undefined }),
    htmlContent: '<p>Text</p>',
    categoryId: null,
    subcategoryId: null,
    isUnlisted: false,
    excludeFromAI: false,
    sizeInBytes: 100,
    uploadedBy: signedInUid(),
    uploaderName: '',
    ...fields,
  });
}
