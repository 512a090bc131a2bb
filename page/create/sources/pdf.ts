import { currentHub } from '#page/hub/store';
import { generateGuideFromPdf } from '#page/outside/ai';
import { currentTranslation } from '#page/ui/text/translation';
import { createGuide } from '../course/create-guide';
import { headerOf, stepsAndFrames } from './drafts';

/** Has the AI service write a guide from a PDF. No pictures are taken from it. */
export async function runPdfImportGeneration(file: File): Promise<void> {
  const { t } = currentTranslation();
  const language = currentHub().selectedLanguage;
  await createGuide({
    title: `Importando desde PDF: ${file.name}`,
    failureTitle: `Error al importar PDF: ${file.name}`,
    errorViewTitle: 'Error en la importación de PDF',
    async run({ report, signal }) {
      report({ status: 'Leyendo archivo PDF...' });
      const pdf = new Blob([await file.arrayBuffer()]);
      if (pdf.size === 0) throw new Error('No se pudo leer el contenido del archivo PDF.');

      report({ status: t('app.loader.aiAnalyzingPdf') });
      const draft = await generateGuideFromPdf(pdf, language, signal);
      return {
        name: file.name,
        language,
        ...headerOf(draft, file.name.replace(/\.pdf$/i, '')),
        ...stepsAndFrames('step_pdf_', draft.steps),
      };
    },
  });
}
