/** Crash test workload: saves guides repeatedly, stamping every part with the save's number. */
import type { Guide } from '#model/guide/guide';
import { illustratedGuide, sampleFrame, samplePicture } from '#model/guide/testing/sample-guide';
import { addOrUpdateGuide, getGuideById, getGuidesForUser, sweepMedia } from '../store';
import { contentsOf } from './contents';

const guides = ['a', 'b', 'c', 'd'];

/** Saves until the browser is killed, logging before and after each save. */
export async function saveOn(from: number, log: (line: string) => Promise<void>): Promise<void> {
  await sweepMedia();
  for (let save = from; ; save++) {
    const id = guides[save % guides.length] ?? '';
    // Awaited, or a kill could leave a save on disk that the test never heard of.
    await log(`begun ${id} ${save}`);
    await addOrUpdateGuide(numbered(id, save));
    void log(`saved ${id} ${save}`);
  }
}

function numbered(id: string, save: number): Guide {
  const bytes = (size: number) => `${save} `.repeat(size);
  const picture = samplePicture(bytes(20_000));
  return illustratedGuide({
    id,
    title: `${save}`,
    frames: [sampleFrame(picture)],
    renderedFrames: [samplePicture(bytes(30_000))],
    videoFiles: [new File([bytes(200_000)], `${save}.webm`)],
  });
}

/** Returns each guide's save number, or "torn" if its parts come from different saves. */
export async function foundSaves(): Promise<Record<string, string>> {
  const found: Record<string, string> = {};
  for (const { id } of await getGuidesForUser('anna')) {
    const guide = await getGuideById(id);
    const whole = guide && numbered(id, Number(guide.title));
    found[id] =
      JSON.stringify(await contentsOf(guide)) === JSON.stringify(await contentsOf(whole))
        ? (guide?.title ?? '')
        : 'torn';
  }
  return found;
}
