/*
 * Keeps a client's view of documents and queries up to date. A request becomes a target that can
 * find its documents, check access and tell which paths concern it. Subscribing and commits share
 * one routine, which searches again, compares the result with the versions last sent and sends
 * only the difference. An error in a target ends that target, while the others go on.
 */
import type { Caller } from '../accounts/tokens';
import type { AccessRules } from '../rules/access-rules';
import { toServiceError, type Log } from '../service-error';
import { toWire, type Document } from './document';
import { splitPath } from './names';
import { collectionOf, search, type Query } from './query';
import type { Change, DocumentStore } from './store';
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

/** What a client listens to: single documents or a query. */
interface Target {
  readonly id: number;
  find(): readonly Document[];
  /** Throws if the access rules deny it. Checked on subscribing and after each change. */
  checkAccess(): void;
  /**
   * May be too broad but must not miss a change, since targets that answer false are skipped on a
   * commit.
   */
  isAffectedBy(path: string): boolean;
  /** The versions last sent to the client, by path. */
  sentVersions: ReadonlyMap<string, number>;
}

/** Sends a client the documents that it listens to: an initial snapshot, then changes after every commit. */
export class ListenStream implements Stream {
  private readonly targets = new Map<number, Target>();
  private readonly unsubscribe: () => void;

  constructor(
    private readonly store: DocumentStore,
    private readonly rules: AccessRules,
    private readonly caller: Caller,
    private readonly send: (message: object) => void,
    private readonly log: Log,
  ) {
    // The store calls back until `close` unsubscribes, so a stream that is not closed keeps
    // receiving commits.
    this.unsubscribe = store.subscribe((changes, version) => this.onCommit(changes, version));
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
    this.unsubscribe();
  }

  private add(request: NonNullable<ListenRequest['addTarget']>): void {
    const id = request.targetId;
    try {
      const target = this.targetOf(request);
      // Access is checked before the target is stored or anything is sent, so a denied request
      // gets only its removal with the cause.
      target.checkAccess();
      this.targets.set(id, target);
      const version = this.store.nextVersion();
      this.sendTargetChange({ targetChangeType: 'ADD', targetIds: [id] });
      // No history is kept, so a resuming client is reset and gets a full snapshot.
      if (request.resumeToken || request.readTime)
        this.sendTargetChange({ targetChangeType: 'RESET', targetIds: [id] });
      // Nothing has been sent yet, so this sends everything the target finds.
      this.sendChanges(target, version);
      // A requested document that does not exist would otherwise go unmentioned, and the client
      // could not tell "absent" from "not loaded yet".
      for (const name of request.documents?.documents ?? [])
        if (!target.sentVersions.has(this.store.names.pathOf(name)))
          this.sendAbsence('documentDelete', name, id, version);
      this.sendTargetChange({ targetChangeType: 'CURRENT', targetIds: [id] }, version);
      this.sendTargetChange({ targetIds: [] }, version);
    } catch (error) {
      this.rejectTarget(id, error);
    }
  }

  private targetOf(request: NonNullable<ListenRequest['addTarget']>): Target {
    const { targetId: id, documents, query } = request;
    const { store, rules, caller } = this;
    const sentVersions = new Map<string, number>();
    if (query) {
      const parent = store.names.pathOf(query.parent);
      const collection = collectionOf(query.structuredQuery, parent);
      return {
        id,
        sentVersions,
        find: () =>
          search(query.structuredQuery, store.collection(collection).values(), store.names),
        checkAccess: () => rules.list(caller, collection, query.structuredQuery, store.read),
        // Any change in the collection counts, even to a document that does not match. The
        // comparison in `sendChanges` then finds no difference and sends nothing.
        isAffectedBy: (path) => splitPath(path).collection === collection,
      };
    }
    // `pathOf`, like `store.read` below, is passed without its object, so it has to work without
    // `this`.
    const paths = (documents?.documents ?? []).map(store.names.pathOf);
    return {
      id,
      sentVersions,
      find: () => paths.map(store.read).filter((document) => document !== undefined),
      checkAccess: () => paths.forEach((path) => rules.get(caller, path, store.read)),
      isAffectedBy: (path) => paths.includes(path),
    };
  }

  private onCommit(changes: readonly Change[], version: number): void {
    let hasChanges = false;
    for (const target of this.targets.values()) {
      if (!changes.some(({ path }) => target.isAffectedBy(path))) continue;
      try {
        // The commit may have changed documents on which the rules depend, so earlier permission
        // is not enough.
        target.checkAccess();
        // The call comes first: after `hasChanges ||` it would be skipped once one target had
        // changes, and later targets would miss theirs.
        hasChanges = this.sendChanges(target, version) || hasChanges;
      } catch (error) {
        this.rejectTarget(target.id, error);
      }
    }
    // A change without target ids marks a consistent snapshot; only then does the client report changes.
    if (hasChanges) this.sendTargetChange({ targetIds: [] }, version);
  }

  /** Sends a target's changes since the last call. Returns whether there were any. */
  private sendChanges(target: Target, version: number): boolean {
    const { names, read } = this.store;
    const found = target.find();
    // Example: a and b were sent at version 5, and the search now finds a at 7 and c at 7. Then a
    // and c are sent, c because it has no sent version, and b is gone.
    const changed = found.filter(({ path, updated }) => target.sentVersions.get(path) !== updated);
    const current = new Map(found.map(({ path, updated }) => [path, updated]));
    const gone = [...target.sentVersions.keys()].filter((path) => !current.has(path));
    for (const document of changed)
      this.send({
        documentChange: { document: toWire(document, names), targetIds: [target.id] },
      });
    for (const path of gone) {
      // A document can leave a query and still exist, for example when another pushes it beyond
      // the limit. Only a missing one is reported as deleted.
      const kind = read(path) ? 'documentRemove' : 'documentDelete';
      this.sendAbsence(kind, names.nameOf(path), target.id, version);
    }
    target.sentVersions = current;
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
    // Without a version this is false, and spreading false adds no properties.
    const time = version !== undefined && {
      readTime: toTimestamp(version),
      resumeToken: toToken(version),
    };
    this.send({ targetChange: { ...change, ...time } });
  }

  private rejectTarget(id: number, error: unknown): void {
    // Later commits then skip this target. Deleting from a Map during the loop in `onCommit` is
    // allowed, and it does nothing if the target was never stored.
    this.targets.delete(id);
    const { code, message } = toServiceError(error, this.log);
    const cause = { code, message };
    this.sendTargetChange({ targetChangeType: 'REMOVE', targetIds: [id], cause });
  }
}
