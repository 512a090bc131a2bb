import { splitPath } from '../documents/names';
import type { DocumentStore } from '../documents/store';
import type { Fields, Value } from '../documents/values';
import type { Write } from '../documents/write';

/** Replaces the given top-level fields of a document, creating it if needed, or deletes the document. */
export type RecordChange =
  | { readonly path: string; readonly fields: object }
  | { readonly path: string; readonly isDeleted: true };

/** Documents as plain objects, for code that runs in the cloud. It bypasses the access rules. */
export class Records {
  constructor(private readonly store: DocumentStore) {}

  /** The caller supplies the document's type. Values that JSON cannot hold are read as null. */
  read<Data>(path: string): Partial<Data> | undefined {
    const document = this.store.read(path);
    return document && (fromFields(document.fields) as Partial<Data>);
  }

  /** Returns the id of the first document of a collection in which the flag is set. */
  findFlagged(collection: string, flag: string): string | undefined {
    for (const { path, fields } of this.store.collection(collection).values()) {
      const value = fields[flag];
      if (value && fromValue(value) === true) return splitPath(path).id;
    }
    return undefined;
  }

  /** Applies the changes atomically. */
  commit(changes: readonly RecordChange[]): void {
    const writes = changes.map((change): Write => {
      const name = this.store.names.nameOf(change.path);
      if ('isDeleted' in change) return { delete: name };
      const fields = toFields(change.fields);
      return { update: { name, fields }, updateMask: { fieldPaths: Object.keys(fields) } };
    });
    this.store.commit(writes, () => undefined);
  }
}

function fromFields(fields: Fields): object {
  return Object.fromEntries(
    Object.entries(fields).map(([name, value]) => [name, fromValue(value)]),
  );
}

function fromValue(value: Value): unknown {
  if ('stringValue' in value) return value.stringValue;
  if ('booleanValue' in value) return value.booleanValue;
  if ('integerValue' in value) return Number(value.integerValue);
  if ('doubleValue' in value) return Number(value.doubleValue);
  if ('arrayValue' in value) return (value.arrayValue.values ?? []).map(fromValue);
  if ('mapValue' in value) return fromFields(value.mapValue.fields ?? {});
  return null;
}

function toFields(data: object): Fields {
  return Object.fromEntries(Object.entries(data).map(([name, value]) => [name, toValue(value)]));
}

function toValue(value: unknown): Value {
  if (typeof value === 'string') return { stringValue: value };
  if (typeof value === 'boolean') return { booleanValue: value };
  if (typeof value === 'number')
    return Number.isInteger(value) ? { integerValue: String(value) } : { doubleValue: value };
  if (Array.isArray(value)) return { arrayValue: { values: value.map(toValue) } };
  if (typeof value === 'object' && value) return { mapValue: { fields: toFields(value) } };
  return { nullValue: null };
}
