import { openDB, type DBSchema, type IDBPDatabase, type OpenDBCallbacks } from 'idb';

/** Transactions complete only once flushed to disk. */
export const strict = { durability: 'strict' } as const;

/**
 * Waits for a request and for its transaction. Always wait for both, even after reading: when the disk fails, each
 * rejects, and a rejection that nobody handles is shown to the user as a second error.
 */
export async function completed<Result>(
  transaction: { readonly done: Promise<void> },
  request: Promise<Result>,
): Promise<Result> {
  const [result] = await Promise.all([request, transaction.done]);
  return result;
}

/**
 * Returns a getter for a shared connection, which reopens after a failure or a forced close.
 * @param onClosed called after a forced close
 */
export function connection<Schema extends DBSchema>(
  name: string,
  version: number,
  upgrade: NonNullable<OpenDBCallbacks<Schema>['upgrade']>,
  onClosed = () => {},
): () => Promise<IDBPDatabase<Schema>> {
  let open: Promise<IDBPDatabase<Schema>> | undefined;
  const reset = () => (open = undefined);
  const terminated = () => {
    reset();
    onClosed();
  };
  return () => {
    open ??= openDB<Schema>(name, version, { upgrade, terminated }).catch((cause) => {
      reset();
      throw cause;
    });
    return open;
  };
}
