import type { KbGuideEntry, KbPlacement } from './records';

/** What the user chooses when publishing. */
export interface PublishChoices extends KbPlacement {
  readonly isUnlisted: boolean;
  readonly excludeFromAI: boolean;
}

/** The choices that an entry was published with, or changed to since. Without an entry, those of a first publication. */
export function choicesOf(entry: KbGuideEntry | undefined): PublishChoices {
  return {
    categoryId: entry?.categoryId ?? null,
    subcategoryId: entry?.subcategoryId ?? null,
    isUnlisted: entry?.isUnlisted ?? false,
    excludeFromAI: entry?.kbExcludeFromAI ?? false,
  };
}

/**
 * A publication takes a while, in which somebody may hide or move the guide.
 * @param before the entry that the choices were made from
 * @returns the choices, but for what has changed in the entry since, which stays
 */
export function withLaterChanges(
  choices: PublishChoices,
  before: KbGuideEntry | undefined,
  now: KbGuideEntry | undefined,
): PublishChoices {
  if (!now) return choices;
  const old = choicesOf(before);
  const current = choicesOf(now);
  const isMoved =
    current.categoryId !== old.categoryId || current.subcategoryId !== old.subcategoryId;
  const { categoryId, subcategoryId } = isMoved ? current : choices;
  return {
    categoryId,
    subcategoryId,
    isUnlisted: current.isUnlisted === old.isUnlisted ? choices.isUnlisted : current.isUnlisted,
    excludeFromAI:
      current.excludeFromAI === old.excludeFromAI ? choices.excludeFromAI : current.excludeFromAI,
  };
}
