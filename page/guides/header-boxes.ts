/** The boxes in which the title and the tags of the open guide are typed. */
import type { Guide } from '#model/guide/guide';
import { joinTags, normalizeTags, splitTags } from '#model/guide/library/tags';
import { changeHub, currentHub, onHubChange } from '#page/hub/store';

/** A box in which nothing was typed follows the guide, which the AI may change: else it would write the old text back. */
onHubChange(({ currentGuide: guide, typedTitle, typedTags }, { currentGuide: before }) => {
  if (!guide || !before || guide === before) return;
  if (typedTitle === before.title && typedTitle !== guide.title)
    changeHub({ typedTitle: guide.title });
  if (typedTags === joinTags(before.tags) && typedTags !== joinTags(guide.tags))
    changeHub({ typedTags: joinTags(guide.tags) });
});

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
