/** The boxes in which the title and the tags of the open guide are typed. */
import type { Guide } from '#model/guide/guide';
import { normalizeTags, splitTags } from '#model/guide/library/tags';
import { changeHub, currentHub } from '#page/hub/store';

/** The open guide with what is typed in the boxes. A blank title is ignored. */
function withTypedTexts(guide: Guide): Guide {
  const { typedTitle, typedTags, guides } = currentHub();
  return {
    ...guide,
    title: typedTitle?.trim() || guide.title,
    tags: typedTags === undefined ? guide.tags : normalizeTags(splitTags(typedTags), guides),
  };
}

export function isHeaderBoxOpen(): boolean {
  const { typedTitle, typedTags } = currentHub();
  return typedTitle !== undefined || typedTags !== undefined;
}

/** Closes the boxes and puts their texts into the open guide, in memory. */
export function applyHeaderBoxes(): void {
  const { currentGuide } = currentHub();
  if (!currentGuide || !isHeaderBoxOpen()) return;
  changeHub({
    currentGuide: withTypedTexts(currentGuide),
    typedTitle: undefined,
    typedTags: undefined,
  });
}
