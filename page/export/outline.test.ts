/*
 * Checks how outlineOf numbers an embedded guide and treats a missing one. The outer guide embeds
 * one that does not exist, then one that embeds the outer guide back.
 */
import { expect, test } from 'vitest';
import type { GuideStep } from '#model/guide/guide';
import { sampleGuide } from '#model/guide/testing/sample-guide';
import { outlineOf } from './outline';

function step(fields: Partial<GuideStep> = {}): GuideStep {
  return { id: 'step', title: '', description: '', ...fields };
}

const embed = (embeddedGuideId: string, isNumbered = true) =>
  step({ stepType: 'embedded_guide', embeddedGuideId, isNumbered });

/**
 * Neither the unnumbered nor the hidden step uses up a number, so the last one is the second to
 * count.
 */
const inner = sampleGuide({
  id: 'inner',
  steps: [step(), step({ isNumbered: false }), step({ hiddenFromExport: true }), embed('outer')],
});

test.each([
  { isNumbered: true, prefix: '', numbers: ['2.1', '', '2.2'] },
  { isNumbered: false, prefix: '', numbers: ['1', '', '2'] },
  { isNumbered: false, prefix: '.', numbers: ['.1', '', '.2'] },
] as const)(
  'an embedded guide counts $numbers, and a cycle ends',
  ({ isNumbered, prefix, numbers }) => {
    const outer = sampleGuide({ id: 'outer', steps: [embed('gone'), embed('inner', isNumbered)] });
    const [missing, found] = outlineOf(outer, [inner], prefix);
    expect(missing).toMatchObject({ isMissing: true, numbering: '1' });
    expect(found?.embedded?.steps.map(({ numbering }) => numbering)).toEqual(numbers);
    // The outer guide is found although only the inner one was passed in, but it is not expanded
    // again.
    expect(found?.embedded?.steps[2]?.embedded).toEqual({ guide: outer, steps: [] });
  },
);
