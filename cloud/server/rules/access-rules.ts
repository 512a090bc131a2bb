/*
 * Decides whether a caller may read, query or write documents, and throws PERMISSION_DENIED if
 * not. `get`, `list` and the function made by `guard` each describe the access as an
 * `AccessRequest`. `authorize` turns that into the variables and functions that conditions see,
 * and hands it to `isAllowed`. Stored values are converted to rule values on the way in, and paths
 * written in rules are cut to the store's form before a lookup. For a query, a map of the pinned
 * fields stands in for the document.
 */
import type { Caller } from '../accounts/tokens';
import type { Document, ReadDocument } from '../documents/document';
import { pinnedFields } from '../documents/filter';
import { splitPath } from '../documents/names';
import { limitOf, type Query } from '../documents/query';
import type { Guard } from '../documents/store';
import { fieldsOf, itemsOf, type Fields, type Value } from '../documents/values';
import { ServiceError } from '../service-error';
import { authValue } from './auth-value';
import { anyDocument, isAllowed } from './evaluate';
import { Bytes, DocumentPath, Place, RuleError, type RuleMap, type RuleValue } from './rule-values';
import type { MatchBlock, Operation } from './syntax';

interface AccessRequest {
  readonly operation: Operation;
  /**
   * Relative to the documents root. For a query the last part is `anyDocument`, because the ID is
   * open.
   */
  readonly path: readonly (string | typeof anyDocument)[];
  /** The document as stored, or null. */
  readonly resource: RuleValue;
  /** Added to `request`: the document after the write, or the query. */
  readonly request?: Readonly<Record<string, RuleValue>>;
  readonly read: ReadDocument;
  /**
   * Left out for `get` and `list`, where `getAfter` and `existsAfter` then fall back to `read`.
   */
  readonly readAfter?: ReadDocument;
}

/** Enforces the access rules on reads and writes. */
export class AccessRules {
  constructor(
    private readonly rules: MatchBlock,
    private readonly database: string,
  ) {}

  get(caller: Caller, path: string, read: ReadDocument): void {
    this.authorize(caller, {
      operation: 'get',
      path: path.split('/'),
      resource: resourceOf(read(path)),
      read,
    });
  }

  /**
   * Rules are not filters: a query must prove that it can only match allowed documents. The conditions
   * therefore see a document with only the fields that the query pins to one value.
   */
  list(caller: Caller, collection: string, query: Query, read: ReadDocument): void {
    // If a query pins only `owner`, a condition on `resource.data.owner` can be decided, but one
    // that reads `resource.data.shared` throws and so cannot grant the query.
    const pinned = pinnedFields(query.where).map(([name, value]): [string, RuleValue] => [
      name,
      toRuleValue(value),
    ]);
    this.authorize(caller, {
      operation: 'list',
      path: [...collection.split('/'), anyDocument],
      resource: new Map([['data', new PinnedFields(pinned)]]),
      request: { query: new Map([['limit', limitOf(query) ?? null]]) },
      read,
    });
  }

  guard(caller: Caller): Guard {
    return ({ path, before, after }, read, readAfter) => {
      // Deleting a missing document is a no-op.
      if (!before && !after) return;
      // Only `after` means create, both mean update, and only `before` means delete. The side that
      // is absent reaches the conditions as null.
      this.authorize(caller, {
        operation: after ? (before ? 'update' : 'create') : 'delete',
        path: path.split('/'),
        resource: resourceOf(before),
        request: { resource: resourceOf(after) },
        read,
        readAfter,
      });
    };
  }

  private authorize(caller: Caller, access: AccessRequest): void {
    // The owner bypasses the rules entirely, so no condition is evaluated.
    if (caller === 'owner') return;
    const { operation, read, readAfter = read } = access;
    const request = new Map<string, RuleValue>([
      ['auth', authValue(caller)],
      ['method', operation],
      ['time', new Date()],
      ...Object.entries(access.request ?? {}),
    ]);
    // This is the outermost scope, searched last. A function or wildcard of the same name in the
    // rules file therefore hides what is defined here.
    const scope = {
      values: new Map<string, RuleValue>([
        ['request', request],
        ['resource', access.resource],
      ]),
      serviceFunctions: new Map([
        ['get', (path: RuleValue) => existing(read(documentPath(path)))],
        ['exists', (path: RuleValue) => read(documentPath(path)) !== undefined],
        ['getAfter', (path: RuleValue) => existing(readAfter(documentPath(path)))],
        ['existsAfter', (path: RuleValue) => readAfter(documentPath(path)) !== undefined],
      ]),
    };
    // Rules match from the database down: "users/u1" in database D becomes databases, D,
    // documents, users, u1.
    const path = ['databases', this.database, 'documents', ...access.path];
    if (!isAllowed(this.rules, operation, path, scope))
      throw new ServiceError('PERMISSION_DENIED', 'Missing or insufficient permissions.');
  }
}

/** The fields that a query pins. Reading any other field, or the map as a whole, throws. */
class PinnedFields extends Map<string, RuleValue> {
  /**
   * Throws where a plain map would return false: that a field is not pinned does not show that it
   * is absent from the matching documents.
   */
  override has(name: string): boolean {
    return super.has(name) || this.throwUnpinned(name);
  }

  override keys(): never {
    return this.throwUnpinned('keys');
  }

  override [Symbol.iterator](): never {
    return this.throwUnpinned('entries');
  }

  override get size(): number {
    return this.throwUnpinned('size');
  }

  private throwUnpinned(name: string): never {
    throw new RuleError(`The query does not pin "${name}".`);
  }
}

/**
 * A missing document is null rather than an error, so that conditions can test for it. Compare
 * `existing`.
 */
function resourceOf(document: Document | undefined): RuleValue {
  if (!document) return null;
  return new Map<string, RuleValue>([
    ['data', toRuleMap(document.fields)],
    ['id', splitPath(document.path).id],
  ]);
}

/**
 * Used for `get()` and `getAfter()`: a missing document raises a `RuleError`, which fails the
 * condition unless `||` or `&&` is decided by its other operand.
 */
function existing(document: Document | undefined): RuleValue {
  if (!document) throw new RuleError('There is no such document.');
  return resourceOf(document);
}

/** Converts "projects/P/databases/D/documents/users/u1" to a path as rules write it. */
function withoutProject(name: string): string {
  return name.split('/').slice(2).join('/');
}

/** Converts "databases/D/documents/users/u1" to "users/u1". */
function documentPath(path: RuleValue): string {
  if (!(path instanceof DocumentPath)) throw new RuleError('A path is expected.');
  return path.text.split('/').slice(3).join('/');
}

function toRuleMap(fields: Fields): RuleMap {
  return new Map(Object.entries(fields).map(([name, value]) => [name, toRuleValue(value)]));
}

/**
 * Each stored value carries its type as its key, so the checks look for the key and not at the
 * content, which may be false, 0 or empty.
 */
function toRuleValue(value: Value): RuleValue {
  if ('nullValue' in value) return null;
  if ('booleanValue' in value) return value.booleanValue;
  if ('stringValue' in value) return value.stringValue;
  if ('timestampValue' in value) return new Date(value.timestampValue);
  if ('arrayValue' in value) return itemsOf(value).map(toRuleValue);
  if ('mapValue' in value) return toRuleMap(fieldsOf(value) ?? {});
  if ('bytesValue' in value) return new Bytes(value.bytesValue);
  if ('referenceValue' in value) return new DocumentPath(withoutProject(value.referenceValue));
  if ('geoPointValue' in value) {
    // A coordinate that is left out counts as 0.
    const { latitude = 0, longitude = 0 } = value.geoPointValue;
    return new Place(latitude, longitude);
  }
  // Both number types become a plain number: an integer stored as the text "42" and a double 42
  // give the same value.
  return Number('integerValue' in value ? value.integerValue : value.doubleValue);
}
