/*
 * Tests a started cloud from outside, over its real ports: which origins and hosts it answers, how
 * password resets are guarded, what a restart preserves, and how the superadmin script changes
 * access. The tests share one cloud and register their own accounts in it. The restart test starts
 * further clouds in a subfolder, since a folder may be in use only once at a time.
 */
import { execFile } from 'node:child_process';
import { request } from 'node:http';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { promisify } from 'node:util';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { startCloud } from './start';
import { firestore, outcome } from './testing/client';
import { register, startTestCloud, type TestCloud } from './testing/cloud';

let cloud: TestCloud;

beforeAll(async () => {
  cloud = await startTestCloud();
});

afterAll(() => cloud.close());

/** Returns the response status for these headers, which `fetch` would not let a test set. */
function statusFor(headers: Record<string, string>): Promise<number | undefined> {
  const port = cloud.configuration.embedded.firestore;
  return new Promise((resolve, reject) => {
    const sent = request({ host: '127.0.0.1', port, method: 'OPTIONS', headers }, (response) => {
      // Discards the body. An unread response would stay paused and hold its connection open.
      response.resume();
      resolve(response.statusCode);
    });
    sent.on('error', reject).end();
  });
}

test('only local origins and hosts are served', async () => {
  // The refused names include some that merely begin with a local one, such as
  // "127.0.0.1.example.org", so comparing prefixes would not pass. Browsers send the origin "null"
  // for pages such as sandboxed frames.
  const cases: [headers: Record<string, string>, status: number][] = [
    [{ origin: 'app://main' }, 204],
    [{ origin: 'http://main.app.localhost' }, 204],
    [{ origin: 'http://127.0.0.1:5000', host: 'w1.localhost:80' }, 204],
    [{ origin: 'https://example.org' }, 403],
    [{ origin: 'http://localhost.example.org' }, 403],
    [{ origin: 'null' }, 403],
    [{ host: 'example.org' }, 403],
    [{ host: '127.0.0.1.example.org' }, 403],
  ];
  for (const [headers, status] of cases) expect(await statusFor(headers)).toBe(status);
});

test('requests about accounts need the key of the pages, which no link holds', async () => {
  const { email } = await register(cloud.open());
  const { cloud: project, embedded } = cloud.configuration;
  const service = `http://127.0.0.1:${embedded.auth}/identitytoolkit.googleapis.com/v1`;
  const askForReset = async (query: string) => {
    const body = JSON.stringify({ requestType: 'PASSWORD_RESET', email });
    const response = await fetch(`${service}/accounts:sendOobCode${query}`, {
      method: 'POST',
      body,
    });
    return response.status;
  };
  // A missing key and a wrong one get the same answer, and the empty list of links below shows
  // that neither request caused an email.
  expect([await askForReset(''), await askForReset('?key=embedded')]).toEqual([400, 400]);
  expect(cloud.links).toEqual([]);
  expect(await askForReset(`?key=${project.apiKey}`)).toBe(200);

  const [link = ''] = cloud.links;
  // Neither the link nor its page may reveal the key. Opening the page does not use up the link;
  // only posting the new password does, as the last two lines show.
  expect(link + (await (await fetch(link)).text())).not.toContain(project.apiKey);
  const body = new URLSearchParams({ password: 'secret2', repeated: 'secret2' });
  expect((await fetch(link, { method: 'POST', body })).status).toBe(200);
  expect(await (await fetch(link)).text()).toContain('This link has already been used');
});

test('keys survive a restart, and ports are configurable', async () => {
  const folder = join(cloud.folder, 'restarted');
  const first = await startCloud({ folder, log: console.error });
  // The first cloud must be closed before the second starts, because both use the same folder and
  // the same ports.
  await first.close();
  const ports = first.configuration.embedded;
  const second = await startCloud({ folder, ports, log: console.error });
  await second.close();
  expect(second.configuration).toEqual(first.configuration);
  expect(Buffer.from(first.configuration.sealingKey, 'base64')).toHaveLength(32);
  // The key belongs to the installation: another folder has another one.
  expect(first.configuration.sealingKey).not.toBe(cloud.configuration.sealingKey);
});

test('the superadmin script promotes an account while the app runs', async () => {
  const client = cloud.open();
  const { uid, email } = await register(client);
  const own = firestore.doc(client.database, 'users', uid);
  const users = firestore.collection(client.database, 'users');
  // The same query is repeated after the promotion, so this refusal proves that the script made
  // the difference.
  expect(await outcome(firestore.getDocs(users))).toBe('permission-denied');
  const impostor = cloud.open();
  const other = firestore.doc(impostor.database, 'users', (await register(impostor)).uid);
  // The second account writes the first one's address into its own user document. The script must
  // still promote only the account that really has the address.
  await firestore.updateDoc(other, { email });

  const script = fileURLToPath(new URL('../superadmin.mjs', import.meta.url));
  const run = (address: string) =>
    promisify(execFile)(process.execPath, [script, address], {
      env: { VELDO_USER_DATA: join(cloud.folder, '..') },
    });
  // Upper case shows that the script ignores case in addresses.
  await run(email.toUpperCase());
  // Reads from the server, since a cached document could still hold the old role.
  expect((await firestore.getDocFromServer(own)).get('role')).toBe('superadmin');
  expect((await firestore.getDocFromServer(other)).get('role')).toBe('admin');
  // The client has not signed in again, so the new role applies to its existing session.
  expect(await outcome(firestore.getDocs(users))).toBe('done');
  // A failing exit code rejects the promise, with the script's error output in the message.
  await expect(run('nobody@example.org')).rejects.toThrow(
    'no account has the address "nobody@example.org"',
  );
});
