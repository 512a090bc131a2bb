import { waitForUser } from '#page/hub/jobs/owner';
import { currentHub } from '#page/hub/store';
import { type AiStepDraft, generateGuideFromWebpage } from '#page/outside/ai';
import { desktop } from '#page/outside/desktop';
import { currentTranslation } from '#page/ui/text/translation';
import { createGuide } from '../course/create-guide';
import { headerOf, stepsAndFrames } from './drafts';

/** Makes a guide of a web page's text, with its pictures as frames. */
export async function runUrlImportGeneration(url: string): Promise<void> {
  const { t } = currentTranslation();
  const language = currentHub().selectedLanguage;
  await createGuide({
    title: 'Importando desde URL',
    failureTitle: 'Error al importar URL',
    errorViewTitle: 'Error en la importación',
    async run({ report, signal, userId }) {
      report({ status: t('app.loader.fetchingUrlContent') });
      const page = await desktop.processUrl(url, signal);
      if (!page.textContent && page.images.length === 0)
        throw new Error('Could not retrieve content from the URL.');
      const images = page.images.map(({ data, mimeType }) => ({
        data: new Blob([data], { type: mimeType }),
        mimeType,
      }));

      report({ status: t('app.loader.aiAnalyzingContent') });
      await waitForUser(userId, signal);
      const draft = await generateGuideFromWebpage({ ...page, images }, language, signal);
      const pictures = images.map(({ data }) => data);
      return {
        name: url,
        language,
        ...headerOf(draft, page.title || 'Guía importada'),
        ...stepsAndFrames('step_url_', withoutRepeatedPictures(draft.steps), pictures),
      };
    },
  });
}

/** A picture goes to the first step that names it. */
function withoutRepeatedPictures(steps: readonly AiStepDraft[]): readonly AiStepDraft[] {
  return steps.map((step) => {
    const first = steps.find(({ frameIndex }) => frameIndex === step.frameIndex);
    return first === step ? step : { ...step, frameIndex: undefined };
  });
}
