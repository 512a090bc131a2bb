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

export function samplePicture(bytes: BlobPart): Blob {
  return new Blob([bytes], { type: 'image/png' });
}

export function sampleFrame(sourceImage: Blob): Frame {
  return { sourceImage, annotations: [] };
}
