/** The field for new tags of the open guide. */
import { normalizeTags } from '#model/guide/tags';
import { changeHub, currentHub } from '#page/hub/store';

/** Everything before the last comma becomes tags. */
export function typeTag(text: string): void {
  const { currentGuide, guides } = currentHub();
  if (!currentGuide) return;
  const words = text.split(',');
  const typedTag = (words.pop() ?? '').trimStart();
  const more = words.map((tag) => tag.trim()).filter(Boolean);
  changeHub({ typedTag });
  if (!more.length) return;
  const tags = normalizeTags([...currentGuide.tags, ...more], guides);
  changeHub({ currentGuide: { ...currentGuide, tags } });
}

/** Turns the text in the field into a tag. */
export function finishTag(): void {
  const { typedTag } = currentHub();
  if (typedTag) typeTag(`${typedTag},`);
}
