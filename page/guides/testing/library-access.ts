/** Injected into the running program by journeys, to fill and read its storage through the real store. */
import type { Folder, Guide } from '#model/guide/guide';
import { visitGuides } from '#page/outside/guide-database';
import { addOrUpdateGuide, getGuideById, getGuidesForUser, restoreFolder } from '../store';
import { pack, unpack, type Packed } from './packed';

export async function writeLibrary(guides: Packed, folders: readonly Folder[]): Promise<void> {
  await Promise.all(folders.map(restoreFolder));
  await Promise.all(unpack<Guide[]>(guides).map((guide) => addOrUpdateGuide(guide)));
}

/** Packs null when the user has no guide with this title or id. */
export async function readGuide(userId: string, titleOrId: string): Promise<Packed> {
  const guides = await getGuidesForUser(userId);
  const found = guides.find(({ title, id }) => title === titleOrId || id === titleOrId);
  return pack(found ? await getGuideById(found.id) : null);
}

/** The ids of all users' guides. */
export async function readGuideIds(): Promise<readonly string[]> {
  const ids: string[] = [];
  await visitGuides(({ id }) => ids.push(id));
  return ids;
}

export async function readGuideById(id: string): Promise<Packed> {
  return pack(await getGuideById(id));
}
