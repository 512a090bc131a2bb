import { openDB, type DBSchema, type IDBPDatabase, type OpenDBCallbacks } from 'idb';

/** Transactions complete only once flushed to disk. */
export const strict = { durability: 'strict' } as const;

/** Returns a getter for a shared connection, which reopens after a failure or a forced close. */
export function connection<Schema extends DBSchema>(
  name: string,
  version: number,
  upgrade: NonNullable<OpenDBCallbacks<Schema>['upgrade']>,
): () => Promise<IDBPDatabase<Schema>> {
  let open: Promise<IDBPDatabase<Schema>> | undefined;
  const reset = () => (open = undefined);
  return () => {
    open ??= openDB<Schema>(name, version, { upgrade, terminated: reset }).catch((cause) => {
      reset();
      throw cause;
    });
    return open;
  };
}
