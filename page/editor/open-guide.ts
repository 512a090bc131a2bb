/** What the editor's components read of the open guide. */
import type { Guide } from '#model/guide/guide';
import { changeOpenGuide } from '#page/guides/open-guide';
import { type GuideChange, isOpen } from '#page/guides/saving';
import { type Hub, useHub } from '#page/hub/store';

/** Selects a part of the open guide. It is undefined in the moment in which the guide closes. */
export function useGuide<Part>(select: (guide: Guide) => Part): Part | undefined {
  return useHub((hub) => hub.currentGuide && select(hub.currentGuide));
}

/** Whether the guide is only previewed: it is not in the library, and nothing may change it. */
export function isReadOnly(hub: Hub): boolean {
  return hub.initialGuideOnOpen === undefined;
}

export function useReadOnly(): boolean {
  return useHub(isReadOnly);
}

/** Applies the result of work that took time. It is dropped if the guide has been closed meanwhile. */
export function changeIfOpen(guideId: string, change: GuideChange): void {
  if (isOpen({ id: guideId })) changeOpenGuide(change);
}
