/*
 * Encrypts strings with AES-256-GCM under one key per user-data folder, created at first use. An
 * encrypted value is 12 bytes of IV, 16 bytes of tag and then the text, and decryptString cuts it
 * at those places. Losing the key file makes earlier values unreadable.
 */
import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto';
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { app } from '../app';

const cipher = 'aes-256-gcm';

/** The key is stored next to the data it protects, which is enough for a machine without a keyring. */
function key(): Buffer {
  const file = join(app.getPath('userData'), 'string-encryption.key');
  if (!existsSync(file)) writeFileSync(file, randomBytes(32), { mode: 0o600 });
  return readFileSync(file);
}

export const safeStorage = {
  isEncryptionAvailable: () => true,
  isAsyncEncryptionAvailable: async () => true,
  getSelectedStorageBackend: () => 'gnome_libsecret' as const,

  encryptString(text: string): Buffer {
    // GCM needs a new IV for every encryption under the same key.
    const iv = randomBytes(12);
    const encryption = createCipheriv(cipher, key(), iv);
    const body = Buffer.concat([encryption.update(text, 'utf8'), encryption.final()]);
    // The tag exists only after final(), so body has to be built first.
    return Buffer.concat([iv, encryption.getAuthTag(), body]);
  },

  decryptString(encrypted: Buffer): string {
    const decryption = createDecipheriv(cipher, key(), encrypted.subarray(0, 12));
    decryption.setAuthTag(encrypted.subarray(12, 28));
    // final() throws if the key, the tag or the data does not match.
    return decryption.update(encrypted.subarray(28), undefined, 'utf8') + decryption.final('utf8');
  },

  encryptStringAsync: async (text: string) => safeStorage.encryptString(text),
  decryptStringAsync: async (encrypted: Buffer) => ({
    result: safeStorage.decryptString(encrypted),
    shouldReEncrypt: false,
  }),
};
