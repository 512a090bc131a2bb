/** The store's own share of a bulk move, as a yardstick. */
import { timed } from '#page/ui/testing/timed';
import { changeStoredGuide, getGuidesForUser } from '../store';

export async function moveAndList(userId: string, ids: readonly string[]): Promise<number> {
  const { took } = await timed(async () => {
    for (const id of ids) await changeStoredGuide(id, (guide) => ({ ...guide, folderId: null }));
    await getGuidesForUser(userId);
  });
  return took;
}
