/*
 * Checks from outside the process that committed data survives a crash. A bundled server runs as a
 * child process on a temporary folder, a client writes numbered batches to it without pause, and
 * SIGKILL ends it in the middle. A new process then opens the same folder, and the stored
 * documents are compared with the `acknowledged` counter, which the writing loop and the test
 * share. Three rounds use the same folder, so each restart also has to cope with what earlier
 * kills left behind.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { build } from 'esbuild';
import { beforeAll, expect, onTestFinished, test } from 'vitest';
import { auth, firestore, openClient, type Client } from './testing/client';
import { register } from './testing/cloud';

const script = fileURLToPath(new URL('../../.cache/cloud/serve.cjs', import.meta.url));

beforeAll(async () => {
  await build({
    entryPoints: [fileURLToPath(new URL('testing/serve.ts', import.meta.url))],
    outfile: script,
    bundle: true,
    platform: 'node',
    packages: 'external',
    loader: { '.rules': 'text' },
  });
});

/** Starts a cloud in a child process and connects a client to it. */
async function serve(folder: string) {
  const child = spawn(process.execPath, [script, folder], { stdio: ['ignore', 'pipe', 'inherit'] });
  onTestFinished(() => void child.kill('SIGKILL'));
  // The first chunk of output is parsed as complete JSON, so the child has to print the connection
  // settings in one piece before anything else.
  const [line] = await once(child.stdout, 'data');
  const client = openClient(JSON.parse(String(line)));
  return {
    client,
    async kill() {
      child.kill('SIGKILL');
      // The next process opens the same folder, so this one must be gone first.
      await once(child, 'exit');
      void client.close();
    },
  };
}

test('acknowledged writes survive a killed process, and batches stay atomic', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'cloud-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  let server = await serve(folder);
  const { uid, email } = await register(server.client);
  const itemsOf = ({ database }: Client) =>
    firestore.collection(database, 'users', uid, 'templates');

  let acknowledged = 0;
  const writeOn = async (client: Client) => {
    const items = itemsOf(client);
    for (let next = acknowledged + 1; ; next++) {
      const batch = firestore.writeBatch(client.database);
      batch.set(firestore.doc(items, `item${next}`), { text: 'x'.repeat(5000) });
      // The total travels in the same batch as its item, so a stored count of 25 promises 25
      // items.
      batch.set(firestore.doc(items, 'total'), { count: next });
      await batch.commit();
      acknowledged = next;
    }
  };
  for (let round = 1; round <= 3; round++) {
    // Never settles: the write in flight when the process is killed stays pending.
    void writeOn(server.client);
    await expect.poll(() => acknowledged).toBeGreaterThan(round * 20);
    await server.kill();

    server = await serve(folder);
    await auth.signInWithEmailAndPassword(server.client.accounts, email, 'secret1');
    const found = await firestore.getDocsFromServer(itemsOf(server.client));
    const count = found.docs.find(({ id }) => id === 'total')?.get('count');
    // With a count of 25 there must be 26 documents: the items and the total. A half-applied batch
    // would break this.
    expect(found.size).toBe(count + 1);
    // The count may be ahead, if a commit was stored but its reply was lost. A lower one would
    // mean a lost write.
    expect(count).toBeGreaterThanOrEqual(acknowledged);
    acknowledged = count;
  }
  await server.kill();
});
