import { vi } from 'vitest';

/**
 * Aborts the transaction of the nth IndexedDB write from now (1-based), or of every write. Returns
 * a function that restores normal behaviour.
 */
export function failWrite(nth?: number): () => void {
  let count = 0;
  const spies = (['put', 'add'] as const).map((name) => {
    const write = IDBObjectStore.prototype[name];
    return vi.spyOn(IDBObjectStore.prototype, name).mockImplementation(function (
      this: IDBObjectStore,
      ...values
    ) {
      const request = write.apply(this, values);
      if (++count === (nth ?? count)) this.transaction.abort();
      return request;
    });
  });
  return () => spies.forEach((spy) => spy.mockRestore());
}
