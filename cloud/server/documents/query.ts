import { ServiceError } from '../service-error';
import type { Document } from './document';
import { fieldAt, parseFieldPath } from './field-path';
import { inequalityFields, matchesFilter, type Filter } from './filter';
import type { DocumentNames } from './names';
import { compareStrings, compareValues, type Value } from './values';

export interface Query {
  readonly from?: readonly { readonly collectionId: string; readonly allDescendants?: boolean }[];
  readonly where?: Filter;
  readonly orderBy?: readonly {
    readonly field: { readonly fieldPath: string };
    readonly direction?: 'ASCENDING' | 'DESCENDING';
  }[];
  readonly startAt?: Cursor;
  readonly endAt?: Cursor;
  readonly offset?: number;
  /** Wrapped in an object on streams, a plain number in REST requests. */
  readonly limit?: number | { readonly value: number };
}

interface Cursor {
  readonly values?: readonly Value[];
  /** Whether the cursor is positioned before the documents that equal it. */
  readonly before?: boolean;
}

interface SortKey {
  readonly fieldPath: string;
  readonly sign: 1 | -1;
}

/** The special field path for the document's name. */
const documentName = '__name__';

/** The path of the collection that a query searches. */
export function collectionOf(query: Query, parent: string): string {
  const [source, ...others] = query.from ?? [];
  if (!source || others.length > 0 || source.allDescendants)
    throw new ServiceError(
      'UNIMPLEMENTED',
      'The embedded cloud searches one collection at a time.',
    );
  return parent ? `${parent}/${source.collectionId}` : source.collectionId;
}

export function limitOf({ limit }: Query): number | undefined {
  return typeof limit === 'object' ? limit.value : limit;
}

/** Returns the documents that match a query, sorted. */
export function search(
  query: Query,
  documents: Iterable<Document>,
  names: DocumentNames,
): readonly Document[] {
  const sortKeys = sortKeysOf(query);
  const matches: { document: Document; position: readonly Value[] }[] = [];
  for (const document of documents) {
    const read = (fieldPath: string): Value | undefined =>
      fieldPath === documentName
        ? { referenceValue: names.nameOf(document.path) }
        : fieldAt(document.fields, parseFieldPath(fieldPath));
    if (query.where && !matchesFilter(query.where, read)) continue;
    // Documents that lack an `orderBy` field are excluded.
    const position = sortKeys
      .map((key) => read(key.fieldPath))
      .filter((value) => value !== undefined);
    if (position.length === sortKeys.length) matches.push({ document, position });
  }
  const compare = (a: readonly Value[], b: readonly Value[]) => comparePositions(a, b, sortKeys);
  const { startAt, endAt, offset = 0 } = query;
  const limit = limitOf(query);
  return matches
    .toSorted((a, b) => compare(a.position, b.position))
    .filter(({ position }) => !startAt || isAfter(startAt, compare(position, startAt.values ?? [])))
    .filter(({ position }) => !endAt || !isAfter(endAt, compare(position, endAt.values ?? [])))
    .slice(offset, limit === undefined ? undefined : offset + limit)
    .map(({ document }) => document);
}

/** Whether a document comes after a cursor, given how it compares with the cursor's values. */
function isAfter(cursor: Cursor, order: number): boolean {
  return cursor.before ? order >= 0 : order > 0;
}

/** Returns the requested order plus the service's implicit sort keys: inequality fields, then the name. */
function sortKeysOf(query: Query): readonly SortKey[] {
  const keys: SortKey[] = (query.orderBy ?? []).map(({ field, direction }) => ({
    fieldPath: field.fieldPath,
    sign: direction === 'DESCENDING' ? -1 : 1,
  }));
  const sign = keys.at(-1)?.sign ?? 1;
  const completing = [...inequalityFields(query.where)].toSorted(compareStrings);
  for (const fieldPath of [...completing, documentName])
    if (!keys.some((key) => key.fieldPath === fieldPath)) keys.push({ fieldPath, sign });
  return keys;
}

/** Compares up to the length of the shorter position: a cursor may give only the first sort keys. */
function comparePositions(
  a: readonly Value[],
  b: readonly Value[],
  sortKeys: readonly SortKey[],
): number {
  for (const [i, { sign }] of sortKeys.entries()) {
    const [x, y] = [a[i], b[i]];
    if (!x || !y) return 0;
    const order = compareValues(x, y);
    if (order !== 0) return order * sign;
  }
  return 0;
}
