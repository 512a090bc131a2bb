/** Operations on the texts of an existing guide. Nothing else of the guide is sent. */
import type { GuideTextContent, LightweightGuide } from '#model/ai/protocol';
import type { StepTexts } from '#model/guide/steps/default-texts';
import type { SafeHtml } from '#page/ui/text/sanitize';
import { type RewrittenGuide, readHtml, readRewrittenGuide, readTags, readText } from './answers';
import { markPictures, withoutPictures } from './pictures';
import { failWith, request } from './request';

/**
 * The service gets marks, but `readRewrittenGuide` gets the unmarked `content`, which still holds
 * the pictures. Without an `onFailure`, the caller receives the error as `request` reports it.
 */
export function translateGuide(
  content: GuideTextContent,
  language: string,
  signal?: AbortSignal,
): Promise<RewrittenGuide> {
  return request('translateGuide', {
    payload: { guideContent: withMarks(content), language },
    read: (answer) => readRewrittenGuide(answer, content),
    signal,
  });
}

export function changeGuideStyle(
  content: GuideTextContent,
  style: string,
  language: string,
  signal?: AbortSignal,
): Promise<RewrittenGuide> {
  return request('changeGuideStyle', {
    payload: { guideContent: withMarks(content), style, language },
    read: (answer) => readRewrittenGuide(answer, content),
    signal,
  });
}

/**
 * A failure is replaced by a fixed message, except for a set-up error, which `failWith` passes on.
 * The same holds for the title and the tags.
 */
export function generateGuideDescription(
  guide: LightweightGuide,
  signal?: AbortSignal,
): Promise<SafeHtml> {
  return request('generateGuideDescription', {
    payload: { guide: lightweightGuide(guide) },
    read: readHtml,
    onFailure: failWith('Failed to generate description from AI.'),
    signal,
  });
}

export function generateGuideTitle(guide: LightweightGuide, signal?: AbortSignal): Promise<string> {
  return request('generateGuideTitle', {
    payload: { guide: lightweightGuide(guide) },
    read: readText,
    onFailure: failWith('Failed to generate title from AI.'),
    signal,
  });
}

export function generateTagsForGuide(
  guide: LightweightGuide,
  signal?: AbortSignal,
): Promise<readonly string[]> {
  return request('generateTagsForGuide', {
    payload: { guide: lightweightGuide(guide) },
    read: readTags,
    onFailure: failWith('Failed to generate tags from AI.'),
    signal,
  });
}

/**
 * Drops pictures instead of marking them, because the readers of these answers are not given the
 * original to restore them from.
 */
function lightweightGuide(guide: LightweightGuide): LightweightGuide {
  const { title, description, steps, language } = guide;
  // Names each member, so others that the object may carry at run time are not sent. A missing
  // description stays missing, as `&&` stops before `withoutPictures`.
  return {
    title,
    description: description && withoutPictures(description),
    steps: steps.map((step) => stepTexts(step, withoutPictures)),
    language,
  };
}

/**
 * The numbers start again at 1 in each description, since `markPictures` counts per call. If the
 * guide description has [1] and [2], the first picture of a step is [1] again, so an answer must
 * be matched with its own original.
 */
function withMarks({ guideTitle, guideDescription, steps }: GuideTextContent): GuideTextContent {
  return {
    guideTitle,
    guideDescription: markPictures(guideDescription),
    steps: steps.map((step) => stepTexts(step, markPictures)),
  };
}

function stepTexts(
  { title, description }: StepTexts,
  replacePictures: (html: string) => string,
): StepTexts {
  return { title, description: replacePictures(description) };
}
