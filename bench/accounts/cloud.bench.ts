/*
 * Starts the cloud server twice on one temporary folder, to compare a fresh start with one that
 * finds data there, and then a third time for two clients of the same account. One client counts a
 * field up to 100, and each round waits for both the other's snapshot and the acknowledgement, so
 * writes never overlap.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { startCloud } from '#cloud/server/start';
import { auth, firestore, openClient } from '#cloud/server/testing/client';
import { loopbackMedian, timeOf, timeRequests } from '../support/bare-work';
import { median, report } from '../support/report';

const WRITE_BYTES = 500;

/** The embedded cloud: its start, and how soon a second client sees what a first one writes. */
export default async function measure(): Promise<void> {
  const folder = mkdtempSync(join(tmpdir(), 'cloud-'));
  const plainStart = {
    name: 'a plain server, up to its first answer',
    value: await timeOf(() => timeRequests([0])),
  };
  // Both rounds share the folder, so the second finds what the first left. The time is reported
  // before closing, which therefore does not count.
  for (const start of ['first start', 'next start']) {
    const startedAt = performance.now();
    const cloud = await startCloud({ folder, log: console.error });
    report(start, performance.now() - startedAt, { yardstick: plainStart });
    await cloud.close();
  }

  const cloud = await startCloud({ folder, log: console.error });
  // A Firestore client shows its own writes to its listeners before the server has them, so the
  // snapshot has to be watched in a separate client.
  const [writer, reader] = [openClient(cloud.configuration), openClient(cloud.configuration)];
  const { user } = await auth.createUserWithEmailAndPassword(
    writer.accounts,
    'bench@example.org',
    'secret1',
  );
  const own = firestore.doc(writer.database, 'users', user.uid);
  await firestore.setDoc(own, { id: user.uid, role: 'admin', count: 0 });
  await auth.signInWithEmailAndPassword(reader.accounts, 'bench@example.org', 'secret1');

  // One listener serves all rounds, and each round swaps in its own callback. Until then, the
  // first snapshot with count 0 goes nowhere.
  let onCount = (_count: number): void => undefined;
  firestore.onSnapshot(firestore.doc(reader.database, own.path), (document) =>
    onCount(document.get('count')),
  );
  const toSnapshot: number[] = [];
  const toAcknowledgement: number[] = [];
  for (let count = 1; count <= 100; count++) {
    const startedAt = performance.now();
    // Set before the write, so that a quick snapshot is not missed. Comparing with count keeps an
    // older value from ending the round.
    const arrival = new Promise<void>((resolve) => {
      onCount = (newest) => newest === count && resolve();
    });
    // Left running while the snapshot is awaited, since either of the two may come first.
    const written = firestore
      .updateDoc(own, { count })
      .then(() => toAcknowledgement.push(performance.now() - startedAt));
    await arrival;
    toSnapshot.push(performance.now() - startedAt);
    await written;
  }
  const yardstick = await loopbackMedian(WRITE_BYTES, 100);
  report('write to acknowledgement, median of 100', median(toAcknowledgement), { yardstick });
  report("write to a second client's snapshot, median of 100", median(toSnapshot), { yardstick });
  await Promise.all([writer.close(), reader.close()]);
  await cloud.close();
  rmSync(folder, { recursive: true });
}
