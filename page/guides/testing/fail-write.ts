import { vi } from 'vitest';

/**
 * Breaks the transaction of one write to page storage from now on, counted from 1, or of every write. Answers how
 * to mend it.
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
