/** Turns the service's answers into values of a fixed form. All HTML is sanitized here, for every caller. */
import type { GuideTextContent } from '#model/ai/protocol';
import type { StepTexts } from '#model/guide/steps/default-texts';
import { entriesOf, membersOf, stringOr, tryParseJson } from '#model/json';
import { plainText } from '#page/ui/text/plain-text';
import { type SafeHtml, sanitizeHtml } from '#page/ui/text/sanitize';
import { emptyAnswerError } from './empty-answer';
import { restorePictures } from './pictures';

export interface AiStepDraft extends StepTexts {
  /** For videos and web pages: an index into the pictures sent. It may be out of range. */
  readonly frameIndex?: number;
}

export interface AiGuideHeader {
  readonly guideTitle: string;
  readonly guideDescription: string;
  readonly tags: readonly string[];
}

interface Parsed {
  /** The answer was no JSON at all, so the result holds nothing that the service wrote. */
  readonly isUnreadable: boolean;
}

/** The answer to a chunk. Only the first chunk has a header. */
export interface AiChunkDraft extends Partial<AiGuideHeader>, Parsed {
  readonly steps: readonly AiStepDraft[];
}

export type AiGuideDraft = AiChunkDraft & AiGuideHeader;

export type RewrittenGuide = GuideTextContent & Parsed;

export interface DraftFormat {
  readonly defaultGuideTitle: string;
  readonly defaultStepTitle: string;
  readonly hasFrameIndex?: boolean;
}

const STEPS_PER_TASK = 20;

export const UNTITLED: DraftFormat = {
  defaultGuideTitle: 'Untitled Guide',
  defaultStepTitle: 'Untitled Step',
};

export function readDraft(answer: unknown, format: DraftFormat): AiGuideDraft {
  const parsed = tryParseJson(answer);
  const { guideTitle, guideDescription, tags, steps } = membersOf(parsed);
  return {
    guideTitle: stringOr(guideTitle, format.defaultGuideTitle),
    guideDescription: htmlOr(guideDescription, ''),
    tags: entriesOf(tags).filter((tag) => typeof tag === 'string'),
    steps: entriesOf(steps).map((entry) => readStep(entry, format)),
    isUnreadable: parsed === undefined,
  };
}

export function readChunk(answer: unknown, format: DraftFormat, isFirst: boolean): AiChunkDraft {
  const draft = readDraft(answer, format);
  return isFirst ? draft : { steps: draft.steps, isUnreadable: draft.isUnreadable };
}

export function readSteps(answer: unknown): readonly StepTexts[] {
  const steps = tryParseJson(readText(answer));
  if (steps === undefined) throw emptyAnswerError();
  if (!Array.isArray(steps)) throw new Error('AI response was not an array of steps.');
  return steps.map((entry) => readStep(entry, UNTITLED));
}

/** Whatever the answer lacks stays as it was sent, and so does the number of steps. */
export async function readRewrittenGuide(
  answer: unknown,
  sent: GuideTextContent,
): Promise<RewrittenGuide> {
  const parsed = tryParseJson(answer);
  const { guideTitle, guideDescription, steps: entries } = membersOf(parsed);
  const steps: StepTexts[] = [];
  for (const [index, step] of sent.steps.entries()) {
    const { title, description } = membersOf(entriesOf(entries)[index]);
    steps.push({
      title: stringOr(title, step.title),
      description: rewrittenHtml(description, step.description),
    });
    // Sanitizing a long guide in one go would freeze the page.
    if (steps.length % STEPS_PER_TASK === 0) await scheduler.postTask(() => undefined);
  }
  return {
    guideTitle: stringOr(guideTitle, sent.guideTitle),
    guideDescription: rewrittenHtml(guideDescription, sent.guideDescription),
    steps,
    isUnreadable: parsed === undefined,
  };
}

export function readTags(answer: unknown): readonly string[] {
  return entriesOf(answer).flatMap((tag) => {
    const [first, ...rest] = stringOr(tag, '');
    return first ? [first.toUpperCase() + rest.join('').toLowerCase()] : [];
  });
}

export function readText(answer: unknown): string {
  if (typeof answer !== 'string') throw new Error('AI response was not a text.');
  return answer;
}

export function readHtml(answer: unknown): SafeHtml {
  return sanitizeHtml(readText(answer));
}

function readStep(entry: unknown, format: DraftFormat): AiStepDraft {
  const { title, description, frameIndex } = membersOf(entry);
  return {
    title: stringOr(title, format.defaultStepTitle),
    description: htmlOr(description, ''),
    ...(format.hasFrameIndex && typeof frameIndex === 'number' && { frameIndex }),
  };
}

/** An answer without text keeps the original. */
function rewrittenHtml(value: unknown, original: string): string {
  const html = sanitizeHtml(stringOr(value, ''));
  return plainText(html) ? restorePictures(html, original) : original;
}

function htmlOr(value: unknown, fallback: string): string {
  return typeof value === 'string' ? sanitizeHtml(value) : fallback;
}
