import type { Caller } from '../accounts/tokens';
import type { Document, ReadDocument } from '../documents/document';
import { pinnedFields } from '../documents/filter';
import { splitPath } from '../documents/names';
import { limitOf, type Query } from '../documents/query';
import type { Guard } from '../documents/store';
import { fieldsOf, itemsOf, numberOf, type Fields, type Value } from '../documents/values';
import { Refusal } from '../refusal';
import { anyDocument, isAllowed } from './evaluate';
import type { MatchBlock, Operation } from './syntax';
import { DocumentPath, RuleError, type RuleMap, type RuleValue } from './rule-values';

interface Question {
  readonly operation: Operation;
  readonly path: readonly (string | typeof anyDocument)[];
  /** The document as stored, or null. */
  readonly resource: RuleValue;
  /** What is added to `request`: the document as it would be, or the query. */
  readonly request?: Readonly<Record<string, RuleValue>>;
  readonly read: ReadDocument;
  readonly readAfter?: ReadDocument;
}

/** Decides by the access rules who may read and write which documents. */
export class AccessRules {
  constructor(
    private readonly rules: MatchBlock,
    private readonly database: string,
  ) {}

  get(caller: Caller, path: string, read: ReadDocument): void {
    this.demand(caller, {
      operation: 'get',
      path: path.split('/'),
      resource: resourceOf(read(path)),
      read,
    });
  }

  /**
   * Rules are no filters: a query must prove that it can only find allowed documents. The conditions therefore see a
   * document that has just the fields that the query pins to one value.
   */
  list(caller: Caller, collection: string, query: Query, read: ReadDocument): void {
    const pinned = pinnedFields(query.where).map(([name, value]): [string, RuleValue] => [
      name,
      toRuleValue(value),
    ]);
    this.demand(caller, {
      operation: 'list',
      path: [...collection.split('/'), anyDocument],
      resource: new Map([['data', new PinnedFields(pinned)]]),
      request: { query: new Map([['limit', limitOf(query) ?? null]]) },
      read,
    });
  }

  guard(caller: Caller): Guard {
    return ({ path, before, after }, read, readAfter) => {
      // Deleting what is not there changes nothing.
      if (!before && !after) return;
      this.demand(caller, {
        operation: after ? (before ? 'update' : 'create') : 'delete',
        path: path.split('/'),
        resource: resourceOf(before),
        request: { resource: resourceOf(after) },
        read,
        readAfter,
      });
    };
  }

  private demand(caller: Caller, question: Question): void {
    if (caller === 'owner') return;
    const { operation, read, readAfter = read } = question;
    const auth: RuleValue = caller
      ? new Map<string, RuleValue>([
          ['uid', caller.uid],
          ['token', new Map([['email', caller.email]])],
        ])
      : null;
    const request = new Map<string, RuleValue>([
      ['auth', auth],
      ['method', operation],
      ['time', new Date()],
      ...Object.entries(question.request ?? {}),
    ]);
    const scope = {
      values: new Map<string, RuleValue>([
        ['request', request],
        ['resource', question.resource],
      ]),
      serviceFunctions: new Map([
        ['get', (path: RuleValue) => existing(read(documentPath(path)))],
        ['exists', (path: RuleValue) => read(documentPath(path)) !== undefined],
        ['getAfter', (path: RuleValue) => existing(readAfter(documentPath(path)))],
        ['existsAfter', (path: RuleValue) => readAfter(documentPath(path)) !== undefined],
      ]),
    };
    const path = ['databases', this.database, 'documents', ...question.path];
    if (!isAllowed(this.rules, operation, path, scope))
      throw new Refusal('PERMISSION_DENIED', 'Missing or insufficient permissions.');
  }
}

/** The fields that every match of a query has. Whatever asks for more than one of them cannot be answered. */
class PinnedFields extends Map<string, RuleValue> {
  override has(name: string): boolean {
    return super.has(name) || this.refuse(name);
  }

  override keys(): never {
    return this.refuse('keys');
  }

  override [Symbol.iterator](): never {
    return this.refuse('entries');
  }

  override get size(): number {
    return this.refuse('size');
  }

  private refuse(name: string): never {
    throw new RuleError(`The query does not pin "${name}".`);
  }
}

function resourceOf(document: Document | undefined): RuleValue {
  if (!document) return null;
  return new Map<string, RuleValue>([
    ['data', toRuleMap(document.fields)],
    ['id', splitPath(document.path).id],
  ]);
}

function existing(document: Document | undefined): RuleValue {
  if (!document) throw new RuleError('There is no such document.');
  return resourceOf(document);
}

/** "databases/D/documents/users/u1" to "users/u1". */
function documentPath(path: RuleValue): string {
  if (!(path instanceof DocumentPath)) throw new RuleError('A path is expected.');
  return path.text.split('/').slice(3).join('/');
}

function toRuleMap(fields: Fields): RuleMap {
  return new Map(Object.entries(fields).map(([name, value]) => [name, toRuleValue(value)]));
}

function toRuleValue(value: Value): RuleValue {
  if ('nullValue' in value) return null;
  if ('booleanValue' in value) return value.booleanValue;
  if ('stringValue' in value) return value.stringValue;
  if ('timestampValue' in value) return new Date(value.timestampValue);
  if ('arrayValue' in value) return itemsOf(value).map(toRuleValue);
  if ('mapValue' in value) return toRuleMap(fieldsOf(value) ?? {});
  return numberOf(value) ?? JSON.stringify(value);
}
