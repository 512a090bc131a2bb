import type { Guide, GuideStep } from '../guide';
import { isStepOn } from '../switches';
import { embeddedIn } from './embedded';

export interface FlatStep {
  /** In the title entry of an embedded guide, it has that guide's title and description. */
  readonly step: GuideStep;
  /** The guide that holds the step and its picture; in a title entry, the embedded guide. */
  readonly guide: Guide;
  /** 0 for a main step; one more for a sub-step, and for each embedding. */
  readonly level: number;
  /** Such as "3.1.2"; empty for an unnumbered step. */
  readonly numbering: string;
  readonly isEmbeddedTitle?: boolean;
}

/**
 * The visible steps of a guide and of those that it embeds, numbered as the PDF, videos and GIFs do it. Unlike
 * in `numberDocumentSteps`, an unnumbered step restarts the numbers below it. An embedded guide that is missing,
 * or that would contain itself, is left out, and its number stays taken.
 */
export function flattenGuide(startGuide: Guide, allGuides: Iterable<Guide>): FlatStep[] {
  const guides = indexById(allGuides);
  const entries: FlatStep[] = [];

  const walk = (guide: Guide, prefix: readonly number[], chain: readonly string[]) => {
    let counters = prefix;
    for (const step of guide.steps) {
      if (isStepOn(step, 'hiddenFromExport')) continue;
      const level = prefix.length + (isStepOn(step, 'isSubStep') ? 1 : 0);
      const isNumbered = isStepOn(step, 'isNumbered');
      counters = advance(counters, level, isNumbered ? 1 : 0);
      const numbering = isNumbered ? counters.join('.') : '';

      const embeddedId = embeddedIn(step);
      if (!embeddedId) {
        entries.push({ step, guide, level, numbering });
        continue;
      }
      const embedded = guides.get(embeddedId);
      if (!embedded || chain.includes(embeddedId)) continue;
      const heading = { ...step, title: embedded.title, description: embedded.description };
      entries.push({ step: heading, guide: embedded, level, numbering, isEmbeddedTitle: true });
      walk(embedded, counters, [...chain, embeddedId]);
    }
  };

  walk(startGuide, [], [startGuide.id]);
  return entries;
}

/** A guide and all that it embeds, hidden steps included: depth first, and each once. */
export function getAllNestedGuides(
  startGuide: Guide,
  allGuides: Iterable<Guide>,
): Map<string, Guide> {
  const guides = indexById(allGuides);
  const found = new Map<string, Guide>();
  const visit = (guide: Guide | undefined) => {
    if (!guide || found.has(guide.id)) return;
    found.set(guide.id, guide);
    for (const id of guide.steps.map(embeddedIn)) if (id) visit(guides.get(id));
  };
  visit(startGuide);
  return found;
}

/** The counters down to `level`, the last raised by `increment`. Deeper ones are dropped, and so restart. */
function advance(counters: readonly number[], level: number, increment: number): number[] {
  const above = Array.from({ length: level }, (_, index) => counters[index] ?? 0);
  return [...above, (counters[level] ?? 0) + increment];
}

function indexById(guides: Iterable<Guide>): Map<string, Guide> {
  return new Map(Array.from(guides, (guide) => [guide.id, guide]));
}
