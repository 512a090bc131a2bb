/** The steps of a guide as Word, PowerPoint, Markdown and the web page number them. */
import type { Guide, GuideStep, HistoryEntry } from '#model/guide/guide';
import { embeddedIn } from '#model/guide/steps/embedded';
import { numberDocumentSteps, type NumberedStep } from '#model/guide/steps/numbering';
import { isOn, isStepOn } from '#model/guide/switches';

const MISSING_GUIDE_TITLE = 'Guía no encontrada';

export interface OutlineStep extends NumberedStep {
  /** The guide that holds the step and its picture. */
  readonly guide: Guide;
  /** The guide that the step embeds. It has no steps where it would contain itself. */
  readonly embedded?: { readonly guide: Guide; readonly steps: readonly OutlineStep[] };
  /** The step embeds a guide that no longer exists. Its number stays taken. */
  readonly isMissing?: boolean;
}

/**
 * The visible steps. Those of an embedded guide count on from its number, whether they are sub-steps or not.
 * @param unnumberedPrefix what stands before that count if the embedding step has no number
 */
export function outlineOf(
  startGuide: Guide,
  allGuides: readonly Guide[],
  unnumberedPrefix: '' | '.' = '',
): OutlineStep[] {
  const guides = new Map([...allGuides, startGuide].map((guide) => [guide.id, guide]));

  function expand(entry: NumberedStep, guide: Guide, chain: readonly string[]): OutlineStep {
    const id = embeddedIn(entry.step);
    if (!id) return { ...entry, guide };
    const embedded = guides.get(id);
    if (!embedded) return { ...entry, guide, isMissing: true };
    const prefix = entry.numbering ? `${entry.numbering}.` : unnumberedPrefix;
    const inner = chain.includes(id) ? [] : numberInOrder(embedded.steps, prefix);
    const steps = inner.map((innerEntry) => expand(innerEntry, embedded, [...chain, id]));
    return { ...entry, guide, embedded: { guide: embedded, steps } };
  }

  return numberDocumentSteps(startGuide.steps).map((entry) =>
    expand(entry, startGuide, [startGuide.id]),
  );
}

function numberInOrder(steps: readonly GuideStep[], prefix: string): NumberedStep[] {
  let count = 0;
  return steps
    .filter((step) => !isStepOn(step, 'hiddenFromExport'))
    .map((step) => ({ step, numbering: isStepOn(step, 'isNumbered') ? prefix + ++count : '' }));
}

/** The steps that a document shows if it expands only the guides that its own guide embeds. */
export function shownSteps(outline: readonly OutlineStep[]): OutlineStep[] {
  return outline.flatMap((entry) => (entry.isMissing ? [] : (entry.embedded?.steps ?? entry)));
}

/** Whether the step is a numbered main step. */
export function isIndexEntry({ step, numbering }: OutlineStep): boolean {
  return numbering !== '' && !isStepOn(step, 'isSubStep');
}

export function indexTitle({ step, embedded }: OutlineStep): string {
  return embeddedIn(step) ? embedded?.guide.title || MISSING_GUIDE_TITLE : step.title;
}

/** The guide's description, or "" if it is switched off. */
export function visibleDescription(guide: Guide): string {
  return isOn(guide, 'descriptionVisible') ? guide.description : '';
}

/** Unlike the editor's switch, documents take an unset option as on. */
export function exportedHistory(guide: Guide): readonly HistoryEntry[] {
  return guide.includeHistoryInExport === false ? [] : guide.history;
}
