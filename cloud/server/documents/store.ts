/*
 * Keeps documents in an SQL table, with an in-memory copy of each collection that has been used,
 * from which reads are answered. A commit works in a fixed order: it builds the changes in memory,
 * checks them, writes them to disk, updates the cache and then tells the listeners. A failed check
 * therefore leaves both table and cache untouched. Reads and commits draw their versions from one
 * counter, so they can be ordered against each other.
 */
import type { Database } from '../database';
import type { Document, ReadDocument } from './document';
import { splitPath, type DocumentNames } from './names';
import { checkDocument } from './size';
import type { Fields, Value } from './values';
import { toTimestamp } from './versions';
import { applyWrite, checkPrecondition, nameIn, type Write } from './write';

/** What a commit does to one document. */
export interface Change {
  readonly path: string;
  /**
   * The document as it was before the whole commit. Both sides are undefined if the commit deletes
   * a document that did not exist.
   */
  readonly before: Document | undefined;
  readonly after: Document | undefined;
}

/** Throws to reject a commit. `read` sees the documents before it, `readAfter` after it. */
export type Guard = (change: Change, read: ReadDocument, readAfter: ReadDocument) => void;

/**
 * Called once per commit, after disk and cache are updated. The list is empty if the commit only
 * verified documents.
 */
export type CommitListener = (changes: readonly Change[], version: number) => void;

export interface WriteResult {
  readonly updateTime?: string;
  readonly transformResults?: readonly Value[];
}

interface Row {
  readonly id: string;
  readonly fields: string;
  readonly created: number;
  readonly updated: number;
}

/** Stores documents on disk and caches each collection in memory once it has been read. */
export class DocumentStore {
  /**
   * Keyed by collection path, then by document id. Empty collections are cached too.
   */
  private readonly collections = new Map<string, Map<string, Document>>();
  private readonly listeners = new Set<CommitListener>();
  private lastVersion: number;

  constructor(
    private readonly database: Database,
    readonly names: DocumentNames,
  ) {
    database.run(
      `CREATE TABLE IF NOT EXISTS documents(collection TEXT NOT NULL, id TEXT NOT NULL, fields TEXT NOT NULL,
        created INTEGER NOT NULL, updated INTEGER NOT NULL, PRIMARY KEY(collection, id)) WITHOUT ROWID`,
    );
    const [newest] = database.all<{ version: number | null }>(
      'SELECT max(updated) AS version FROM documents',
    );
    // An empty table yields null, hence 0. Otherwise counting resumes above the newest stored
    // version, even after a restart with an earlier clock.
    this.lastVersion = newest?.version ?? 0;
  }

  /** Returns a strictly increasing version, even if the clock was set back. */
  nextVersion(): number {
    // Versions are microseconds but the clock gives milliseconds: two calls in the same
    // millisecond return, say, 1_000_000 and 1_000_001.
    this.lastVersion = Math.max(this.lastVersion + 1, Date.now() * 1000);
    return this.lastVersion;
  }

  /**
   * An arrow property, because callers pass it around as a bare function and it must keep its
   * `this`.
   */
  readonly read: ReadDocument = (path) => {
    const { collection, id } = splitPath(path);
    return this.collection(collection).get(id);
  };

  /**
   * Returns the cached map itself, not a copy, so later commits show up in it.
   */
  collection(path: string): ReadonlyMap<string, Document> {
    return this.loaded(path);
  }

  /** Subscribes to commits. Returns the unsubscribe function. */
  subscribe(listener: CommitListener): () => void {
    this.listeners.add(listener);
    return () => void this.listeners.delete(listener);
  }

  /** Applies the writes atomically. */
  commit(writes: readonly Write[], guard: Guard): { results: WriteResult[]; version: number } {
    const version = this.nextVersion();
    // Keyed by path, so several writes to one document merge into a single change.
    const changes = new Map<string, Change>();
    const readAfter: ReadDocument = (path) => {
      const change = changes.get(path);
      return change ? change.after : this.read(path);
    };
    const results = writes.map((write): WriteResult => {
      const name = nameIn(write);
      const path = this.names.pathOf(name);
      // Includes the earlier writes of this commit, so each write builds on the ones before it.
      const old = readAfter(path);
      checkPrecondition(write, old, name);
      // A verifying write ends after its precondition and records no change, so neither guard nor
      // listeners hear of it.
      if (write.verify) return {};
      // Read from the store, not taken from `old`, so that a merged change spans from the stored
      // document to the final one.
      const before = this.read(path);
      if (write.delete) {
        changes.set(path, { path, before, after: undefined });
        return {};
      }
      const { fields, transformResults } = applyWrite(write, old?.fields ?? {}, version);
      const after = { path, fields, created: old?.created ?? version, updated: version };
      changes.set(path, { path, before, after });
      return {
        updateTime: toTimestamp(version),
        ...(transformResults.length > 0 && { transformResults }),
      };
    });
    // Waits until all writes are applied, so that the guard's `readAfter` shows the final state of
    // every document.
    for (const change of changes.values()) {
      if (change.after) checkDocument(change.after);
      guard(change, this.read, readAfter);
    }
    this.persist([...changes.values()]);
    for (const listener of this.listeners) listener([...changes.values()], version);
    return { results, version };
  }

  /** Writes to disk first, so that the cache never holds data that a crash would lose. */
  private persist(changes: readonly Change[]): void {
    this.database.transaction(() => {
      for (const { path, after } of changes) {
        // "users/u1/posts/p1" is stored under the collection "users/u1/posts" with the id "p1".
        const { collection, id } = splitPath(path);
        if (after)
          this.database.run(
            'INSERT OR REPLACE INTO documents VALUES(?, ?, ?, ?, ?)',
            collection,
            id,
            JSON.stringify(after.fields),
            after.created,
            after.updated,
          );
        else
          this.database.run(
            'DELETE FROM documents WHERE collection = ? AND id = ?',
            collection,
            id,
          );
      }
    });
    // These collections are already cached, because `commit` read `before` for each change.
    for (const { path, after } of changes) {
      const { collection, id } = splitPath(path);
      if (after) this.loaded(collection).set(id, after);
      else this.loaded(collection).delete(id);
    }
  }

  private loaded(path: string): Map<string, Document> {
    const known = this.collections.get(path);
    if (known) return known;
    const rows = this.database.all<Row>(
      'SELECT id, fields, created, updated FROM documents WHERE collection = ?',
      path,
    );
    const documents = new Map(
      rows.map(({ id, fields, created, updated }) => [
        id,
        { path: `${path}/${id}`, fields: JSON.parse(fields) as Fields, created, updated },
      ]),
    );
    this.collections.set(path, documents);
    return documents;
  }
}
