import { expect, test, vi } from 'vitest';
import { languageLoaded, setLanguage } from '#page/ui/text/translation';
import { writeSavedFile } from './saved-file';

const bytes = new Uint8Array(12 * 2 ** 20);
const api = {
  openSavedFile: vi.fn(() => Promise.resolve({ id: 'a', name: 'chosen.veldb' })),
  writeToSavedFile: vi.fn<(id: string, position: number, part: Uint8Array) => Promise<void>>(
    (_id, position, part) => Promise.resolve(bytes.set(part, position)),
  ),
  closeSavedFile: vi.fn(() => Promise.resolve()),
};
globalThis.desktopApi = api as never;

test('text of any length is written in parts, and what was cut is written over', async () => {
  const long = 'é😀'.repeat(1_500_000);
  const saved = await writeSavedFile('all.veldb', async (writer) => {
    await writer.write('kept ');
    const start = writer.size();
    await writer.write(long);
    await writer.cut(start);
    await writer.write(`${long}.`);
  });
  const size = 5 + 6 * 1_500_000 + 1;
  expect(saved).toEqual({ name: 'chosen.veldb', size });
  expect(api.closeSavedFile).toHaveBeenCalledExactlyOnceWith('a', size);
  expect(new TextDecoder().decode(bytes.subarray(0, size)) === `kept ${long}.`).toBe(true);
});

test('a full disk is named in the language of the user, and nothing is left', async () => {
  setLanguage('es');
  await languageLoaded();
  api.closeSavedFile.mockClear();
  api.writeToSavedFile.mockRejectedValue(new Error('ENOSPC: no space left on device, write'));
  const saving = writeSavedFile('all.veldb', (writer) => writer.write('a'));
  await expect(saving).rejects.toThrow('disco');
  expect(api.closeSavedFile).toHaveBeenCalledExactlyOnceWith('a', undefined);
});
