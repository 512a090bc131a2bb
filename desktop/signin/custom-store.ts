import { existsSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { app, safeStorage } from 'electron';
import { messageOf } from '#model/errors';
import { membersOf, tryParseJson } from '#model/json';
import { log } from '../shell/log';

interface Preferences {
  readonly 'google-refresh-token': string;
  readonly 'youtube-refresh-token': string;
  readonly 'sharepoint-auth': { readonly refreshToken: string; readonly userEmail: string };
}

type Key = keyof Preferences;

/**
 * The refresh tokens of this system account, encrypted by the operating system. Where that has no key
 * store, they last for this run only. Calls take effect in the order in which they were made.
 */
export class CustomStore {
  readonly path: string;
  /** The content of the file. */
  readonly #data: Record<string, unknown>;
  /** What was set in this run, in the clear. */
  readonly #values: { -readonly [K in Key]?: Preferences[K] } = {};
  #lastCall: Promise<unknown> = Promise.resolve();

  constructor({ fileName }: { readonly fileName: string }) {
    this.path = join(app.getPath('userData'), fileName);
    this.#data = readObject(this.path);
  }

  get<K extends Key>(key: K): Promise<Preferences[K] | undefined> {
    return this.#inTurn(async () => {
      if (this.#values[key] !== undefined || !(key in this.#data)) return this.#values[key];
      // The key store may be back at the next start.
      if (!(await hasKeyStore())) return undefined;
      try {
        return (await mapToken(this.#data[key], decrypt)) as Preferences[K];
      } catch {
        log(`The stored "${key}" cannot be decrypted here, and is removed.`);
        this.#remove(key);
        return undefined;
      }
    });
  }

  set<K extends Key>(key: K, value: Preferences[K]): Promise<void> {
    return this.#inTurn(async () => {
      this.#values[key] = value;
      // Whatever happens next, the token of an earlier sign-in must not come back.
      delete this.#data[key];
      try {
        if (await hasKeyStore()) this.#data[key] = await mapToken(value, encrypt);
        else log(`The system has no key store: "${key}" is kept for this run only.`);
      } catch (error) {
        log(`"${key}" could not be encrypted: ${messageOf(error)}`);
      }
      this.#write('Error writing to store file:');
    });
  }

  delete(key: Key): Promise<void> {
    return this.#inTurn(async () => this.#remove(key));
  }

  #remove(key: Key): void {
    delete this.#values[key];
    delete this.#data[key];
    this.#write('Error writing to store file after delete:');
  }

  /** Goes through a temporary file, so that a crash leaves the old content. */
  #write(failure: string): void {
    const temporary = `${this.path}.tmp`;
    try {
      writeFileSync(temporary, JSON.stringify(this.#data), { mode: 0o600, flush: true });
      renameSync(temporary, this.path);
    } catch (error) {
      console.error(failure, messageOf(error));
    }
  }

  #inTurn<Result>(call: () => Promise<Result>): Promise<Result> {
    const result = this.#lastCall.then(call, call);
    this.#lastCall = result;
    return result;
  }
}

function readObject(path: string): Record<string, unknown> {
  if (!existsSync(path)) return {};
  try {
    const content = tryParseJson(readFileSync(path, 'utf8'));
    if (typeof content !== 'object' || content === null || Array.isArray(content))
      throw new Error('The file holds no JSON object.');
    return { ...content };
  } catch (error) {
    log(`Error reading store file, returning defaults. Error: ${messageOf(error)}`);
    return {};
  }
}

/** Converts the token of a value, which is either the value itself or its `refreshToken`. */
async function mapToken(value: unknown, convert: (token: string) => Promise<string>) {
  if (typeof value === 'string') return convert(value);
  const record = membersOf(value);
  if (typeof record.refreshToken !== 'string') throw new Error('The value holds no token.');
  return { ...record, refreshToken: await convert(record.refreshToken) };
}

/** "basic_text" encrypts with a password that everybody knows. */
async function hasKeyStore(): Promise<boolean> {
  if (!(await safeStorage.isAsyncEncryptionAvailable())) return false;
  return process.platform !== 'linux' || safeStorage.getSelectedStorageBackend() !== 'basic_text';
}

async function encrypt(token: string): Promise<string> {
  return (await safeStorage.encryptStringAsync(token)).toString('base64');
}

async function decrypt(stored: string): Promise<string> {
  return (await safeStorage.decryptStringAsync(Buffer.from(stored, 'base64'))).result;
}
