/*
 * Checks how the open guide follows its published entry, with a fake subscription in place of the
 * cloud. The first test takes the listener that `watchPublication` registered and calls it by
 * hand, first with a changed entry and then with a missing one. The second checks that no
 * subscription starts for another user's guide.
 */
import { expect, test, vi } from 'vitest';

type Follow = typeof import('#page/outside/cloud/live-documents').subscribeToPublishedGuide;
/**
 * Hoisted because the mock factory below uses it while the imports are being resolved.
 */
const cloud = vi.hoisted(() => ({ subscribeToPublishedGuide: vi.fn<Follow>(), stop: vi.fn() }));
vi.hoisted(() => vi.stubGlobal('navigator', { language: 'en' }));
vi.mock('./store', () => import('./testing/memory-store'));
vi.mock('#page/outside/cloud/live-documents', () => cloud);

import { sampleGuide } from '#model/guide/testing/sample-guide';
import { readEntry } from '#model/knowledge/read-records';
import { changeHub, currentHub } from '#page/hub/store';
import { pretendSignIn } from '#page/session/testing/sign-in';
import { changeOpenGuide, handleViewGuide } from './open-guide';
import { watchPublication } from './publication';
import { emptyDisk, onDisk } from './testing/memory-store';

test('an open guide follows its entry in the knowledge base until that has gone', async () => {
  const guide = sampleGuide({ isPublishedToKB: true, kbIsUnlisted: true, modifiedAt: 'then' });
  cloud.subscribeToPublishedGuide.mockReturnValue(cloud.stop);
  emptyDisk(guide);
  changeHub({ isFullyAuthenticated: true });
  pretendSignIn('anna');
  watchPublication();
  await handleViewGuide(guide);
  expect(cloud.subscribeToPublishedGuide.mock.calls).toEqual([
    ['anna', guide.id, expect.any(Function)],
  ]);
  const [, , next] = cloud.subscribeToPublishedGuide.mock.calls[0] ?? [];

  next?.({ ...readEntry(guide.id, {}, ''), views: 7, isUnlisted: false });
  await expect
    .poll(() => currentHub().currentGuide)
    .toMatchObject({ views: 7, kbIsUnlisted: false });
  // The very same object is still stored: the new view count reached the hub without a write.
  expect(onDisk(guide.id)).toBe(guide);

  changeOpenGuide((now) => ({ ...now, title: 'Unsaved' }));
  // The loss of the entry is written, together with the unsaved title, but without a new date or
  // history entry.
  next?.('missing');
  await expect.poll(() => onDisk(guide.id)?.isPublishedToKB).toBe(false);
  expect(onDisk(guide.id)).toMatchObject({ title: 'Unsaved', modifiedAt: 'then', history: [] });
  expect(currentHub().currentGuide).toMatchObject({ title: 'Unsaved', kbIsUnlisted: false });
  expect(cloud.stop).toHaveBeenCalledOnce();
});

test("a guide left in memory is not looked up in the next user's tenant", () => {
  // Forgets the calls of the test above, which would fail the last expectation.
  cloud.subscribeToPublishedGuide.mockClear();
  pretendSignIn('ben');
  changeHub({ currentGuide: sampleGuide({ userId: 'anna', isPublishedToKB: true }) });
  watchPublication();
  expect(cloud.subscribeToPublishedGuide).not.toHaveBeenCalled();
});
