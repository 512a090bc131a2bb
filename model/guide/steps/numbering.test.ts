/*
 * Checks step numbers for exports against those of `flattenGuide`, which also expands embedded
 * guides. Outlines of a few words become guides, and the numbers that come back are joined into
 * one string, so a row compares order, gaps and values at once.
 */
import { expect, test } from 'vitest';
import type { GuideStep } from '../guide';
import { sampleGuide } from '../testing/sample-guide';
import { flattenGuide, getAllNestedGuides } from './flatten';
import { numberDocumentSteps } from './numbering';

/** One word a step: "sub" a sub-step, "plain" unnumbered, "hidden", and "@B" embeds the guide B. */
function guide(id: string, outline: string) {
  // Marks are found by substring, so they combine: "hidden@C" is a hidden step that embeds C. Ids
  // join the guide's id and the position, as in "A0".
  const steps = outline.split(' ').map((word, index): GuideStep => {
    const embeddedGuideId = word.split('@')[1];
    return {
      id: `${id}${index}`,
      title: word,
      description: '',
      isSubStep: word.includes('sub'),
      isNumbered: word.includes('plain') ? false : undefined,
      hiddenFromExport: word.includes('hidden'),
      ...(embeddedGuideId && { stepType: 'embedded_guide', embeddedGuideId }),
    };
  });
  return sampleGuide({ id, title: `Guide ${id}`, steps });
}

const numbers = (entries: readonly { numbering: string }[]) =>
  entries.map(({ numbering }) => numbering || '-').join(' ');

// The last row is where the two schemes part: after an unnumbered main step, the flattened
// sub-steps restart at 1.1, while documents go on to 1.2.
test.each([
  ['main main sub sub main sub', '1 2 2.1 2.2 3 3.1', '1 2 2.1 2.2 3 3.1'],
  ['sub main', '0.1 1', '0.1 1'],
  ['main hidden hidden-sub sub main', '1 1.1 2', '1 1.1 2'],
  ['main sub plain-sub sub', '1 1.1 - 1.2', '1 1.1 - 1.2'],
  ['main sub plain sub', '1 1.1 - 1.1', '1 1.1 - 1.2'],
])('"%s" is flattened as %s, and numbered in documents as %s', (outline, flat, document) => {
  const start = guide('A', outline);
  expect(numbers(flattenGuide(start, []))).toBe(flat);
  expect(numbers(numberDocumentSteps(start.steps))).toBe(document);
});

const others = [guide('B', 'main sub'), guide('C', '@A @B main')];

test.each([
  ['main @B sub main', '1 2 2.1 2.1.1 2.1 3'],
  ['main @missing main', '1 3'],
  ['main plain@B', '1 - 1.1 1.1.1'],
  ['main sub@B', '1 1.1 1.1.1 1.1.1.1'],
  ['@B @B', '1 1.1 1.1.1 2 2.1 2.1.1'],
  ['@C', '1 1.2 1.2.1 1.2.1.1 1.3'],
])('with embedded guides, "%s" is flattened as %s', (outline, expected) => {
  const start = guide('A', outline);
  expect(numbers(flattenGuide(start, [start, ...others]))).toBe(expected);
});

test('an embedded guide gives a title entry, and its steps name it as their guide', () => {
  expect(flattenGuide(guide('A', '@B'), others)).toMatchObject([
    { step: { id: 'A0', title: 'Guide B' }, guide: { id: 'B' }, level: 0, isEmbeddedTitle: true },
    { step: { id: 'B0' }, guide: { id: 'B' }, level: 1 },
    { step: { id: 'B1' }, guide: { id: 'B' }, level: 2 },
  ]);
});

test('nested guides are found depth first, behind hidden steps too, and once in a cycle', () => {
  const start = guide('A', 'hidden@C @missing @B');
  expect([...getAllNestedGuides(start, [start, ...others]).keys()]).toEqual(['A', 'C', 'B']);
});
