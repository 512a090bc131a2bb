/*
 * Drives the server through the real Firebase client, against one test cloud that all tests here
 * share. Each call of `openCollection` registers a user with a collection of their own, which
 * keeps groups of tests apart. The first group runs twice, once per transport, and its tests share
 * a collection, so they use different document ids. Results are mostly read with the `FromServer`
 * functions, because the client's cache could otherwise answer with its own local writes.
 */
import type { Query } from 'firebase/firestore';
import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import { firestore as fs, outcome } from '../testing/client';
import { register, startTestCloud, type TestCloud } from '../testing/cloud';

let cloud: TestCloud;

beforeAll(async () => {
  cloud = await startTestCloud();
});

afterAll(() => cloud.close());

/** A signed-in client and a collection that belongs to it. */
async function openCollection(settings?: object) {
  const client = cloud.open(settings);
  const { uid } = await register(client);
  const collection = fs.collection(client.database, 'users', uid, 'templates');
  return { client, collection, at: (id: string) => fs.doc(collection, id) };
}

type Items = Awaited<ReturnType<typeof openCollection>>;

describe.each([
  ['over a stream', {}],
  ['over long polling', { experimentalForceLongPolling: true }],
])('documents %s', (_way, settings) => {
  let items: Items;

  beforeAll(async () => {
    items = await openCollection(settings);
  });

  test('values of every type survive a round trip', async () => {
    const { at, client } = items;
    const values = {
      text: 'ä€😀',
      whole: 7,
      part: 1.5,
      nothing: null,
      yes: true,
      list: ['a', { b: [] }],
      map: { 'dotted.name': { deep: 1 } },
      time: fs.Timestamp.fromMillis(1234567890123),
      bytes: fs.Bytes.fromUint8Array(new Uint8Array([0, 255])),
      place: new fs.GeoPoint(43.3, -8.4),
      other: fs.doc(client.database, 'users/someone'),
    };
    await fs.setDoc(at('values'), values);
    const stored = (await fs.getDocFromServer(at('values'))).data();
    // The order of keys counts in JSON text, so this also checks that the fields come back in the
    // order written.
    expect(JSON.stringify(stored)).toBe(JSON.stringify(values));
  });

  test('a merge and an update change the named fields only', async () => {
    const { at } = items;
    await fs.setDoc(at('merged'), { map: { a: 1, b: 2 }, list: [1, 2], text: 'x' });
    // Without `merge`, this would replace the whole document. With it, the map becomes a: 1, b: 2,
    // c: 3, and the other fields stay.
    await fs.setDoc(at('merged'), { map: { c: 3 } }, { merge: true });
    // A dotted key reaches into the map and leaves its other entries alone, so `c` survives. The
    // empty list replaces the old one instead of being merged with it.
    await fs.updateDoc(at('merged'), {
      'map.a': 9,
      'map.b': fs.deleteField(),
      text: fs.deleteField(),
      list: [],
    });
    const stored = await fs.getDocFromServer(at('merged'));
    expect(stored.data()).toEqual({ map: { a: 9, c: 3 }, list: [] });
  });

  test('increments, array transforms and server timestamps are applied', async () => {
    const { at } = items;
    await fs.setDoc(at('sums'), { count: 1, tags: ['a', 'b'] });
    // The count becomes 1 + 4 = 5, and a missing number starts from 0, which gives 2. The union
    // adds only "c", since "b" is there already.
    await fs.updateDoc(at('sums'), {
      count: fs.increment(4),
      missing: fs.increment(2),
      tags: fs.arrayUnion('b', 'c'),
      time: fs.serverTimestamp(),
    });
    await fs.updateDoc(at('sums'), { tags: fs.arrayRemove('a') });
    const { time, ...others } = (await fs.getDocFromServer(at('sums'))).data() ?? {};
    expect(others).toEqual({ count: 5, missing: 2, tags: ['b', 'c'] });
    // The server sets this time, so it is only compared roughly with the test's own clock.
    expect(Math.abs(time.toMillis() - Date.now())).toBeLessThan(5000);
  });

  test('a rejected write changes nothing, and the next one succeeds', async () => {
    const { at, client } = items;
    await fs.setDoc(at('kept'), { count: 1 });
    expect(await outcome(fs.updateDoc(at('missing'), { count: 2 }))).toBe('not-found');
    const batch = fs.writeBatch(client.database);
    // This update is valid by itself. It has to be discarded because the other one in the batch
    // fails, so the count read below is still 1.
    batch.update(at('kept'), { count: 2 });
    batch.update(at('missing'), { count: 2 });
    expect(await outcome(batch.commit())).toBe('not-found');
    expect((await fs.getDocFromServer(at('kept'))).get('count')).toBe(1);
    await fs.updateDoc(at('kept'), { count: 3 });
    expect((await fs.getDocFromServer(at('kept'))).get('count')).toBe(3);
  });

  test('writes queued behind a rejected one are applied exactly once', async () => {
    const { at } = items;
    await fs.setDoc(at('once'), { count: 0 });
    // Not awaited, so that the three increments queue up behind a write that the server will
    // refuse.
    const refused = outcome(fs.updateDoc(at('missing'), { count: 1 }));
    const waiting = [1, 2, 3].map(() => fs.updateDoc(at('once'), { count: fs.increment(1) }));
    await Promise.all(waiting);
    expect(await refused).toBe('not-found');
    // Increments reveal mistakes in resending: a write applied twice would give more than 3, a
    // dropped one less.
    expect((await fs.getDocFromServer(at('once'))).get('count')).toBe(3);
  });

  test('concurrent transactions are serialized', async () => {
    const { at, client } = items;
    await fs.setDoc(at('counter'), { count: 0 });
    const add = () =>
      fs.runTransaction(client.database, async (transaction) => {
        // Both transactions may read 0 here. If both then committed 1, an update would be lost, so
        // one of them has to run again or wait.
        const { count } = (await transaction.get(at('counter'))).data() ?? {};
        transaction.update(at('counter'), { count: count + 1 });
      });
    await Promise.all([add(), add()]);
    // The callback throws before its write is committed, so 99 never arrives and the two additions
    // leave 2.
    const failing = fs.runTransaction(client.database, async (transaction) => {
      transaction.update(at('counter'), { count: 99 });
      throw new Error('Storage limit exceeded.');
    });
    expect(await outcome(failing)).toBe('Storage limit exceeded.');
    expect((await fs.getDocFromServer(at('counter'))).get('count')).toBe(2);
  });

  test('a listener sees its own write at once, then confirmed, then its removal', async () => {
    const { at } = items;
    const seen: [value: unknown, isPending: boolean][] = [];
    // The confirmation of a write changes only metadata, so without this option the listener would
    // not be told of it.
    const stop = fs.onSnapshot(at('followed'), { includeMetadataChanges: true }, (document) => {
      seen.push([document.get('value'), document.metadata.hasPendingWrites]);
    });
    // The first snapshot, of the absent document, must arrive before the write, or it might be
    // missing from the list.
    await expect.poll(() => seen).toHaveLength(1);
    await fs.setDoc(at('followed'), { value: 1 });
    // The write adds two entries: the local one, still pending, and the confirmed one.
    await expect.poll(() => seen).toHaveLength(3);
    await fs.deleteDoc(at('followed'));
    await expect.poll(() => seen).toHaveLength(4);
    stop();
    expect(seen).toEqual([
      [undefined, false],
      [1, true],
      [1, false],
      [undefined, false],
    ]);
  });

  test("a live query with a limit reflects another client's writes", async () => {
    const { at, collection, client } = items;
    const other = cloud.open();
    // The second client acts as the same user, because the collection belongs to that user. It has
    // its own connection, so its writes can reach the listener only through the server.
    await other.accounts.updateCurrentUser(client.accounts.currentUser);
    // The document "values" from the first test also has a `place`, but geo points sort after
    // numbers, so "p2" and "p3" push it out of the limit.
    const top = fs.query(collection, fs.orderBy('place'), fs.limit(2));
    const seen: string[] = [];
    const stop = fs.onSnapshot(top, ({ docs }) => {
      seen.push(docs.map(({ id }) => id).join(' '));
    });
    const write = (id: string, data: object) =>
      fs.setDoc(fs.doc(other.database, at(id).path), data);
    // Looks at the latest snapshot only, since intermediate ones may come and go before the
    // expected one.
    const expectShown = (ids: string) => expect.poll(() => seen.at(-1)).toBe(ids);
    await write('p2', { place: 2 });
    await write('p3', { place: 3 });
    await expectShown('p2 p3');
    await write('p1', { place: 1 });
    await expectShown('p1 p2');
    // This frees a place within the limit, so "p3", which "p1" had pushed out, has to return.
    await fs.deleteDoc(fs.doc(other.database, at('p2').path));
    await expectShown('p1 p3');
    // The document stays in the result but moves from 1 to 9, behind "p3" at 3.
    await write('p1', { place: 9 });
    await expectShown('p3 p1');
    stop();
  });
});

test('queries filter, sort, limit, count and add up', async () => {
  const { collection, client, at } = await openCollection();
  const batch = fs.writeBatch(client.database);
  // Creates i00 to i19, where the id tells the number: i18 has n = 18 and is even. Times are one
  // second apart, so i03 is at 3000 ms.
  for (let i = 0; i < 20; i++)
    batch.set(at(`i${String(i).padStart(2, '0')}`), {
      n: i,
      kind: i % 2 ? 'odd' : 'even',
      tags: i < 3 ? ['first', `t${i}`] : [],
      time: new Date(i * 1000),
    });
  // Has null as its number and no tags or time, to show which filters leave out null and absent
  // fields.
  batch.set(at('other'), { kind: 'none', n: null });
  await batch.commit();

  const { where, orderBy, limit, startAfter, startAt, endBefore, endAt } = fs;
  // Serves as a cursor below: a query can start after a document as well as after a plain value.
  const third = await fs.getDoc(at('i03'));
  // Expected ids are in result order, so sorting is checked too. Null sorts before numbers, so the
  // last two in descending order are "i00" and "other". Sorting by a field that no document has
  // finds nothing, because documents without the field are left out.
  const cases: [Query, ids: string][] = [
    [
      fs.query(collection, where('kind', '==', 'even'), orderBy('n', 'desc'), limit(3)),
      'i18 i16 i14',
    ],
    [fs.query(collection, where('n', 'in', [7, 8])), 'i07 i08'],
    [fs.query(collection, where('n', '>', 17)), 'i18 i19'],
    [fs.query(collection, where('n', '==', null)), 'other'],
    [
      fs.query(collection, where('time', '>=', new Date(3000)), where('time', '<', new Date(5000))),
      'i03 i04',
    ],
    [fs.query(collection, where('tags', 'array-contains', 'first')), 'i00 i01 i02'],
    [fs.query(collection, where('tags', 'array-contains-any', ['t1', 't2'])), 'i01 i02'],
    [fs.query(collection, where('kind', '!=', 'odd'), where('n', '>', 16)), 'i18'],
    [fs.query(collection, where('kind', 'not-in', ['odd', 'even'])), 'other'],
    [fs.query(collection, fs.or(where('n', '==', 3), where('n', '==', 12))), 'i03 i12'],
    [fs.query(collection, orderBy('n'), startAfter(17)), 'i18 i19'],
    [fs.query(collection, orderBy('n'), startAfter(third), limit(2)), 'i04 i05'],
    [fs.query(collection, orderBy('n'), startAt(3), endBefore(5)), 'i03 i04'],
    [fs.query(collection, orderBy('n', 'desc'), startAt(1), endAt(0)), 'i01 i00'],
    [fs.query(collection, orderBy('n', 'desc'), fs.limitToLast(2)), 'i00 other'],
    [fs.query(collection, orderBy('missing')), ''],
  ];
  for (const [query, ids] of cases) {
    const { docs } = await fs.getDocsFromServer(query);
    expect(docs.map(({ id }) => id).join(' ')).toBe(ids);
  }
  const odd = fs.query(collection, where('kind', '==', 'odd'));
  expect((await fs.getCountFromServer(odd)).data()).toEqual({ count: 10 });
  // Of the two documents without a number, one has null and one a text.
  await fs.setDoc(at('text'), { n: '1000' });
  // The numbers 0 to 19 add up to 190. Null and the text "1000" are skipped, and a field that no
  // document has adds up to 0.
  const sums = { whole: fs.sum('n'), none: fs.sum('missing') };
  expect((await fs.getAggregateFromServer(collection, sums)).data()).toEqual({
    whole: 190,
    none: 0,
  });
});

test('documents are limited to 1 MiB and requests to 10 MiB', async () => {
  const { client, at } = await openCollection();
  // The four characters take 2 + 3 + 4 + 1 = 10 bytes in UTF-8, so this is 1,000,000 bytes, just
  // below the limit of 1,048,576.
  const text = 'ä€😀x'.repeat(100_000);
  await fs.setDoc(at('large'), { text });
  // Comparing first keeps a failure from printing the whole text.
  expect((await fs.getDocFromServer(at('large'))).get('text') === text).toBe(true);
  // The text alone fills 1 MiB, so the rest of the document takes it over the limit.
  const tooLarge = fs.setDoc(at('large'), { text: 'x'.repeat(1_048_576) });
  expect(await outcome(tooLarge)).toBe('invalid-argument');

  // Each part is below the document limit, but eleven of them make 11,000,000 bytes, more than the
  // 10,485,760 allowed per request. Ten would still fit.
  const parts = Array.from({ length: 11 }, (_, i) => at(`part${i}`));
  const million = { text: 'x'.repeat(1_000_000) };
  const batch = fs.writeBatch(client.database);
  for (const part of parts) batch.set(part, million);
  expect(await outcome(batch.commit())).toBe('invalid-argument');
  const transaction = fs.runTransaction(client.database, async (writer) => {
    for (const part of parts) writer.set(part, million);
  });
  expect(await outcome(transaction)).toBe('invalid-argument');
  // The first part would have fitted, so its absence shows that nothing of the refused requests
  // was stored.
  expect((await fs.getDocFromServer(at('part0'))).exists()).toBe(false);
});
