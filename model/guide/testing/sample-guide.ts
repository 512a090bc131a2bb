/*
 * Builds guides, frames and pictures from fixed defaults, with `illustratedGuide` laying generated
 * steps over what `sampleGuide` returns.
 */
import type { Frame, Guide } from '../guide';

/** Returns a one-step guide with the given overrides. */
export function sampleGuide(changes: Partial<Guide> = {}): Guide {
  return {
    id: 'guide_1',
    userId: 'anna',
    title: 'Print a page',
    description: '',
    createdAt: '2026-01-01T10:00:00.000Z',
    steps: [{ id: 'step_1', title: 'Open the menu', description: '<p>At the top</p>' }],
    frames: [],
    renderedFrames: [],
    tags: [],
    history: [],
    ...changes,
  };
}

/** The same, with a step for each picture. */
export function illustratedGuide(changes: Partial<Guide> = {}): Guide {
  const guide = sampleGuide(changes);
  // The longer list decides: two frames and three rendered frames give three steps, with
  // `frameIndex` 0 to 2.
  const pictures = Math.max(guide.frames.length, guide.renderedFrames.length);
  const steps = Array.from({ length: pictures }, (_, frameIndex) => ({
    id: `step_${frameIndex + 1}`,
    title: `Step ${frameIndex + 1}`,
    description: '',
    frameIndex,
  }));
  // Steps given in `changes` win, and without pictures the default single step stays.
  return changes.steps || !pictures ? guide : { ...guide, steps };
}

export function samplePicture(bytes: BlobPart): Blob {
  return new Blob([bytes], { type: 'image/png' });
}

export function sampleFrame(sourceImage: Blob): Frame {
  return { sourceImage, annotations: [] };
}
