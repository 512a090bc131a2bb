/** The public files of a knowledge base. Nothing ever deletes them. */
import { FirebaseError } from 'firebase/app';
import {
  connectStorageEmulator,
  type FirebaseStorage,
  getDownloadURL,
  getStorage,
  ref,
  uploadBytes,
} from 'firebase/storage';
import { pictureOf } from '#page/drawing/data-url';
import { ownCopy } from '#page/drawing/own-copy';
import { transformPicture } from '#page/drawing/pictures';
import { currentTranslation } from '#page/ui/text/translation';
import { pageConfiguration } from '../../configuration';
import { getFirebaseAuth } from '../client';

export interface StoredFile {
  /** Needs no sign-in. Replacing the file invalidates it. */
  readonly url: string;
  /** In bytes. */
  readonly size: number;
}

const JPEG_QUALITY = 0.9;
const RANDOM_NAME_LENGTH = 7;
/** The SDK would keep retrying an unreachable service for ten minutes. */
const UPLOAD_RETRY_MS = 120_000;

let storage: FirebaseStorage | undefined;

function getFirebaseStorage(): FirebaseStorage {
  if (storage) return storage;
  const { embedded } = pageConfiguration();
  // An instance that is not connected to the embedded cloud would send the files to Google.
  if (embedded && !embedded.storage) throw new Error(currentTranslation().t('kb.noFileStorage'));
  storage = getStorage(getFirebaseAuth().app);
  storage.maxUploadRetryTime = UPLOAD_RETRY_MS;
  if (embedded?.storage) connectStorageEmulator(storage, '127.0.0.1', embedded.storage);
  return storage;
}

/** Stores a picture as a JPEG of its own size, with white behind what is transparent. */
export async function uploadKBImage(tenantId: string, dataUrl: string): Promise<StoredFile> {
  const encoding = { type: 'image/jpeg', quality: JPEG_QUALITY } as const;
  const { picture } = await transformPicture(pictureOf(dataUrl), encoding);
  return upload(`kb-public/${tenantId}/img_${Date.now()}_${randomName()}.jpg`, picture);
}

/** Stores a file unchanged, replacing one of the same type and extension. Returns its download URL. */
export async function uploadKBAsset(
  tenantId: string,
  file: File,
  assetType: 'favicon',
): Promise<string> {
  const extension = /\.([^.]+)$/.exec(file.name)?.[1] ?? 'ico';
  const path = `kb-public/${tenantId}/assets/${assetType}.${extension}`;
  return (await upload(path, await ownCopy(file))).url;
}

async function upload(path: string, content: Blob): Promise<StoredFile> {
  const file = ref(getFirebaseStorage(), path);
  const { metadata } = await uploadBytes(file, content).catch(async (error: unknown) => {
    if (!(error instanceof FirebaseError) || error.code !== 'storage/unauthorized') throw error;
    // The rules read the user's rights from the token, which may predate the account's document or a new right.
    await getFirebaseAuth().currentUser?.getIdToken(true);
    return uploadBytes(file, content);
  });
  return { url: await getDownloadURL(file), size: metadata.size };
}

function randomName(): string {
  const bytes = crypto.getRandomValues(new Uint8Array(RANDOM_NAME_LENGTH));
  return Array.from(bytes, (byte) => (byte % 36).toString(36)).join('');
}
