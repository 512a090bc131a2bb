/*
 * Checks the queries behind the usage and access logs on a cloud shared by all the tests here.
 * Entries come from the page's own logging functions, which writeAt runs with a chosen date, or
 * directly from writeAsOwner. The mocked modules hand the queries the database of `client`, so its
 * current value decides whether a read is allowed. Entries stay in the cloud between tests, which
 * is why the long access log begins in February, after the January entries.
 */
import { dirname } from 'node:path';
import { afterAll, expect, onTestFinished, test, vi } from 'vitest';
import { register, startTestCloud } from '#cloud/server/testing/cloud';
import type { AccessLogEntry, UsageEvent } from '#model/account/logs';
import {
  getAdminStats,
  getGlobalUsage,
  getKbGuideCountForAdmin,
  getUsageForAdmin,
  subscribeToAccessLogs,
} from '#page/outside/cloud/logs/log-queries';
import { addUsageEntry, logUserAccess } from '#page/outside/cloud/logs/logs';
import { writeAsOwner } from '../support/owner';
import { makeSuperadmin } from '../support/person';

// Reading the logs takes a super administrator, whom a page test cannot create. So the page's queries run in Node.
vi.mock('firebase/firestore', async () => (await import('#cloud/server/testing/client')).firestore);
// The lite module calls its count getCount, while the full module used in its place has
// getCountFromServer.
vi.mock('firebase/firestore/lite', async () => {
  const { firestore } = await import('#cloud/server/testing/client');
  return { ...firestore, getCount: firestore.getCountFromServer };
});
vi.mock('#page/outside/cloud/uncached', () => ({ getUncachedDb: () => client.database }));
vi.mock('#page/outside/cloud/client', () => ({
  getFirestoreDb: () => client.database,
  getFirebaseAuth: () => client.accounts,
}));

const cloud = await startTestCloud();
afterAll(() => cloud.close());
const [admin, superadmin] = [cloud.open(), cloud.open()];
const [ann, root] = await Promise.all([register(admin), register(superadmin)]);
await makeSuperadmin(root.email, dirname(cloud.folder));
let client = admin;

/** Writes as the administrator, with the clock at `time`. */
async function writeAt(time: Date, write: () => Promise<void>) {
  client = admin;
  vi.setSystemTime(time);
  // The entry takes its time while this call runs, before the first wait. The real clock can
  // therefore return before the write is awaited, and the connection is not left with a false
  // date.
  const written = write();
  vi.useRealTimers();
  await written;
  client = superadmin;
}

/**
 * Months count from zero, so day(2) is noon on 2 January, local time.
 */
const day = (date: number, hour = 12) => new Date(2025, 0, date, hour);

test('usage is read between inclusive bounds, and created guides are counted once', async () => {
  const events: [number, UsageEvent['action'], string][] = [
    [1, 'guide_created', 'a'],
    [2, 'guide_created', 'a'],
    [3, 'guide_viewed', 'b'],
    [4, 'guide_created', 'c'],
  ];
  for (const [date, action, guideId] of events) {
    const event = { userId: ann.uid, adminId: ann.uid, action, guideId, guideTitle: 'Print' };
    await writeAt(day(date), () => addUsageEntry(event));
  }
  // The bounds fall on the exact moments of the second and third entries, so both appear only if
  // each bound is inclusive.
  const expected = [day(2).toISOString(), day(3).toISOString()];
  for (const read of [getUsageForAdmin(ann.uid, day(2), day(3)), getGlobalUsage(day(2), day(3))]) {
    // ISO strings sort by time, so the comparison does not depend on the order in which the query
    // returns them.
    expect((await read).map((entry) => entry.timestamp).toSorted()).toEqual(expected);
  }
  expect(await getGlobalUsage(day(1), day(4), root.uid)).toEqual([]);
  // Three creations name two guides: a twice and c once.
  expect(await getAdminStats(ann.uid)).toEqual({ guideCount: 2 });
});

test('accesses arrive newest first, through the end of the last day', async () => {
  const event = {
    userId: ann.uid,
    email: ann.email,
    role: 'admin',
    version: '1',
    username: '',
  } as const;
  // The range below ends on day(3, 0), the first moment of 3 January. The entry at 23:00 that day
  // still belongs to it, while midnight on 4 January and noon on 1 January do not.
  for (const time of [day(1), day(2), day(3, 23), day(4, 0)]) {
    await writeAt(time, () => logUserAccess(event));
  }
  let entries: AccessLogEntry[] = [];
  // Subscribing returns the function that ends the subscription, which is handed over to run after
  // the test.
  onTestFinished(subscribeToAccessLogs((latest) => (entries = latest), day(2), day(3, 0)));
  await expect
    .poll(() => entries.map((entry) => new Date(entry.timestamp)))
    .toEqual([day(3, 23), day(2)]);
});

test('a long access log arrives whole, also after a burst of new entries', async () => {
  // Minutes above 59 carry over into hours: index 250 is 04:10 on 1 February. A higher index is
  // thus always later.
  const minute = (index: number) => new Date(2025, 1, 1, 0, index);
  const write = (from: number, length: number) =>
    writeAsOwner(
      cloud.folder,
      Array.from({ length }, (_, index) => [
        `access_logs/${from + index}`,
        { userId: ann.uid, role: 'admin', timestamp: minute(from + index).toISOString() },
      ]),
    );
  // The ids are the numbers in the document paths, as strings. For 250 entries they run from 249
  // down to 0.
  const newestFirst = (length: number) =>
    Array.from({ length }, (_, index) => `${index}`).toReversed();
  await write(0, 250);
  client = superadmin;
  let ids: string[] = [];
  onTestFinished(subscribeToAccessLogs((latest) => (ids = latest.map(({ id }) => id)), minute(0)));
  await expect.poll(() => ids).toEqual(newestFirst(250));
  // The subscription is still open, so these 150 entries must join the 250 it has delivered.
  await write(250, 150);
  await expect.poll(() => ids).toEqual(newestFirst(400));
});

test("a super administrator counts another tenant's published guides", async () => {
  await writeAsOwner(
    cloud.folder,
    ['a', 'b'].map((id) => [`knowledgeBases/${ann.uid}/guides/${id}`, {}]),
  );
  client = superadmin;
  expect(await getKbGuideCountForAdmin(ann.uid)).toBe(2);
  expect(await getKbGuideCountForAdmin(root.uid)).toBe(0);
});

test("a refused read fails a tenant's report, and leaves the other results empty", async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  client = admin;
  await expect(getUsageForAdmin(ann.uid, day(1), day(4))).rejects.toThrow(
    'Failed to fetch usage data.',
  );
  expect(await getGlobalUsage(day(1), day(4))).toEqual([]);
  // The first test gave this administrator two created guides, so zero here comes from the
  // refusal.
  expect(await getAdminStats(ann.uid)).toEqual({ guideCount: 0 });
  expect(await getKbGuideCountForAdmin(root.uid)).toBe(0);
});
