/** Translates a copy of a guide for an export. The stored guide stays as it is. */
import type { Guide } from '#model/guide/guide';
import { languageOptions } from '#model/guide/languages';
import type { Job } from '#page/hub/jobs/run-job';
import { translateGuide } from '#page/outside/ai';
import { currentTranslation } from '#page/ui/text/translation';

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

/** Shows both languages on the job's card meanwhile. A text that comes back empty keeps the original. */
export async function translatedCopy(guide: Guide, language: string, job: Job): Promise<Guide> {
  const source = guide.language ? languageLabel(guide.language) : 'Original';
  job.report({
    status: currentTranslation().t('export.translating'),
    languages: { source, target: languageLabel(language) },
  });
  const { title, description, steps } = guide;
  const content = { guideTitle: title, guideDescription: description, steps };
  const translated = await translateGuide(content, language, job.signal);
  if (translated.isUnreadable) throw new Error('The answer of the AI service could not be read.');
  job.report({ status: undefined, languages: undefined });
  return {
    ...guide,
    language,
    title: translated.guideTitle || title,
    description: translated.guideDescription || description,
    steps: steps.map((step, index) => ({
      ...step,
      title: translated.steps[index]?.title || step.title,
      description: translated.steps[index]?.description || step.description,
    })),
  };
}
