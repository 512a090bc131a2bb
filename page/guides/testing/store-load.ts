/** Measures the store with a full library and with a long guide. */
import type { Guide } from '#model/guide/guide';
import { sampleFrame, sampleGuide } from '#model/guide/testing/sample-guide';
import * as database from '#page/outside/guide-database';
import { timed, type Timing } from '#page/ui/testing/timed';
import { namedMedia, newMedia } from '../records';
import { addOrUpdateGuide, getGuideById, getGuidesForUser } from '../store';

/** Returns a guide with `steps` steps, each with a source and a rendered picture. */
function longGuide(id: string, steps: number, pictureSize: number): Guide {
  const picture = () => {
    const bytes = new Uint8Array(pictureSize);
    for (let at = 0; at < pictureSize; at += 65_536)
      crypto.getRandomValues(bytes.subarray(at, at + 65_536));
    return new Blob([bytes], { type: 'image/png' });
  };
  const description = `<p>${'Choose what you want to see and press the button. '.repeat(6)}</p>`;
  return sampleGuide({
    id,
    steps: Array.from({ length: steps }, (_, frameIndex) => ({
      id: `step_click_${frameIndex}`,
      title: `Step number ${frameIndex}`,
      description,
      frameIndex,
      clickPoint: { x: 0.25, y: 0.5 },
    })),
    frames: Array.from({ length: steps }, () => sampleFrame(picture())),
    renderedFrames: Array.from({ length: steps }, picture),
  });
}

/** Fills the library with copies of one guide, which share its pictures. */
export async function fill(guides: number, steps: number): Promise<void> {
  const guide = longGuide('guide_0', steps, 1000);
  await addOrUpdateGuide(guide);
  for (let i = 1; i < guides; i++) await addOrUpdateGuide({ ...guide, id: `guide_${i}` });
}

export function list(): Promise<Timing> {
  return timed(() => getGuidesForUser('anna'));
}

/** The yardstick for `list`: the same records, read and dropped. */
export function readRecords(): Promise<Timing> {
  return timed(() => database.visitGuides(() => {}, 'anna'));
}

/** Saves a long guide, opens it again, and saves it with a change of one picture. Each step comes with the
 * time of the database alone. */
export async function openAndSave(
  steps: number,
  pictureSize: number,
): Promise<Record<string, Timing & { bare: number }>> {
  const id = 'guide_long';
  const guide = longGuide(id, steps, pictureSize);
  const first = await timed(() => addOrUpdateGuide(guide));
  const open = await timed(() => getGuideById(id));
  const opened = await getGuideById(id);
  if (!opened) throw new Error('The guide is not there');
  const title = await timed(() => addOrUpdateGuide({ ...opened, title: 'New title' }));
  const renderedFrames = opened.renderedFrames.with(0, new Blob(['changed']));
  const picture = await timed(() => addOrUpdateGuide({ ...opened, renderedFrames }));

  const record = await database.readGuide(id);
  if (!record) throw new Error('The record is not there');
  const bare = async (work: () => Promise<unknown>) => ({ bare: (await timed(work)).took });
  const write = async (blobs: readonly Blob[]) => {
    if (blobs.length)
      await database.writeMedia(new Map(blobs.map((blob) => [crypto.randomUUID(), blob])));
    await database.writeGuide(record);
  };
  const read = () => database.readGuide(id).then(() => database.readMedia(namedMedia(record)));
  const pictures = newMedia(longGuide(id, steps, pictureSize));
  return {
    first: { ...first, ...(await bare(() => write(pictures))) },
    open: { ...open, ...(await bare(read)) },
    title: { ...title, ...(await bare(() => write([]))) },
    picture: { ...picture, ...(await bare(() => write([new Blob(['changed'])]))) },
  };
}
