import type { Caller } from '../accounts/tokens';
import { toRefusal, type Log } from '../refusal';
import type { AccessRules } from '../rules/access-rules';
import { toWire, type Document } from './document';
import { collectionOf, search, type Query } from './query';
import type { Change, DocumentStore } from './store';
import { splitPath } from './names';
import { toTimestamp, toToken } from './versions';
import type { Stream } from './webchannel';

interface ListenRequest {
  readonly removeTarget?: number;
  readonly addTarget?: {
    readonly targetId: number;
    readonly documents?: { readonly documents: readonly string[] };
    readonly query?: { readonly parent: string; readonly structuredQuery: Query };
    readonly resumeToken?: string;
    readonly readTime?: string;
  };
}

/** What a client follows: single documents, or a query. */
interface Target {
  readonly id: number;
  find(): readonly Document[];
  /** Throws when the access rules refuse it, now or after a change. */
  permit(): void;
  concerns(path: string): boolean;
  /** The versions that the client was told, by path. */
  told: ReadonlyMap<string, number>;
}

/** Tells a client about the documents that it follows, first as they are and then after every commit. */
export class ListenStream implements Stream {
  private readonly targets = new Map<number, Target>();
  private readonly unfollow: () => void;

  constructor(
    private readonly store: DocumentStore,
    private readonly rules: AccessRules,
    private readonly caller: Caller,
    private readonly send: (message: object) => void,
    private readonly log: Log,
  ) {
    this.unfollow = store.follow((changes, version) => this.onCommit(changes, version));
  }

  receive(message: unknown): void {
    const { removeTarget, addTarget } = message as ListenRequest;
    if (removeTarget !== undefined) {
      this.targets.delete(removeTarget);
      this.sendTargetChange({ targetChangeType: 'REMOVE', targetIds: [removeTarget] });
    }
    if (addTarget) this.add(addTarget);
  }

  close(): void {
    this.unfollow();
  }

  private add(request: NonNullable<ListenRequest['addTarget']>): void {
    const id = request.targetId;
    try {
      const target = this.targetOf(request);
      target.permit();
      this.targets.set(id, target);
      const version = this.store.nextVersion();
      this.sendTargetChange({ targetChangeType: 'ADD', targetIds: [id] });
      // No history is kept: a client that comes back forgets what it knew and is told all again.
      if (request.resumeToken || request.readTime)
        this.sendTargetChange({ targetChangeType: 'RESET', targetIds: [id] });
      this.tell(target, version);
      for (const name of request.documents?.documents ?? [])
        if (!target.told.has(this.store.names.pathOf(name)))
          this.sendAbsence('documentDelete', name, id, version);
      this.sendTargetChange({ targetChangeType: 'CURRENT', targetIds: [id] }, version);
      this.sendTargetChange({ targetIds: [] }, version);
    } catch (error) {
      this.refuse(id, error);
    }
  }

  private targetOf(request: NonNullable<ListenRequest['addTarget']>): Target {
    const { targetId: id, documents, query } = request;
    const { store, rules, caller } = this;
    const told = new Map<string, number>();
    if (query) {
      const parent = store.names.pathOf(query.parent);
      const collection = collectionOf(query.structuredQuery, parent);
      return {
        id,
        told,
        find: () =>
          search(query.structuredQuery, store.collection(collection).values(), store.names),
        permit: () => rules.list(caller, collection, query.structuredQuery, store.read),
        concerns: (path) => splitPath(path).collection === collection,
      };
    }
    const paths = (documents?.documents ?? []).map(store.names.pathOf);
    return {
      id,
      told,
      find: () => paths.map(store.read).filter((document) => document !== undefined),
      permit: () => paths.forEach((path) => rules.get(caller, path, store.read)),
      concerns: (path) => paths.includes(path),
    };
  }

  private onCommit(changes: readonly Change[], version: number): void {
    let hasNews = false;
    for (const target of this.targets.values()) {
      if (!changes.some(({ path }) => target.concerns(path))) continue;
      try {
        target.permit();
        hasNews = this.tell(target, version) || hasNews;
      } catch (error) {
        this.refuse(target.id, error);
      }
    }
    // A snapshot without targets says that all targets are consistent: only then does the client report changes.
    if (hasNews) this.sendTargetChange({ targetIds: [] }, version);
  }

  /** Sends what changed in a target since the last time, and answers whether anything did. */
  private tell(target: Target, version: number): boolean {
    const { names, read } = this.store;
    const found = target.find();
    const changed = found.filter(({ path, updated }) => target.told.get(path) !== updated);
    const current = new Map(found.map(({ path, updated }) => [path, updated]));
    const gone = [...target.told.keys()].filter((path) => !current.has(path));
    for (const document of changed)
      this.send({
        documentChange: { document: toWire(document, names), targetIds: [target.id] },
      });
    for (const path of gone) {
      const kind = read(path) ? 'documentRemove' : 'documentDelete';
      this.sendAbsence(kind, names.nameOf(path), target.id, version);
    }
    target.told = current;
    return changed.length > 0 || gone.length > 0;
  }

  private sendAbsence(
    kind: 'documentRemove' | 'documentDelete',
    document: string,
    target: number,
    version: number,
  ): void {
    const readTime = toTimestamp(version);
    this.send({ [kind]: { document, removedTargetIds: [target], readTime } });
  }

  private sendTargetChange(change: object, version?: number): void {
    const time = version !== undefined && {
      readTime: toTimestamp(version),
      resumeToken: toToken(version),
    };
    this.send({ targetChange: { ...change, ...time } });
  }

  private refuse(id: number, error: unknown): void {
    this.targets.delete(id);
    const { code, message } = toRefusal(error, this.log);
    const cause = { code, message };
    this.sendTargetChange({ targetChangeType: 'REMOVE', targetIds: [id], cause });
  }
}
