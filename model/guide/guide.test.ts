/*
 * Checks the rules that keep guide records usable: unique ids, rising version numbers, the
 * completion of old stored records, and the choice of a list thumbnail. Stored records are written
 * as plain literals with strings or small objects for pictures, whereas opened guides come from
 * `sampleGuide` and hold Blobs. Two of the tests guard the same promise from different sides: a
 * picture with a blur over it must not surface without that blur.
 */
import { expect, test } from 'vitest';
import { addHistoryEntry } from './history';
import { listItemOf } from './library/list-item';
import { publicYoutubeHosts } from './steps/youtube-link';
import { sanitizeGuide, storedDetails, storedThumbnail } from './stored-guide';
import { sampleFrame, sampleGuide, samplePicture } from './testing/sample-guide';
import { timeId } from './time-id';

test('ids created in the same millisecond are unique', () => {
  // The differing prefixes show that uniqueness lies in the number itself. A time at or before the
  // last one used gets the next number, so 4000 yields 5002, while 9000 is free and stays as it
  // is.
  const ids = [timeId('a_', 5000), timeId('b_', 5000), timeId('a_', 4000), timeId('a_', 9000)];
  const times = ids.map((id) => Number(id.slice(2)));
  expect(times).toEqual([5000, 5001, 5002, 9000]);
});

test('the next version follows the highest', () => {
  const author = { user: 'anna@example.org', userName: 'Anna' };
  const entry = { version: 7, ...author, timestamp: '', action: 'modified' } as const;
  const versions = (history = sampleGuide().history) =>
    addHistoryEntry(sampleGuide({ history }), author, '').history.map((e) => e.version);
  // The highest version, 7, comes before 2 in the list, so counting on from the last entry would
  // give 3 instead of 8.
  expect([versions(), versions([entry, { ...entry, version: 2 }])]).toEqual([[1], [7, 2, 8]]);
});

test('a legacy record gets missing lists, and its bare pictures become frames', () => {
  const lists = { steps: [], tags: [], frames: [], renderedFrames: [], history: [] };
  const frame = { sourceImage: 'a', annotations: [] };
  expect(sanitizeGuide({})).toEqual(lists);
  expect(sanitizeGuide({ frames: ['a', 'b'] })).toEqual({
    ...lists,
    frames: [frame, { ...frame, sourceImage: 'b' }],
    renderedFrames: ['a', 'b'],
  });
  // A rendered picture that exists is kept, and the bare one does not overwrite it.
  expect(sanitizeGuide({ frames: ['a'], renderedFrames: ['c'] }).renderedFrames).toEqual(['c']);
});

test('frames and rendered frames become equally long, without exposing what a blur hides', () => {
  const box = { id: 1, x: 0, y: 0, width: 9, height: 9, color: '', lineWidth: 0 };
  const blur = { ...box, type: 'blur', blurType: 'gaussian' } as const;
  const frames = [{ sourceImage: 'plain' }, { sourceImage: 'secret', annotations: [blur] }];
  // A frame without annotations can lend its source as the rendered picture. The blurred one
  // cannot, as that would show what the blur covers.
  expect(sanitizeGuide({ frames }).renderedFrames).toEqual(['plain', '']);
  // In the other direction the surplus rendered picture becomes a frame of its own, so that index
  // 1 is valid in both lists.
  expect(sanitizeGuide({ frames: ['a'], renderedFrames: ['b', 'c'] })).toMatchObject({
    frames: [{ sourceImage: 'a' }, { sourceImage: 'c' }],
    renderedFrames: ['b', 'c'],
  });
});

test('thousands of steps without ids get short, unique ones', () => {
  const stored = Array.from({ length: 2500 }, () => ({ id: '' }));
  const { steps } = storedDetails({ id: '', userId: '', createdAt: '', steps: stored });
  expect(new Set(steps.map(({ id }) => id)).size).toBe(2500);
  // The number is the step's position counted from zero, which keeps the last of 2500 ids this
  // short.
  expect(steps.at(-1)?.id).toBe('step_2499');
});

// The first holder of an id keeps it, since other steps must not lose theirs to a repeat. The
// second "a" becomes "a_1", distinct from the "a_" that is already taken.
test('a legacy record gets missing texts and unique step ids', () => {
  const { title, steps } = storedDetails({
    id: '',
    userId: '',
    createdAt: '',
    steps: [{ id: 'a' }, { id: 'a_', title: 'b' }, { id: 'a' }],
  });
  const texts = { title: '', description: '' };
  expect([title, steps]).toEqual([
    '',
    [
      { id: 'a', ...texts },
      { id: 'a_', ...texts, title: 'b' },
      { id: 'a_1', ...texts },
    ],
  ]);
});

test('the list item of an opened guide shows the first step that has a picture', () => {
  const step = { id: 's', title: '', description: '' };
  const [source, rendered] = [samplePicture('source'), samplePicture('rendered')];
  const guide = sampleGuide({
    steps: [step, { ...step, frameIndex: 1 }, { ...step, youtubeVideoId: 'abcdefghijk' }],
    frames: [sampleFrame(source), sampleFrame(source)],
    renderedFrames: [source, rendered],
  });
  expect(listItemOf(guide).thumbnail).toBe(rendered);
  // Without a rendered picture the source may stand in, because this frame has no annotations to
  // lose.
  expect(listItemOf({ ...guide, renderedFrames: [] }).thumbnail).toBe(source);
  // The remaining step has a video but no frame, so the thumbnail is a text that contains the
  // video's id.
  expect(listItemOf({ ...guide, steps: guide.steps.slice(2) }).thumbnail).toContain('abcdefghijk');
});

// Both ways to a thumbnail are covered, from an opened guide and from a stored record. Each gives
// undefined when the rendered picture is missing, rather than falling back to the source under the
// blur.
test('the source of an annotated frame is never a thumbnail', () => {
  const box = { id: 1, x: 0, y: 0, width: 9, height: 9, color: '', lineWidth: 1 };
  const annotations = [{ ...box, type: 'blur', blurType: 'gaussian' }] as const;
  const guide = sampleGuide({
    steps: [{ id: 's', title: '', description: '', frameIndex: 0 }],
    frames: [{ sourceImage: samplePicture('secret'), annotations }],
  });
  expect(listItemOf(guide).thumbnail).toBeUndefined();
  const frames = [{ sourceImage: { media: 'secret' }, annotations }];
  expect(
    storedThumbnail({ ...guide, frames, renderedFrames: [] }, publicYoutubeHosts),
  ).toBeUndefined();
});
