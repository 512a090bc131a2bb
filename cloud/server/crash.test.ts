import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { build } from 'esbuild';
import { expect, test } from 'vitest';
import type { CloudConfiguration } from './start';
import { auth, firestore, openClient, outcome } from './testing/client';
import { register } from './testing/cloud';

const script = fileURLToPath(new URL('../../.cache/cloud/serve.cjs', import.meta.url));

async function serve(folder: string) {
  const child = spawn(process.execPath, [script, folder], { stdio: ['ignore', 'pipe', 'inherit'] });
  const [line] = await once(child.stdout, 'data');
  const configuration: CloudConfiguration = JSON.parse(String(line));
  return {
    client: openClient(configuration),
    async kill() {
      child.kill('SIGKILL');
      await once(child, 'exit');
    },
  };
}

test(
  'what was acknowledged outlives a killed process, and no batch is torn',
  { timeout: 30_000 },
  async () => {
    await build({
      entryPoints: [fileURLToPath(new URL('testing/serve.ts', import.meta.url))],
      outfile: script,
      bundle: true,
      platform: 'node',
      packages: 'external',
      loader: { '.rules': 'text' },
    });
    const folder = mkdtempSync(join(tmpdir(), 'cloud-'));
    let server = await serve(folder);
    const { uid, email } = await register(server.client);
    let acknowledged = 0;

    for (let round = 0; round < 4; round++) {
      const { database } = server.client;
      const items = firestore.collection(database, 'users', uid, 'templates');
      const total = firestore.doc(items, 'total');
      const writing = (async () => {
        for (let next = acknowledged + 1; ; next++) {
          const batch = firestore.writeBatch(database);
          batch.set(firestore.doc(items, `item${next}`), { text: 'x'.repeat(5000) });
          batch.set(total, { count: next });
          await batch.commit();
          acknowledged = next;
        }
      })();
      await new Promise((resolve) => setTimeout(resolve, 150 + 37 * round));
      await server.kill();
      // The write that was under way waits for a server that never comes back.
      await Promise.race([outcome(writing), new Promise((resolve) => setTimeout(resolve, 50))]);
      void server.client.close();

      server = await serve(folder);
      await auth.signInWithEmailAndPassword(server.client.accounts, email, 'secret1');
      const found = await firestore.getDocsFromServer(
        firestore.collection(server.client.database, 'users', uid, 'templates'),
      );
      const count = found.docs.find(({ id }) => id === 'total')?.get('count');
      expect(found.size).toBe(count + 1);
      expect(count).toBeGreaterThanOrEqual(acknowledged);
      acknowledged = count;
    }
    expect(acknowledged).toBeGreaterThan(20);
    await server.client.close();
    await server.kill();
    rmSync(folder, { recursive: true });
  },
);
