/*
 * Runs the real storage client against one embedded cloud that all tests here share, and checks
 * tokens, rules and the port. Each signed-in admin is a new account whose uid is part of its
 * paths, so the tests don't meet in the same files. The last test starts further clouds in a
 * subfolder, which disappears with the shared cloud's folder.
 */
import { readdirSync } from 'node:fs';
import { createServer } from 'node:net';
import { join } from 'node:path';
import { afterAll, expect, onTestFinished, test, vi } from 'vitest';
import { startCloud } from '../start';
import { openStorage, outcome, storage } from '../testing/client';
import { register, startTestCloud } from '../testing/cloud';

const { deleteObject, getDownloadURL, listAll, ref, uploadBytes } = storage;

const cloud = await startTestCloud();
afterAll(() => cloud.close());

/** Holds what looks like the end of a multipart body. */
const bytes = Buffer.from('\u00ff\0\r\n\r\n--\r\n--', 'latin1');
const png = { contentType: 'image/png' };

async function signedInAdmin() {
  const client = cloud.open();
  const { uid } = await register(client);
  // The account signed in before its user document was written, so this forces a token issued
  // after the document exists.
  await client.accounts.currentUser?.getIdToken(true);
  return { uid, files: openStorage(client, cloud.configuration) };
}

test('a download URL needs only its token, and dies when the file is replaced', async () => {
  const { uid, files } = await signedInAdmin();
  const file = ref(files, `kb-public/${uid}/assets/favicon.png`);
  const { metadata } = await uploadBytes(file, bytes, png);
  const url = await getDownloadURL(file);
  const response = await fetch(url);
  expect(metadata.size).toBe(bytes.length);
  expect(Buffer.from(await response.arrayBuffer())).toEqual(bytes);
  expect(response.headers.get('content-security-policy')).toMatch(/^sandbox;/);
  // A plain fetch carries no credentials, so without the token the rules refuse it.
  expect((await fetch(url.replace(/&token=.*/, ''))).status).toBe(403);

  await uploadBytes(file, bytes, png);
  // The second upload drew a new token. The old one no longer matches, and the request falls back
  // to the rules.
  expect((await fetch(url)).status).toBe(403);
  expect((await fetch(await getDownloadURL(file))).status).toBe(200);
  // Saving removes the replaced bytes from the disk. The count of one holds only while no earlier
  // test has uploaded to the shared cloud.
  expect(readdirSync(join(cloud.folder, 'files'))).toHaveLength(1);
});

test('the rules are enforced', async () => {
  const [owner, rival] = await Promise.all([signedInAdmin(), signedInAdmin()]);
  const folder = `kb-public/${owner.uid}`;
  await uploadBytes(ref(owner.files, `${folder}/a.png`), bytes, png);
  const refused = [
    getDownloadURL(ref(rival.files, `${folder}/a.png`)),
    uploadBytes(ref(rival.files, `${folder}/b.png`), bytes, png),
    uploadBytes(ref(owner.files, `${folder}/a.png`), bytes, png),
    uploadBytes(ref(owner.files, `${folder}/c.html`), bytes, { contentType: 'text/html' }),
    listAll(ref(owner.files, folder)),
    deleteObject(ref(owner.files, `${folder}/a.png`)),
  ];
  // Each refusal is turned into its error code first, so one rejection doesn't hide the results of
  // the others.
  expect(await Promise.all(refused.map(outcome))).toEqual(
    refused.map(() => 'storage/unauthorized'),
  );
});

test('files keep their port; while it is taken, the cloud runs without them', async () => {
  const folder = join(cloud.folder, 'restarted');
  const log = vi.fn();
  const portOfRun = async () => {
    const run = await startCloud({ folder, log });
    await run.close();
    return run.configuration.embedded.storage;
  };
  const port = await portOfRun();
  const squatter = createServer();
  onTestFinished(() => void squatter.close());
  await new Promise<void>((resolve) => squatter.listen(port, '127.0.0.1', resolve));

  expect(await portOfRun()).toBeUndefined();
  // Exactly one message also proves that the first run, with its port free, logged nothing.
  expect(log).toHaveBeenCalledExactlyOnceWith(expect.stringContaining(`port ${port} is taken`));
  // The port must be free before the third run, so the test waits for the server to finish
  // closing.
  await new Promise((resolve) => squatter.close(resolve));
  expect(await portOfRun()).toBe(port);
});
