/** The steps of a guide as the slides of a video or GIF. */
import { stepPicture } from '#model/guide/guide';
import type { FlatStep } from '#model/guide/steps/flatten';
import { isStepOn } from '#model/guide/switches';
import type { Slide } from '#page/drawing/slide-frames/timeline';
import { type ExportedGuides, readExportedGuides } from '#page/export/guides';
import { summarizeText } from '#page/outside/ai';
import { plainText } from '#page/ui/text/plain-text';

export const DEFAULT_SECONDS_PER_STEP = 5;
const MAX_UNSUMMARIZED_LENGTH = 100;

export function toSlide(
  entry: FlatStep,
  options: { readonly includeStepNumbers: boolean; readonly durationPerStep: number | null },
  narratedMs?: number,
): Slide {
  const { step, guide, isEmbeddedTitle = false } = entry;
  return {
    title: step.title,
    description: isEmbeddedTitle ? '' : plainText(step.description),
    numbering: options.includeStepNumbers ? entry.numbering : '',
    isEmbeddedTitle,
    picture: isEmbeddedTitle ? undefined : stepPicture(guide, step),
    clickPoint: step.clickPoint ?? undefined,
    durationMs: narratedMs ?? 1000 * (options.durationPerStep ?? DEFAULT_SECONDS_PER_STEP),
  };
}

/**
 * Shortens the long descriptions that will be shown. One that the AI service cannot shorten stays whole.
 * @param waitForOwner awaited before each request, which is made in the name of whoever is signed in
 */
export async function summarizeSlides(
  slides: readonly Slide[],
  language: string,
  signal: AbortSignal,
  waitForOwner?: () => Promise<void>,
) {
  const summarized: Slide[] = [];
  for (const slide of slides) {
    let { description } = slide;
    if (!slide.picture && description.length > MAX_UNSUMMARIZED_LENGTH) {
      await waitForOwner?.();
      description = await summarizeText(description, language, signal);
    }
    summarized.push({ ...slide, description });
  }
  return summarized;
}

/**
 * Speech and summaries can take minutes, in which the user may blur or delete something. Returns the slides with the
 * pictures and clicks that their steps have by now.
 */
export async function withLatestPictures(
  slides: readonly Slide[],
  entries: readonly FlatStep[],
  input: ExportedGuides,
  signal: AbortSignal,
): Promise<Slide[]> {
  const { guide, allGuides } = await readExportedGuides(input, signal);
  const guides = new Map([guide, ...allGuides].map((one) => [one.id, one]));
  return slides.map((slide, index) => {
    const entry = entries[index];
    const latest = guides.get(entry?.guide.id ?? '');
    const step = latest?.steps.find(({ id }) => id === entry?.step.id);
    const isShown = latest && step && !isStepOn(step, 'hiddenFromExport');
    if (!slide.picture) return slide;
    const picture = isShown ? stepPicture(latest, step) : undefined;
    return { ...slide, picture, clickPoint: step?.clickPoint ?? undefined };
  });
}
