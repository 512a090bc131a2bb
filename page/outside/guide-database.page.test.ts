/*
 * Checks that each listed reading rejects when its transaction is aborted midway, and that no
 * other promise is left to reject unhandled. A row names the `IDBObjectStore` method that its
 * reading uses, and the test patches that method for the length of the reading.
 */
import { expect, test, vi } from 'vitest';
import type { Folder } from '#model/guide/guide';
import {
  changeFolder,
  mediaKeys,
  putFolder,
  readFolders,
  readGuide,
  readMedia,
  visitGuides,
} from './guide-database';
import {
  readAllRecords,
  readPictures,
  readRecord,
  type StoredRecording,
} from './recordings/database';

const folder = { id: 'a', name: 'Work', color: '#fff', userId: 'ann' } as Folder;
const recording = { id: 'a', pictures: [1] } as Partial<StoredRecording> as StoredRecording;

test.each([
  ['a guide', 'get', () => readGuide('a')],
  ['pictures', 'get', () => readMedia(['a'])],
  ['the keys of pictures', 'getAllKeys', mediaKeys],
  ['all guides', 'openCursor', () => visitGuides(() => undefined)],
  ['a folder, to replace it', 'get', () => putFolder(folder)],
  ['a folder, to rename it', 'get', () => changeFolder('a', folder)],
  ['a recording', 'get', () => readRecord('a')],
  ['all recordings', 'getAll', readAllRecords],
  ['the pictures of a recording', 'get', () => readPictures(recording)],
] as const)('a failing disk rejects a reading of %s, and nothing else', async (_, method, read) => {
  // A reading before the patch shows that the database itself works.
  await expect(readFolders('ann')).resolves.toEqual([]);
  const unhandled = vi.fn<(event: PromiseRejectionEvent) => void>((event) =>
    event.preventDefault(),
  );
  addEventListener('unhandledrejection', unhandled);
  const original = IDBObjectStore.prototype[method] as (...args: unknown[]) => IDBRequest;
  vi.spyOn(IDBObjectStore.prototype, method).mockImplementation(function (
    this: IDBObjectStore,
    ...args: unknown[]
  ) {
    // The real request has to come first: on an aborted transaction the method would throw at
    // once, and no pending request would fail.
    const request = original.apply(this, args);
    this.transaction.abort();
    return request as never;
  });
  // The request and the transaction's `done` can both reject here. The caller gets one rejection,
  // and the other must be handled too.
  await expect(read()).rejects.toBeInstanceOf(DOMException);
  vi.restoreAllMocks();
  // Such an event comes after the microtasks that could have handled the rejection.
  await new Promise((resolve) => setTimeout(resolve, 50));
  removeEventListener('unhandledrejection', unhandled);
  expect(unhandled).not.toHaveBeenCalled();
});
