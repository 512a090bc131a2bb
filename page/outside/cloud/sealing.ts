import { fieldsOf, withFields, type Field } from '#model/account/fields';
import { secretMembers } from '#model/account/integrations';
import { pageConfiguration } from '../configuration';

const prefix = 'sealed:1:';
const nonceLength = 12;

/**
 * Encrypts a secret (AES-256-GCM) with the key shared by all clients of the cloud project. Empty or
 * already encrypted text is returned unchanged.
 */
export async function sealSecret(text: string): Promise<string> {
  if (text === '' || isSealed(text)) return text;
  const nonce = crypto.getRandomValues(new Uint8Array(nonceLength));
  const sealed = await crypto.subtle.encrypt(
    { name: 'AES-GCM', iv: nonce },
    await sealingKey(),
    new TextEncoder().encode(text),
  );
  return prefix + toBase64(new Uint8Array([...nonce, ...new Uint8Array(sealed)]));
}

/** Decrypts a secret. Legacy plain-text values are returned unchanged. */
export async function openSecret(text: string): Promise<string> {
  if (!isSealed(text)) return text;
  const bytes = fromBase64(text.slice(prefix.length));
  const opened = await crypto.subtle
    .decrypt(
      { name: 'AES-GCM', iv: bytes.subarray(0, nonceLength) },
      await sealingKey(),
      bytes.subarray(nonceLength),
    )
    .catch((cause) => {
      throw new Error('A stored password was sealed with another key. Please enter it again.', {
        cause,
      });
    });
  return new TextDecoder().decode(opened);
}

/** Returns the change with its secrets encrypted. */
export async function sealSecrets<Change extends object>(change: Change): Promise<Change> {
  const clear = fieldsOf(change).filter(([path, value]) => isClearSecret(path, value));
  return withFields(change, await sealFields(clear));
}

/** Whether a user document or change contains a plain-text secret. */
export function holdsClearSecret(change: object): boolean {
  return fieldsOf(change).some(([path, value]) => isClearSecret(path, value));
}

export function sealFields(fields: readonly Field[]): Promise<Field[]> {
  return Promise.all(
    fields.map(async ([path, value]): Promise<Field> => [
      path,
      isClearSecret(path, value) ? await sealSecret(value) : value,
    ]),
  );
}

export function isClearSecret(path: readonly string[], value: unknown): value is string {
  return (
    secretMembers.has(path.join('.')) &&
    typeof value === 'string' &&
    value !== '' &&
    !isSealed(value)
  );
}

function isSealed(text: string): boolean {
  return text.startsWith(prefix);
}

let key: Promise<CryptoKey> | undefined;

function sealingKey(): Promise<CryptoKey> {
  key ??= importKey();
  return key;
}

async function importKey(): Promise<CryptoKey> {
  const { sealingKey: text } = pageConfiguration();
  if (!text) throw new Error('The cloud project has no key to seal passwords with.');
  return crypto.subtle.importKey('raw', fromBase64(text), 'AES-GCM', false, ['encrypt', 'decrypt']);
}

function toBase64(bytes: Uint8Array): string {
  return btoa(String.fromCharCode(...bytes));
}

function fromBase64(text: string): Uint8Array<ArrayBuffer> {
  return Uint8Array.from(atob(text), (character) => character.charCodeAt(0));
}
