import { type Guide, type GuideStep, stepPicture } from '#model/guide/guide';
import { isStepOn } from '#model/guide/switches';

export function visibleSteps(guide: Guide): GuideStep[] {
  return guide.steps.filter((step) => !isStepOn(step, 'hiddenFromExport'));
}

/** The rendered frames of the visible steps by frame index, each once, in the order of their first use. */
export function publishedFrames(guide: Guide): [frameIndex: number, picture: Blob][] {
  const frames = new Map<number, Blob>();
  for (const step of visibleSteps(guide)) {
    const picture = stepPicture(guide, step);
    if (picture && typeof step.frameIndex === 'number') frames.set(step.frameIndex, picture);
  }
  return [...frames];
}

export async function bytesOf(picture: Blob): Promise<Uint8Array<ArrayBuffer>> {
  return new Uint8Array(await picture.arrayBuffer());
}
