/*
 * Runs the knowledge base functions in a browser page against the test cloud, with only the
 * embedding call replaced. Each test registers its own tenant through newTenant, whose
 * administrator stays signed in, so tests share no stored data. They do share the page's Firestore
 * client and global fetch, which is why a test that disturbs either restores it through
 * onTestFinished. Results are mostly checked by reading back what was stored.
 */
import {
  disableNetwork,
  enableNetwork,
  getDocFromServer,
  updateDoc,
  writeBatch,
} from 'firebase/firestore';
import { beforeAll, expect, onTestFinished, test, vi } from 'vitest';
import { sampleGuide } from '#model/guide/testing/sample-guide';
import { DEFAULT_STORAGE_LIMIT, StorageLimitError } from '#model/knowledge/quota';
import { generateEmbedding } from '../../ai';
import { newAddress, useTestCloud } from '../../testing/cloud';
import { loginUser } from '../accounts/accounts';
import { adminCreateUserAndAuth } from '../accounts/registration';
import { userReference } from '../accounts/user-documents';
import { getFirestoreDb } from '../client';
import { getKBBranding, saveDefaultKBLook, saveKBConfiguration } from './branding';
import { addKBCategory, deleteKBCategory, getKBCategories } from './categories';
import {
  bulkUpdateKBGuidesCategory,
  getKBGuideById,
  getKBGuides,
  hasKBContent,
  updateKBGuideProperty,
} from './entries';
import { uploadKBAsset, uploadKBImage } from './files';
import { removeGuideFromKB } from './publishing';
import { entryReference } from './references';
import {
  leaveFree,
  newTenant,
  password,
  publish,
  signedInUid,
  storageUsed,
} from './testing/tenant';
import { getUserNames } from './user-names';

// The fixed vector makes the stored embedding predictable, and the mock records the text it was
// given.
vi.mock('../../ai', () => ({ generateEmbedding: vi.fn(async () => [0.5]) }));
beforeAll(useTestCloud);

/**
 * The storage in use is kept twice, in the knowledge base document and in the owner's user
 * document. Reading from the server keeps a cached value from hiding a missed write.
 */
const ownersCopy = async (tenant: string): Promise<unknown> =>
  (await getDocFromServer(userReference(tenant))).get('kbStorageUsed');

/**
 * A canvas that was never drawn on is fully transparent, and toDataURL gives PNG by default, which
 * keeps the transparency.
 */
function transparentPicture(): string {
  return Object.assign(document.createElement('canvas'), { width: 30, height: 20 }).toDataURL();
}

test('publishing again replaces the size and keeps the counters; a removal frees it', async () => {
  const tenant = await newTenant();
  const steps = [{ id: 's', title: 'Pay', description: '<p>Now &amp; <b>here</b></p>' }];
  await publish(tenant, 'a', {
    guide: sampleGuide({ id: 'a', title: 'A', description: '', steps }),
  });
  // The empty description still takes its place between the blank lines. The step's HTML is
  // reduced to text, so its tags vanish and &amp; becomes &.
  expect(generateEmbedding).toHaveBeenLastCalledWith('A\n\n\n\nPay\nNow & here');
  // Gives the entry a counter that differs from that of a new one, so that a reset by the next
  // publication would show.
  await updateDoc(entryReference(tenant, 'a'), { views: 7 });

  // The first publication counted 100 bytes. Replacing it must give 30, not 130.
  await publish(tenant, 'a', { sizeInBytes: 30 });
  expect(await getKBGuideById(tenant, 'a')).toMatchObject({
    views: 7,
    totalVotes: 0,
    embedding: [0.5],
    uploadedByName: 'Unknown',
  });
  expect([await storageUsed(tenant), await ownersCopy(tenant)]).toEqual([30, 30]);

  await removeGuideFromKB(tenant, 'a');
  // The second removal finds no entry. Subtracting its size again would take the total from 0 to
  // -30.
  await removeGuideFromKB(tenant, 'a');
  expect([await storageUsed(tenant), await ownersCopy(tenant)]).toEqual([0, 0]);
  expect(await hasKBContent(tenant)).toBe(false);
});

test('offline, a removal fails at once instead of trying for a minute', async () => {
  const tenant = await newTenant();
  await publish(tenant, 'a');
  const { fetch } = globalThis;
  const failing = vi.spyOn(globalThis, 'fetch').mockImplementation(async (input, init) => {
    // Only batchGet requests fail, the ones by which a transaction reads its documents. Everything
    // else still reaches the test cloud, so the entry can be checked afterwards.
    if (String(input).includes(':batchGet')) throw new TypeError('Failed to fetch');
    return fetch(input, init);
  });
  onTestFinished(() => failing.mockRestore());
  await expect(removeGuideFromKB(tenant, 'a')).rejects.toThrow('Failed to fetch');
  expect(await getKBGuideById(tenant, 'a')).toBeDefined();
});

test('a portal without settings can be read before the main client has its connection back', async () => {
  const tenant = await newTenant();
  await disableNetwork(getFirestoreDb());
  // The client is shared by the whole page, so later tests would stay offline without this.
  onTestFinished(() => enableNetwork(getFirestoreDb()));
  expect(await getKBBranding(tenant)).toBeUndefined();
});

test('a publication keeps what was changed in the entry since its choices were made, and revives nothing', async () => {
  const tenant = await newTenant();
  const sales = { categoryId: 'sales', subcategoryId: null };
  await publish(tenant, 'a');
  const before = await getKBGuideById(tenant, 'a');
  await updateKBGuideProperty(tenant, 'a', { isUnlisted: true });
  // The caller still passes isUnlisted as false, the same as in the earlier state, so it made no
  // choice there and the stored true stays. Its category differs from the earlier null, so that
  // one is written.
  await publish(tenant, 'a', { ...sales, before });
  expect(await getKBGuideById(tenant, 'a')).toMatchObject({ ...sales, isUnlisted: true });

  const hidden = await getKBGuideById(tenant, 'a');
  await bulkUpdateKBGuidesCategory(tenant, ['a'], 'billing', 'tax');
  // Now the roles are swapped: sales equals the earlier state, so the move to billing stays, while
  // isUnlisted goes from true to false by the caller's choice.
  const written = await publish(tenant, 'a', { ...sales, isUnlisted: false, before: hidden });
  const moved = { categoryId: 'billing', subcategoryId: 'tax', isUnlisted: false };
  expect(written).toMatchObject(moved);
  expect(await getKBGuideById(tenant, 'a')).toMatchObject(moved);

  await removeGuideFromKB(tenant, 'a');
  // The earlier state shows that an entry existed. Since it is gone, publishing must fail rather
  // than create it again.
  await expect(publish(tenant, 'a', { before })).rejects.toThrow('has been removed');
  expect(await hasKBContent(tenant)).toBe(false);
});

test('of two simultaneous publications only one gets a quota that fits exactly one', async () => {
  const tenant = await newTenant();
  await leaveFree(tenant, 100);
  // Each publication takes 100 bytes and exactly 100 are free, so the second to commit must see
  // the first one's total. Which of them loses is left open.
  const results = await Promise.allSettled([publish(tenant, 'a'), publish(tenant, 'b')]);
  const refusals = results.flatMap((result) =>
    result.status === 'rejected' ? [result.reason] : [],
  );
  expect(refusals).toEqual([expect.any(StorageLimitError)]);
  expect(await storageUsed(tenant)).toBe(DEFAULT_STORAGE_LIMIT);
  expect(await getKBGuides(tenant)).toHaveLength(1);
});

test('a long list of entries is complete, and in the order of their times', async () => {
  const tenant = await newTenant();
  const count = 100;
  const batch = writeBatch(getFirestoreDb());
  // As 7 and 100 share no factor, every id from 0 to 99 occurs once, but out of step with the
  // times: index 1 gets id 7 and index 15 gets id 5. Order by id therefore cannot pass for order
  // by time.
  for (let index = 0; index < count; index++)
    batch.set(entryReference(tenant, `${(index * 7) % count}`), {
      modifiedAt: new Date(index).toISOString(),
    });
  await batch.commit();
  const newestFirst = Array.from({ length: count }, (_, index) =>
    new Date(count - 1 - index).toISOString(),
  );
  expect((await getKBGuides(tenant)).map((entry) => entry.modifiedAt)).toEqual(newestFirst);
});

test("a tenant's user publishes and removes without access to the owner's document", async () => {
  const tenant = await newTenant();
  const email = newAddress();
  await adminCreateUserAndAuth(tenant, { name: 'Ben', email, password });
  // Read while the owner is still signed in, who may see both names. From the login below on,
  // everything runs as Ben.
  expect([...(await getUserNames(tenant)).values()]).toEqual(['Ann', 'Ben']);
  await loginUser(email, password);

  await saveDefaultKBLook(tenant, {});
  // Repeated because the second call meets what the first one stored.
  await saveDefaultKBLook(tenant, {});
  await uploadKBImage(tenant, transparentPicture());
  await publish(tenant, 'a');
  await publish(tenant, 'a', { sizeInBytes: 40 });
  expect(await storageUsed(tenant)).toBe(40);
  await removeGuideFromKB(tenant, 'a', signedInUid());
  expect(await storageUsed(tenant)).toBe(0);
  // Ben cannot read the owner's document, so getUserNames falls back to Admin, and the list of
  // created users adds nothing.
  expect([...(await getUserNames(tenant))]).toEqual([[tenant, 'Admin']]);
});

test("the owner's look does not overwrite that of a chosen template", async () => {
  const tenant = await newTenant();
  await saveDefaultKBLook(tenant, { name: 'Ann' });
  expect(await getKBBranding(tenant)).toEqual({ name: 'Ann' });
  await saveKBConfiguration(tenant, { kbTemplateId: 't', name: 'Firm', logo: undefined });
  // Same call as the first, but a template has been chosen in between, so Firm must survive.
  await saveDefaultKBLook(tenant, { name: 'Ann' });
  expect(await getKBBranding(tenant)).toEqual({ kbTemplateId: 't', name: 'Firm' });
});

test('deleting a category takes its subcategories along and its guides out', async () => {
  const tenant = await newTenant();
  const { id: categoryId } = await addKBCategory(tenant, 'Main', null);
  for (const name of ['a', 'b']) {
    const sub = await addKBCategory(tenant, name, categoryId);
    await publish(tenant, name, { categoryId, subcategoryId: sub.id });
  }
  // Removing only the subcategory of a leaves its guide in the main category.
  await deleteKBCategory(tenant, (await getKBGuideById(tenant, 'a'))?.subcategoryId ?? '');
  expect(await getKBGuideById(tenant, 'a')).toMatchObject({ categoryId, subcategoryId: null });

  // Subcategory b still exists here, so the empty list below proves that it went along with its
  // parent.
  await deleteKBCategory(tenant, categoryId);
  const nowhere = { categoryId: null, subcategoryId: null };
  expect(await getKBGuides(tenant)).toMatchObject([nowhere, nowhere]);
  expect(await getKBCategories(tenant)).toEqual([]);
});

test('a new account stores a transparent picture as a white JPEG, and an asset by its extension', async () => {
  const tenant = await newTenant();
  const { url, size } = await uploadKBImage(tenant, transparentPicture());
  const stored = await (await fetch(url)).blob();
  const context = new OffscreenCanvas(1, 1).getContext('2d');
  context?.drawImage(await createImageBitmap(stored), 0, 0);
  // The name holds a 13-digit number and seven base-36 characters; %2F is the encoded slash of the
  // storage path.
  expect(url).toMatch(/%2Fimg_\d{13}_[\da-z]{7}\.jpg\?/);
  expect([stored.type, stored.size]).toEqual(['image/jpeg', size]);
  // JPEG has no transparency, so the picture needs a white ground before encoding. Without one,
  // the transparent pixels would turn black.
  expect([...(context?.getImageData(0, 0, 1, 1).data ?? [])]).toEqual([255, 255, 255, 255]);

  const asset = (name: string) => uploadKBAsset(tenant, new File(['x'], name), 'favicon');
  // Only the part after the last dot counts, with its case kept. A name that ends in a dot has no
  // extension and gets ico.
  expect(await asset('my.logo.PNG')).toContain('assets%2Ffavicon.PNG?');
  expect(await asset('logo.')).toContain('assets%2Ffavicon.ico?');
});

test('offline, categories that were never read are a failure, not an empty list', async () => {
  const tenant = await newTenant();
  await disableNetwork(getFirestoreDb());
  onTestFinished(() => enableNetwork(getFirestoreDb()));
  // With nothing cached, the SDK answers with an empty list, which readRecords turns into this
  // error.
  await expect(getKBCategories(tenant)).rejects.toThrow('Could not connect.');
});
