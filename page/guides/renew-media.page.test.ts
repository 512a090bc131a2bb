/*
 * Opens a saved guide, closes the databases it was read through and checks that every copy of it
 * in the hub gets newly read Blobs. The renewal must not look like an edit, and an undo afterwards
 * must not bring the old Blobs back.
 */
import { expect, test, vi } from 'vitest';
import { rebaseGuide } from '#model/guide/rebase';
import { illustratedGuide, samplePicture } from '#model/guide/testing/sample-guide';
import { changeHub, currentHub } from '#page/hub/store';
import { pretendSignIn } from '#page/session/testing/sign-in';
import { changeOpenGuide, handleViewGuide } from './open-guide';
import { renewClosedMedia } from './renew-media';
import { isUnsaved } from './saving';
import { addOrUpdateGuide } from './store';
import { contentsOf } from './testing/contents';

test('when the disk closes the database, the open guide gets its media anew, also after an undo', async () => {
  changeHub({ isFullyAuthenticated: true });
  pretendSignIn('anna');
  const renderedFrames = [samplePicture('picture')];
  const videoFiles = [new File(['video'], 'a.webm', { type: 'video/webm' })];
  await addOrUpdateGuide(illustratedGuide({ renderedFrames, videoFiles }));
  const databases = new Set<IDBDatabase>();
  const { transaction } = IDBDatabase.prototype;
  // The spy collects each connection on which a transaction starts, since the test has no other
  // way to reach them.
  vi.spyOn(IDBDatabase.prototype, 'transaction').mockImplementation(function (
    this: IDBDatabase,
    ...values
  ) {
    databases.add(this);
    return transaction.apply(this, values);
  });
  renewClosedMedia();
  await handleViewGuide({ id: 'guide_1' });
  const { currentGuide: before } = currentHub();
  changeOpenGuide((guide) => ({ ...guide, title: 'Restyled' }));
  const { currentGuide: restyled } = currentHub();
  // A `close()` from script fires no `close` event, so the event is dispatched by hand.
  for (const database of databases) {
    database.close();
    database.dispatchEvent(new Event('close'));
  }

  const picture = () => currentHub().currentGuide?.renderedFrames[0];
  // The first renewal starts 1000 ms after the event, hence the longer timeout.
  await expect.poll(picture, { timeout: 5000 }).not.toBe(before?.renderedFrames[0]);
  const { currentGuide: after, fullyLoadedGuides } = currentHub();
  expect(after?.videoFiles?.[0]).not.toBe(before?.videoFiles?.[0]);
  expect(await contentsOf(after ?? null)).toEqual(['picture', 'picture', 'video']);
  expect(fullyLoadedGuides.get('guide_1')?.renderedFrames[0]).toBe(picture());
  const renewed = picture();
  // Undoes the title as a failed save would. `before` and `restyled` both hold the old Blobs, so
  // the rebase finds no change of picture.
  changeOpenGuide((guide) => (before && restyled ? rebaseGuide(restyled, before, guide) : guide));
  expect(currentHub().currentGuide?.title).toBe(before?.title);
  expect(picture()).toBe(renewed);
  expect(isUnsaved()).toBe(false);
});
