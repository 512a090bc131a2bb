/** Translates a copy of a guide for an export. The stored guide stays as it is. */
import type { Guide } from '#model/guide/guide';
import { languageOptions } from '#model/guide/languages';
import type { Job } from '#page/hub/jobs/run-job';
import { translateGuide } from '#page/outside/ai';
import { currentTranslation } from '#page/ui/text/translation';
import type { ExportInput } from './contract';
import { readExportedGuides } from './guides';

/** The export language of a guide that has none. It is not in the list, and asks for no translation. */
export const UNSET_LANGUAGE = 'es';

export function needsTranslation(guide: Guide, language: string | undefined): boolean {
  if (!language) return false;
  return language !== (guide.language || UNSET_LANGUAGE);
}

/** The name of a content language, or its code if it is not in the list. */
export function languageLabel(code: string): string {
  return languageOptions.find(({ value }) => value === code)?.label ?? code;
}

/**
 * Has the texts of the guide translated, and shows both languages on the job's card meanwhile. A text that comes back
 * empty keeps the original. Everything else is as it is when the texts arrive, which can take minutes.
 */
export async function translatedInput(input: ExportInput, job: Job): Promise<ExportInput> {
  const { language } = input;
  const { title, description, steps, language: from } = input.guide;
  const source = from ? languageLabel(from) : 'Original';
  job.report({
    status: currentTranslation().t('export.translating'),
    languages: { source, target: languageLabel(language) },
  });
  const content = { guideTitle: title, guideDescription: description, steps };
  const translated = await translateGuide(content, language, job.signal);
  if (translated.isUnreadable) throw new Error('The answer of the AI service could not be read.');
  job.report({ status: undefined, languages: undefined });

  const textsOf = new Map(steps.map(({ id }, index) => [id, translated.steps[index]]));
  const latest = await readExportedGuides(input, job.signal);
  const { guide } = latest;
  return {
    ...input,
    ...latest,
    guide: {
      ...guide,
      language,
      title: translated.guideTitle || guide.title,
      description: translated.guideDescription || guide.description,
      steps: guide.steps.map((step) => ({
        ...step,
        title: textsOf.get(step.id)?.title || step.title,
        description: textsOf.get(step.id)?.description || step.description,
      })),
    },
  };
}
