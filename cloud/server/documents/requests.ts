/*
 * Answers the document database's REST calls by mapping a method name to a private handler. Reads
 * and queries take a new version from the store as their read time, consult the access rules, and
 * then convert the documents they find to wire form. Plain and aggregation queries share one
 * search path. A commit instead hands the rules to the store as a guard, which the store runs
 * before it saves anything.
 */
import type { Caller } from '../accounts/tokens';
import type { AccessRules } from '../rules/access-rules';
import { ServiceError } from '../service-error';
import { type Document, toWire } from './document';
import { fieldAt, parseFieldPath } from './field-path';
import { collectionOf, search, type Query } from './query';
import type { DocumentStore } from './store';
import { addNumbers, numberOf, type Value } from './values';
import { toTimestamp } from './versions';
import type { Write } from './write';

interface Aggregation {
  readonly alias: string;
  readonly count?: object;
  readonly sum?: { readonly field: { readonly fieldPath: string } };
}

interface Body {
  readonly documents?: readonly string[];
  readonly writes?: readonly Write[];
  readonly structuredQuery?: Query;
  readonly structuredAggregationQuery?: {
    readonly structuredQuery: Query;
    readonly aggregations: readonly Aggregation[];
  };
}

/** Handles the non-streaming requests: transactions, aggregations and one-off queries. */
export class DocumentRequests {
  constructor(
    private readonly store: DocumentStore,
    private readonly rules: AccessRules,
  ) {}

  /** `parent` is the name of the document under which a query searches. */
  call(method: string, parent: string, body: unknown, caller: Caller): unknown {
    // Parts of the body may be absent: `batchGet` and `commit` fall back to empty lists, while
    // both query methods end in an INVALID_ARGUMENT error from `find`.
    const request = body as Body;
    switch (method) {
      case 'batchGet':
        return this.read(request.documents ?? [], caller);
      case 'commit':
        return this.commit(request.writes ?? [], caller);
      case 'runQuery':
        return this.query(request.structuredQuery, parent, caller);
      case 'runAggregationQuery':
        return this.aggregate(request.structuredAggregationQuery, parent, caller);
      default:
        throw new ServiceError('UNIMPLEMENTED', `The embedded cloud does not serve "${method}".`);
    }
  }

  private read(documents: readonly string[], caller: Caller): unknown {
    const { names, read } = this.store;
    // One version serves the whole batch, so all entries report the same `readTime`. Taking it
    // also advances the store's counter, which puts later commits after this read.
    const readTime = toTimestamp(this.store.nextVersion());
    return documents.map((name) => {
      const path = names.pathOf(name);
      // The result is ignored, so the rules can refuse only by throwing, and one refused document
      // fails the whole batch.
      this.rules.get(caller, path, read);
      const document = read(path);
      return document ? { found: toWire(document, names), readTime } : { missing: name, readTime };
    });
  }

  private commit(writes: readonly Write[], caller: Caller): unknown {
    const { results, version } = this.store.commit(writes, this.rules.guard(caller));
    return { writeResults: results, commitTime: toTimestamp(version) };
  }

  private query(query: Query | undefined, parent: string, caller: Caller): unknown {
    const readTime = toTimestamp(this.store.nextVersion());
    const found = this.find(query, parent, caller);
    // An empty result still needs one entry to carry the read time.
    if (found.length === 0) return [{ readTime }];
    return found.map((document) => ({ document: toWire(document, this.store.names), readTime }));
  }

  private aggregate(
    request: Body['structuredAggregationQuery'],
    parent: string,
    caller: Caller,
  ): unknown {
    const readTime = toTimestamp(this.store.nextVersion());
    const found = this.find(request?.structuredQuery, parent, caller);
    // Results are keyed by alias, so a repeated alias keeps only its last result. A count aliased
    // "n" over three documents gives `{ n: { integerValue: '3' } }`.
    const aggregateFields = Object.fromEntries(
      (request?.aggregations ?? []).map((wanted) => [wanted.alias, aggregated(wanted, found)]),
    );
    return [{ result: { aggregateFields }, readTime }];
  }

  private find(query: Query | undefined, parent: string, caller: Caller) {
    if (!query) throw new ServiceError('INVALID_ARGUMENT', 'The query is missing.');
    const { store } = this;
    // The parent "…/documents/users/u1" with the collection id "posts" searches "users/u1/posts".
    // The root's path is "", which selects a top-level collection.
    const collection = collectionOf(query, store.names.pathOf(parent));
    this.rules.list(caller, collection, query, store.read);
    return search(query, store.collection(collection).values(), store.names);
  }
}

const NOTHING: Value = { nullValue: null };

/** A sum leaves out documents where the field is missing or no number. */
function aggregated({ count, sum }: Aggregation, documents: readonly Document[]): Value {
  // The mere presence of `count` selects counting, so `{}` is enough. The query's offset and limit
  // have already been applied to these documents.
  if (count) return { integerValue: String(documents.length) };
  if (!sum) throw new ServiceError('UNIMPLEMENTED', 'The embedded cloud only counts and adds up.');
  const path = parseFieldPath(sum.field.fieldPath);
  // Starting from integer 0 gives 0 when nothing is numeric. Integers 1 and 2 give integer 3, but
  // one double makes the rest of the sum a double.
  return documents
    .map((document) => fieldAt(document.fields, path) ?? NOTHING)
    .filter((value) => numberOf(value) !== undefined)
    .reduce(addNumbers, { integerValue: '0' });
}
