/*
 * Checks undo as a three-way merge: the difference from the changed guide back to the base is
 * applied to a guide that was edited again. Only the undone change may disappear; later edits
 * stay.
 */
import { expect, test } from 'vitest';
import type { Guide } from './guide';
import { rebaseGuide } from './rebase';
import { sampleFrame, sampleGuide, samplePicture } from './testing/sample-guide';

/**
 * The id is the first letter and the title the whole text, so "a2" is step "a" with a new title.
 */
const steps = (...ids: string[]) =>
  ids.map((id) => ({ id: id.slice(0, 1), title: id, description: '' }));
const base = sampleGuide({
  title: 'Old',
  steps: steps('a', 'b'),
  tags: ['x'],
  frames: [],
  renderedFrames: [],
});
const frame = sampleFrame(samplePicture('frame'));

type Fields = Partial<Guide>;

// Each row gives the change to undo, the later edit and the fields expected afterwards. In the
// move row, b2, a, c becomes a, b2, c: the order goes back, but the new title and step stay.
test.each<[string, Fields, Fields, Fields]>([
  [
    'a field, but not a later edit of another',
    { title: 'New' },
    { description: 'd' },
    { title: 'Old', description: 'd' },
  ],
  ['no field that was edited again', { title: 'New' }, { title: 'Newer' }, { title: 'Newer' }],
  [
    'an added step',
    { steps: steps('a', 'b', 'c') },
    { steps: steps('a2', 'b', 'c') },
    { steps: steps('a2', 'b') },
  ],
  [
    'a deleted step',
    { steps: steps('b') },
    { steps: steps('b', 'c') },
    { steps: steps('a', 'b', 'c') },
  ],
  [
    'a changed step that has moved',
    { steps: steps('a2', 'b') },
    { steps: steps('b', 'a2') },
    { steps: steps('b', 'a') },
  ],
  [
    'a move, but not a later edit of a step',
    { steps: steps('b', 'a') },
    { steps: steps('b2', 'a', 'c') },
    { steps: steps('a', 'b2', 'c') },
  ],
  ['an added tag', { tags: ['x', 'y'] }, { tags: ['x', 'y', 'z'] }, { tags: ['x', 'z'] }],
  [
    'no frame, since a later one keeps its index',
    { frames: [frame] },
    { frames: [frame, frame] },
    { frames: [frame, frame] },
  ],
])('undoing takes back %s', (_what, change, laterEdit, expected) => {
  // The later edit is laid over the changed guide, so fields it does not name still hold the
  // change.
  const changed = { ...base, ...change };
  expect(rebaseGuide(changed, base, { ...changed, ...laterEdit })).toMatchObject(expected);
});
