/*
 * Uses the program as a signed-in person and reads both logs through a second client, whose
 * account is made a super administrator so that it may read them. The reader has its own session,
 * so the person's sign-ins stay the events under test. The steps run in one sequence because later
 * checks compare the whole log, including what earlier steps left in it.
 */
import { expect, onTestFinished, test } from 'vitest';
import type { CloudConfiguration } from '#cloud/server/start';
import { firestore, openClient } from '#cloud/server/testing/client';
import { register } from '#cloud/server/testing/cloud';
import { logOut, startSignedIn, waitForView } from '../support/fixture';
import { makeSuperadmin } from '../support/person';

test('each sign-in and each created or opened guide is logged once', async () => {
  const { program, page, person, openGuide } = await startSignedIn({
    guides: [{ title: 'Print' }],
    // A page cannot reload itself, but the default menu can.
    env: { VELDO_DEFAULT_MENUS: '1' },
  });
  const reader = openClient(await page.evaluate<CloudConfiguration>('veldoConfiguration'));
  onTestFinished(() => reader.close());
  const { email } = await register(reader);
  await makeSuperadmin(email, program.userData);
  // Returns the whole log, oldest first, so an expected array can list the events in the order
  // they happened.
  async function read(log: string) {
    const entries = firestore.collection(reader.database, log);
    const { docs } = await firestore.getDocs(
      firestore.query(entries, firestore.orderBy('timestamp')),
    );
    return docs.map((entry) => entry.data());
  }
  // The patterns stand for values that differ between entries, so this one object also matches the
  // second sign-in. The time must be 23 characters and a Z, as in 2025-01-01T12:00:00.000Z.
  const access = {
    userId: person.uid,
    email: person.email,
    role: 'user',
    username: 'Ann',
    version: expect.stringMatching(/^\d+\.\d+\.\d+/),
    timestamp: expect.stringMatching(/^.{23}Z$/),
  };
  await expect.poll(() => read('access_logs')).toEqual([access]);

  // The wait for the load begins before the keys are pressed, or a quick reload could be missed.
  await Promise.all([page.waitForEvent('load'), program.press('ctrl+r')]);
  await waitForView(page, 'library');
  await program.chooseInTray('Nuevo');
  await program.click(page.getByRole('button', { name: 'Blank Document' }));
  await waitForView(page, 'viewer');
  await program.click(page.getByRole('button', { name: 'Back to Library' }));
  await openGuide('Print');
  const user = await firestore.getDoc(firestore.doc(reader.database, 'users', person.uid));
  const usage = {
    userId: person.uid,
    adminId: user.get('createdBy'),
    timestamp: expect.any(firestore.Timestamp),
  };
  // The array must have exactly these two entries, so showing the new document in the viewer does
  // not count as viewing a guide.
  await expect
    .poll(() => read('usageLogs'))
    .toMatchObject([
      { ...usage, action: 'guide_created', guideTitle: 'Untitled Guide' },
      { ...usage, action: 'guide_viewed', guideId: 'guide_1', guideTitle: 'Print' },
    ]);
  // Writes arrive in order, so an access logged at the reload would be there by now.
  expect(await read('access_logs')).toEqual([access]);

  await logOut(program, page);
  await waitForView(page, 'auth');
  await person.signIn();
  await expect.poll(() => read('access_logs')).toEqual([access, access]);
});
