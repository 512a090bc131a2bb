/*
 * Runs the private file functions against the browser's real file system: one file is written and
 * cut, another fails halfway, and the folder's names show what is left.
 */
import { expect, test } from 'vitest';
import { removePrivateFiles, writePrivateFile } from './private-files';

async function names(): Promise<string[]> {
  const found: string[] = [];
  for await (const name of (await navigator.storage.getDirectory()).keys()) found.push(name);
  return found;
}

test('a file can be truncated, is removed if writing fails, and is cleaned up at the next start', async () => {
  // Leftovers of earlier tests would spoil the lists of names below.
  await removePrivateFiles();
  const file = await writePrivateFile('whole.txt', async (writer) => {
    await writer.write('first é ');
    // Bytes, not characters: "é" takes two, so this is 9. After "wrong" the file has 14 and is cut
    // back to 9.
    const size = writer.size();
    await writer.write('wrong');
    await writer.cut(size);
    await writer.write('last');
  });
  expect(await file.text()).toBe('first é last');
  const broken = writePrivateFile('broken.txt', async (writer) => {
    await writer.write('first');
    throw new Error('No more');
  });
  await expect(broken).rejects.toThrow('No more');
  expect(await names()).toEqual(['whole.txt']);
  await removePrivateFiles();
  expect(await names()).toEqual([]);
});
