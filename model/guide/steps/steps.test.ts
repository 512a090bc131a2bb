/*
 * Runs the step operations on tiny guides and compares the results with the guides expected.
 * Outlines cover order, levels and numbering, where pictures play no part. A shared guide with one
 * illustrated step covers the frame lists, whose indexes must stay in line with the steps.
 */
import { expect, test, vi } from 'vitest';
import { type Guide, type GuideStep, stepPicture } from '../guide';
import { sampleFrame, sampleGuide, samplePicture } from '../testing/sample-guide';
import { guideIndex, numberEmbeddedSteps, stepNumbers } from './outline';
import { removeStepImage, setStepImage } from './step-images';
import {
  deleteStep,
  deleteSteps,
  duplicateStep,
  insertSteps,
  moveStep,
  switchLevel,
} from './steps';

/** In "A >b ?C -D", ">" marks a sub-step, "?" a hidden step and "-" an unnumbered one. */
function stepsOf(outline: string): GuideStep[] {
  // The last character is the id, so an id in an outline is a single character and the marks come
  // before it.
  return outline.split(' ').map((word) => ({
    id: word.slice(-1),
    title: '',
    description: '',
    isSubStep: word.includes('>'),
    hiddenFromExport: word.includes('?'),
    isNumbered: !word.includes('-'),
  }));
}

// A promoted step loses its ">" in the expected outline. Deleting B alone turns "A B >c >d" into
// "A c >d", but a bulk deletion leaves c as a sub-step, now of A. `new Set('B')` holds the one id
// "B", since a string is iterated by character.
test.for<[string, string, (guide: Guide) => Guide, string]>([
  ['insert first', 'A B', (guide) => insertSteps(guide, undefined, stepsOf('X Y')), 'X Y A B'],
  ['insert after a step', 'A B', (guide) => insertSteps(guide, 'A', stepsOf('X')), 'A X B'],
  ['insert after a deleted step', 'A B', (guide) => insertSteps(guide, 'Z', stepsOf('X')), 'A B X'],
  ['duplicate', 'A >b C', (guide) => duplicateStep(guide, 'b', 'x'), 'A >b >x C'],
  ['delete a main step', 'A B >c >d', (guide) => deleteStep(guide, 'B'), 'A c >d'],
  ['delete a sub-step', 'A >b >c', (guide) => deleteStep(guide, 'b'), 'A >c'],
  ['delete a deleted step', 'A >b', (guide) => deleteStep(guide, 'Z'), 'A >b'],
  ['bulk-delete a main step', 'A B >c', (guide) => deleteSteps(guide, new Set('B')), 'A >c'],
  ['bulk-delete the first step', 'A >b >c', (guide) => deleteSteps(guide, new Set('A')), 'b >c'],
  ['move down', 'A B C', (guide) => moveStep(guide, 'A', 1), 'B A C'],
  ['move a sub-step to the top', 'A B >c', (guide) => moveStep(guide, 'c', 0), 'c A B'],
  ['move the first step away', 'A >b C', (guide) => moveStep(guide, 'A', 2), 'b C A'],
  ['indent', 'A B', (guide) => switchLevel(guide, 'B'), 'A >B'],
  ['indent the first step', 'A B', (guide) => switchLevel(guide, 'A'), 'A B'],
  ['outdent the first step', '>a B', (guide) => switchLevel(guide, 'a'), 'a B'],
])('%s: %s', ([, before, operation, after]) => {
  expect(operation(sampleGuide({ steps: stepsOf(before) })).steps).toEqual(stepsOf(after));
});

test.for<[string, string[], string]>([
  ['A >b ?C >d', ['1', '1.1', '', '1.2'], '1.A 1.1b 1.2d'],
  ['A -B >c D >e', ['1', '', '1.1', '2', '2.1'], '1.A 2.D 2.1e'],
  ['>a B ->c >d', ['0.1', '1', '', '1.1'], '1.B 1.1d'],
])('numbers of the cards and of the index: %s', ([outline, cards, index]) => {
  const steps = stepsOf(outline);
  expect([...stepNumbers(steps).values()]).toEqual(cards);
  const entries = guideIndex(steps).flatMap((entry) => [entry, ...entry.subEntries]);
  expect(entries.map(({ numbering, step }) => numbering + step.id).join(' ')).toBe(index);
});

// The unnumbered B gets a bullet and does not advance the count, so c is 4.2 rather than 4.3.
test('an embedded guide is numbered flat, hidden steps too', () => {
  const labels = numberEmbeddedSteps(stepsOf('A -B >c ?D'), '4').map(({ numbering }) => numbering);
  expect(labels).toEqual(['4.1', '•', '4.2', '4.3']);
});

/**
 * Three separate pictures, so that the `toBe` checks can tell a source, its rendering and a new
 * picture apart.
 */
const [source, rendered, added] = [samplePicture('a'), samplePicture('b'), samplePicture('c')];
const plain = { id: 'A', title: '', description: '' };
const clickPoint = { x: 0.1, y: 0.2 };
const illustrated = sampleGuide({
  steps: [{ ...plain, frameIndex: 0, clickPoint, youtubeVideoId: 'abcdefghijk' }],
  frames: [sampleFrame(source)],
  renderedFrames: [rendered],
});

// `toStrictEqual` also fails on a key that is present but undefined, so the video id must really
// be gone from the step. An unknown id must return the very same guide object.
test('a new picture is appended, keeps the click point and ends the video; removing it keeps the frames', () => {
  const replaced = setStepImage(illustrated, 'A', added);
  expect(replaced.steps).toStrictEqual([{ ...plain, frameIndex: 1, clickPoint }]);
  expect(replaced.renderedFrames[1]).toBe(added);
  const removed = removeStepImage(illustrated, 'A');
  expect(removed.steps).toStrictEqual([plain]);
  expect(removed.frames).toHaveLength(1);
  expect(setStepImage(illustrated, 'deleted', added)).toBe(illustrated);
});

test('a duplicate gets its own frame, or none if the frame is missing', () => {
  const copied = duplicateStep(illustrated, 'A', 'B');
  expect(copied.steps.map((step) => step.frameIndex)).toEqual([0, 1]);
  expect(copied.frames[1]?.sourceImage).toBe(source);
  expect(copied.renderedFrames[1]).toBe(rendered);

  // With no frames, index 0 finds nothing and `duplicateStep` logs a warning, which is silenced
  // here. The copy must lose its click point along with the frame index.
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const [, copy] = duplicateStep({ ...illustrated, frames: [] }, 'A', 'B').steps;
  expect([copy?.frameIndex, copy?.clickPoint]).toEqual([undefined, undefined]);
});

// B points at index 1, past the single frame, and that is the index the new picture gets. Unless
// `appendFrame` cleared B's index first, B would show A's picture. The empty rendered list is
// filled up to one entry before the append, so both lists end with two.
test('in a damaged guide, a new picture shows on its own step only', () => {
  const steps = [plain, { ...plain, id: 'B', frameIndex: 1 }];
  const guide = setStepImage({ ...illustrated, steps, renderedFrames: [] }, 'A', added);
  expect(guide.steps.map((step) => stepPicture(guide, step)?.size)).toEqual([1, undefined]);
  expect([guide.frames.length, guide.renderedFrames.length]).toEqual([2, 2]);
});
