/*
 * Checks that slides built before an edit take on the picture and click that the guide has after
 * it. The slides come from the first state, the open guide is then changed, and withLatestPictures
 * has to return the later values.
 */
import { expect, test, vi } from 'vitest';

// Hoisted above the imports, so that modules which read the language while loading already find
// the stub.
vi.hoisted(() => vi.stubGlobal('navigator', { language: 'en' }));
vi.mock('#page/guides/store', () => import('#page/guides/testing/memory-store'));
vi.mock('#page/outside/ai', () => ({}));

import { flattenGuide } from '#model/guide/steps/flatten';
import { sampleGuide, samplePicture } from '#model/guide/testing/sample-guide';
import { changeOpenGuide } from '#page/guides/open-guide';
import { pretendOpen } from '#page/guides/testing/open-guide';
import { toSlide, withLatestPictures } from './step-slides';

test('a slide whose picture was cropped meanwhile marks the click at its new place', async () => {
  const step = { id: 'a', title: 'Go', description: '', frameIndex: 0 };
  const guide = sampleGuide({
    steps: [{ ...step, clickPoint: { x: 0.5, y: 0.5 } }],
    renderedFrames: [samplePicture('whole')],
  });
  pretendOpen(guide);
  const entries = flattenGuide(guide, []);
  const options = { includeStepNumbers: true, durationPerStep: null };
  const slides = entries.map((entry) => toSlide(entry, options));

  const cropped = { picture: samplePicture('part'), clickPoint: { x: 0.9, y: 0.2 } };
  // The step keeps its id, by which withLatestPictures finds it again.
  changeOpenGuide((latest) => ({
    ...latest,
    steps: [{ ...step, clickPoint: cropped.clickPoint }],
    renderedFrames: [cropped.picture],
  }));
  // Still the guide from before the crop: the expected values can only come from the open guide.
  const input = { guide, allGuides: [] };
  const { signal } = new AbortController();
  expect(await withLatestPictures(slides, entries, input, signal)).toMatchObject([cropped]);
});
