/*
 * Defines a document as the server holds it, with a path and numeric versions, and converts it to
 * the form clients receive, with a full name and timestamps.
 */
import type { DocumentNames } from './names';
import type { Fields } from './values';
import { toTimestamp } from './versions';

export interface Document {
  readonly path: string;
  readonly fields: Fields;
  /** Versions, as `versions.ts` defines them. */
  readonly created: number;
  /**
   * Listen streams compare this with the version last sent to decide whether a client needs the
   * document again.
   */
  readonly updated: number;
}

/** Finds a document by its path. */
export type ReadDocument = (path: string) => Document | undefined;

export function toWire(document: Document, names: DocumentNames): object {
  return {
    name: names.nameOf(document.path),
    fields: document.fields,
    createTime: toTimestamp(document.created),
    updateTime: toTimestamp(document.updated),
  };
}
