/*
 * Checks the picture list through short strings: `list` makes one frame for each letter, and
 * `read` gives back the letters in order with the shown index, so "bcad 1" means that c is shown.
 */
import { expect, test } from 'vitest';
import { addFrame, changeFrame, deleteShownFrame, moveFrame, noFrames, showFrame } from './frames';

const list = (names: string, shown: number) =>
  showFrame(
    [...names].reduce(
      (all, description) => addFrame(all, { frame: new Blob(), width: 1, height: 1, description }),
      noFrames,
    ),
    shown,
  );
const read = ({ frames, shown }: ReturnType<typeof list>) =>
  `${frames.map((f) => f.description).join('')} ${shown}`;

test('moving a picture keeps the same one shown', () => {
  // The target index counts after the removal: without a, bcd remains, and a goes in at 2. That
  // gives bcad, where the shown c has slipped from 2 to 1.
  expect(read(moveFrame(list('abcd', 2), 0, 2))).toBe('bcad 1');
  expect(read(moveFrame(list('abcd', 0), 0, 2))).toBe('bcad 2');
  expect(read(moveFrame(list('abcd', 1), 3, 0))).toBe('dabc 2');
});

test('deleting shows the next picture, the last one when there is no next, then none', () => {
  let left = deleteShownFrame(list('abc', 1));
  expect(read(left)).toBe('ac 1');
  left = deleteShownFrame(left);
  expect(read(left)).toBe('a 0');
  expect(read(deleteShownFrame(left))).toBe(' null');
  expect(deleteShownFrame(noFrames)).toEqual(noFrames);
});

test('a change affects one picture, and null removes its mark', () => {
  const changed = changeFrame(list('ab', 0), 1, { description: 'x', clickPoint: null });
  expect(changed.frames.map((f) => [f.description, f.clickPoint])).toEqual([
    ['a', undefined],
    ['x', null],
  ]);
});
