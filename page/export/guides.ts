/** Reads the guides of an export: never pictures from before a blur, a crop or a deletion that the user has asked for. */
import type { Guide } from '#model/guide/guide';
import { getAllNestedGuides } from '#model/guide/steps/flatten';
import { readWithEmbedded } from '#model/guide/steps/embedded';
import { boxTexts, withTexts } from '#page/guides/edit-box-texts';
import { readLatestGuide } from '#page/guides/frame-updates';
import { imageEditorClosed } from '#page/guides/image-editor';
import { saveCurrentGuideAndHandleHistory } from '#page/guides/saving';
import { hidingEnded, isHiding, waitForHiding } from '#page/hub/jobs/hiding';
import { currentHub } from '#page/hub/store';
import type { ExportInput } from './contract';

export type ExportedGuides = Pick<ExportInput, 'guide' | 'allGuides' | 'isPreview'>;

/**
 * Saves the open guide, and returns it with those that it embeds. Resolves to undefined if the user has cancelled the
 * wait for a blur or crop, or has left the guide during it.
 */
export async function saveExportedGuides(id: string): Promise<ExportedGuides | undefined> {
  const isShown = () => currentHub().currentGuide?.id === id;
  for (;;) {
    // Read before the save: the user may have left the guide when it ends.
    const hub = currentHub();
    const { currentGuide: shown, fullyLoadedGuides: loaded } = hub;
    if (shown?.id !== id) return undefined;
    const ids = [...getAllNestedGuides(shown, loaded.values()).keys()];
    if (isHiding(ids)) {
      if (!(await waitForHiding(ids, isShown))) return undefined;
      continue;
    }
    const guide = (await saveCurrentGuideAndHandleHistory()) ?? withTexts(shown, boxTexts(hub));
    const guides = await readWithEmbedded(id, async (other) =>
      other === id ? guide : (loaded.get(other) ?? null),
    );
    // A save can take long enough to start a blur.
    if (isHiding(ids)) continue;
    return { ...listed(guide, guides), isPreview: hub.initialGuideOnOpen === undefined };
  }
}

/** The same guides as they are by now. Call it after any wait, before pictures are used. */
export async function readExportedGuides(
  input: ExportedGuides,
  signal: AbortSignal,
): Promise<ExportedGuides> {
  const { id } = input.guide;
  if (input.isPreview) return input;
  for (;;) {
    // A blur that is being drawn is in the guide only once it is saved.
    await imageEditorClosed(signal);
    const guides = await readWithEmbedded(id, async (one) => (await readLatestGuide(one)) ?? null);
    const guide = guides.get(id);
    if (!guide) throw new Error(`Guide with id ${id} not found.`);
    const ids = [...guides.keys()];
    if (!isHiding(ids)) return listed(guide, guides);
    await hidingEnded(ids, signal);
  }
}

function listed(guide: Guide, guides: ReadonlyMap<string, Guide>): ExportedGuides {
  return { guide, allGuides: [...guides.values()].filter((other) => other !== guide) };
}
