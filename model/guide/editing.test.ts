/*
 * Checks the rules behind editing a guide: what counts as a change, how tags are spelled, how
 * embedded guides are counted and read, which texts an edit box clears, and what a switch does
 * when it was never set. The tests share the bare `step` and vary it by spreading. Guides embed
 * each other in circles in two of them, so these would not end if a cycle were followed.
 */
import { expect, test } from 'vitest';
import { hasSameContent } from './content';
import type { Guide, GuideStep } from './guide';
import { normalizeTags } from './library/tags';
import { withoutDefaults } from './steps/default-texts';
import { guideStepCounts, readWithEmbedded } from './steps/embedded';
import { toggle, toggleSteps } from './switches';
import { sampleFrame, sampleGuide, samplePicture } from './testing/sample-guide';

const step = { id: 's', title: '', description: '' };
/**
 * The steps made here all keep the id "s"; they differ only in the guide that they name.
 */
const embed = (id: string): GuideStep => ({
  ...step,
  stepType: 'embedded_guide',
  embeddedGuideId: id,
});

// The last column tells whether the changed guide still counts as the same. A missing value equals
// `undefined` and `null` but not `false`, so turning off an absent `includeIndex` is a change.
// Arrays are compared by position, so the same tags in another order differ too.
test.each<[string, Partial<Guide>, same: boolean]>([
  ['nothing', {}, true],
  ['equal steps', { steps: [{ ...step, clickPoint: { x: 0.5, y: 0 } }] }, true],
  [
    'members without a value',
    { steps: [{ ...step, clickPoint: { x: 0.5, y: 0 }, frameIndex: null }] },
    true,
  ],
  ['a switch that was absent', { includeIndex: undefined }, true],
  [
    'star, folder, language, videos',
    { isFavorite: true, folderId: 'f', language: 'eu', videoFiles: [] },
    true,
  ],
  ['a click elsewhere', { steps: [{ ...step, clickPoint: { x: 0.5, y: 1 } }] }, false],
  ['one more step', { steps: [{ ...step, clickPoint: { x: 0.5, y: 0 } }, step] }, false],
  ['title', { title: 'New' }, false],
  ['description', { description: '<p>New</p>' }, false],
  ['tags', { tags: ['b', 'a'] }, false],
  ['another picture', { renderedFrames: [samplePicture('drawn')] }, false],
  ['a frame', { frames: [sampleFrame(samplePicture('source'))] }, false],
  ['a switch turned off', { includeIndex: false }, false],
  ['hidden description', { descriptionVisible: false }, false],
  ['history in exports', { includeHistoryInExport: true }, false],
])('whether a guide has changed: %s', (_what, change, same) => {
  const guide = sampleGuide({
    steps: [{ ...step, clickPoint: { x: 0.5, y: 0 } }],
    tags: ['a', 'b'],
    renderedFrames: [samplePicture('drawn')],
  });
  // Fields that a row leaves alone are the same objects in both guides, so only the changed ones
  // are compared in depth.
  expect(hasSameContent(guide, { ...guide, ...change })).toBe(same);
});

test('the first spelling of a tag wins', () => {
  const guides = [{ tags: ['Setup'] }, { tags: ['setup', 'Wi-Fi'] }];
  // "SETUP" and "setup" become one tag, in the spelling of the first guide that has it.
  expect(normalizeTags(['SETUP', 'New', 'new', 'setup'], guides)).toEqual(['Setup', 'New', 'new']);
  expect(normalizeTags(undefined, guides)).toEqual([]);
});

test('steps are counted with those of embedded guides, and cycles terminate', () => {
  const a = { id: 'a', steps: [step, embed('b')] };
  const b = {
    id: 'b',
    steps: [step, { ...step, hiddenFromExport: true }, embed('a'), embed('gone')],
  };
  const c = {
    id: 'c',
    steps: [embed('b'), embed('b'), { ...step, stepType: 'embedded_guide' }],
  } as const;
  // Guide a has its own step and the 2 of b, which makes 3. Guide c embeds b twice and counts it
  // twice, and its embedding step that names no guide adds 1: 2 + 2 + 1 = 5. Comparing arrays also
  // fixes the order of the entries, with b before a.
  expect([...guideStepCounts([a, b, c])]).toEqual([
    ['b', 2],
    ['a', 3],
    ['c', 5],
  ]);
});

test('embedded guides are read depth first and once, without missing ones and those of other accounts', async () => {
  const guides: Record<string, string[]> = {
    a: ['b', 'c', 'gone'],
    b: ['d', 'a'],
    c: ['b', 'foreign'],
    d: [],
    foreign: ['d', 'e'],
  };
  // Records each request, so that the test sees the order of reading and any guide that is asked
  // for twice.
  const asked: string[] = [];
  const found = await readWithEmbedded('a', async (id) => {
    asked.push(id);
    const embedded = guides[id];
    const userId = id === 'foreign' ? 'ben' : 'anna';
    return embedded ? sampleGuide({ id, userId, steps: embedded.map(embed) }) : null;
  });
  // The branch of b is finished with d before c is read, and the ways back to a and b cause no
  // second request. The owner of "foreign" is known only once it is read, so it is asked for, but
  // its own embedded guide e is not.
  expect(asked).toEqual(['a', 'b', 'd', 'c', 'foreign', 'gone']);
  expect([...found.keys()]).toEqual(['a', 'b', 'd', 'c']);
});

test('default step texts are cleared for editing', () => {
  const defaults = { titles: ['Click here', 'Right-click here'], description: '<p>Add</p>' };
  // Either default title is recognized, and white space around a text does not matter.
  for (const title of [' Click here ', 'Right-click here'])
    expect(withoutDefaults({ title, description: '<p>Add</p>\n' }, defaults)).toEqual({
      title: '',
      description: '',
    });
  const own = { title: 'Haz clic aquí', description: ' <p>Mine</p>' };
  // A text of the user's own comes back unchanged, with its leading space.
  expect(withoutDefaults(own, defaults)).toEqual(own);
});

test('unset switches use their defaults, and the first step stays a main step', () => {
  // The steps need ids of their own here, because `chosen` selects them by id.
  const guide = sampleGuide({ steps: ['a', 'b', 'c'].map((id) => ({ ...step, id })) });
  // An unset `descriptionVisible` counts as on and an unset `includeIndex` as off, so the first
  // toggle turns them opposite ways.
  expect(toggle(guide, 'descriptionVisible').descriptionVisible).toBe(false);
  expect(toggle(guide, 'includeIndex').includeIndex).toBe(true);
  const chosen = new Set(['a', 'b']);
  const states = (name: 'isNumbered' | 'isSubStep') =>
    toggleSteps(guide, chosen, name).steps.map((changed) => changed[name]);
  // Unset steps count as numbered, so toggling gives false for a and b. Step c was not chosen and
  // stays unset.
  expect(states('isNumbered')).toEqual([false, false, undefined]);
  // Step a was chosen too, but as the first it has no main step above it and stays as it was.
  expect(states('isSubStep')).toEqual([undefined, true, undefined]);
});
