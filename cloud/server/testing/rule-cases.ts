/** Runs tables of cases against `firestore.rules`. */
import { isPlainObject } from '#model/json';
import rulesText from '../../firestore.rules';
import type { Document } from '../documents/document';
import type { Fields, Value } from '../documents/values';
import { AccessRules } from '../rules/access-rules';
import { parseRules } from '../rules/parse';
import { ServiceError } from '../service-error';

export type Data = Readonly<Record<string, unknown>>;
/** The documents that exist, by path. */
type Stored = Readonly<Record<string, Data>>;
export type Case = [operation: string, path: string, data: Data, allowed: string];

/**
 * Converts a plain value to its Firestore form, calling itself for list items and, through
 * toFields, for nested maps. Numbers become integers written as strings: 5 gives { integerValue:
 * '5' }. Whatever matches no case becomes a string.
 */
function toValue(value: unknown): Value {
  if (value === null) return { nullValue: null };
  if (typeof value === 'boolean') return { booleanValue: value };
  if (typeof value === 'number') return { integerValue: String(value) };
  if (Array.isArray(value)) return { arrayValue: { values: value.map(toValue) } };
  if (value instanceof Date) return { timestampValue: value.toISOString() };
  if (value instanceof Uint8Array) return { bytesValue: Buffer.from(value).toString('base64') };
  if (isPlainObject(value)) return { mapValue: { fields: toFields(value) } };
  return { stringValue: String(value) };
}

function toFields(data: object): Fields {
  return Object.fromEntries(Object.entries(data).map(([name, value]) => [name, toValue(value)]));
}

export const toDocument = (path: string, data: Data): Document => ({
  path,
  fields: toFields(data),
  created: 1,
  updated: 1,
});

const rules = new AccessRules(parseRules(rulesText, 'firestore.rules'), 'veldo');

/**
 * Whether the rules allow an operation. An empty `who` is signed out; `data` is the write or the query's
 * filters.
 */
function isAllowed(
  who: string,
  stored: Stored,
  operation: string,
  path: string,
  data: Data,
): boolean {
  // A path without a stored document gives undefined, which the rules see as a document that
  // doesn't exist.
  const read = (name: string) => stored[name] && toDocument(name, stored[name]);
  const caller = who ? { uid: who, email: `${who}@example.org` } : undefined;
  const before = read(path);
  // All three writes differ only in the state afterwards, and undefined stands for a deletion.
  const write = (after: Data | undefined) =>
    rules.guard(caller)({ path, before, after: after && toDocument(path, after) }, read, read);
  // Each field of the data becomes an equality filter, so { role: 'admin' } lists the documents
  // whose role equals "admin".
  const filters = Object.entries(toFields(data)).map(([fieldPath, value]) => ({
    fieldFilter: { op: 'EQUAL', field: { fieldPath }, value },
  }));
  const operations: Readonly<Record<string, () => void>> = {
    get: () => rules.get(caller, path, read),
    list: () =>
      rules.list(caller, path, { where: { compositeFilter: { op: 'AND', filters } } }, read),
    create: () => write(data),
    // An update is merged at the top level: { role: 'admin' } over { id: 'a', role: 'user' } keeps
    // the id, but a nested map is replaced as a whole.
    update: () => write({ ...stored[path], ...data }),
    delete: () => write(undefined),
  };
  try {
    operations[operation]?.();
    return true;
  } catch (error) {
    // Only a refusal counts as "not allowed". Other errors go on to the test, so that a broken
    // case can't pass for a denied one.
    if (error instanceof ServiceError && error.status === 'PERMISSION_DENIED') return false;
    throw error;
  }
}

/** Returns the uids that may do an operation, separated by spaces. "nobody" is signed out. */
export function whoIsAllowed(
  everybody: readonly string[],
  stored: Stored,
  operation: string,
  path: string,
  data: Data,
): string {
  // The names keep the order of the list: if "ann" and "nobody" may read but "bob" may not,
  // ["ann", "bob", "nobody"] gives "ann nobody".
  return everybody
    .filter((who) => isAllowed(who === 'nobody' ? '' : who, stored, operation, path, data))
    .join(' ');
}
