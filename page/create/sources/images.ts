/** Picture files are read, put in order by the user, and described by the AI service. */
import { pictureSize, transformPicture } from '#page/drawing/pictures';
import { openDialog } from '#page/hub/dialogs';
import { runJob } from '#page/hub/jobs/run-job';
import { setError } from '#page/hub/messages';
import { currentHub } from '#page/hub/store';
import { generateGuideFromImages } from '#page/outside/ai';
import { currentTranslation } from '#page/ui/text/translation';
import { createGuide, failureMessage } from '../course/create-guide';
import { showFailure, takeForeground } from '../course/foreground';
import { headerOf, stepsAndFrames } from './drafts';

export interface ReadImages {
  readonly images: readonly Blob[];
  /** The names of the files that are no pictures, or could not be read. */
  readonly leftOut: readonly string[];
}

const READING = 'Leyendo archivos de imagen...';
const READING_FAILED = 'Error al leer imágenes';

/** Reads the files under the progress card, and opens the dialog that orders them. */
export async function handleImageFilesSelected(files: readonly File[]): Promise<void> {
  if (files.length === 0) return;
  const outcome = await runJob({
    title: READING,
    display: { kind: 'generation' },
    inBackground: true,
    async run(job) {
      await takeForeground(job);
      job.report({ status: READING });
      const read = await readImages(files, job.signal);
      if (read.images.length === 0) throw new Error(leftOutMessage(read.leftOut));
      return read;
    },
    completed: () => undefined,
    failed: (cause) => ({ title: READING_FAILED, message: failureMessage(cause) }),
  });
  if (outcome.status === 'cancelled' || !outcome.isOwnerPresent) return;
  if (outcome.status === 'completed') return openDialog('imageReorder', outcome.result);
  if (!outcome.wasInFront) return setError(READING_FAILED, outcome.cause);
  await showFailure({ title: READING_FAILED, details: failureMessage(outcome.cause) });
}

/** Keeps the order of the files. */
export async function readImages(
  files: readonly File[],
  signal?: AbortSignal,
): Promise<ReadImages> {
  const results = await Promise.allSettled(files.map((file) => readImage(file, signal)));
  return {
    images: results.flatMap((result) => (result.status === 'fulfilled' ? [result.value] : [])),
    leftOut: files
      .filter((_, index) => results[index]?.status === 'rejected')
      .map(({ name }) => name),
  };
}

export function leftOutMessage(names: readonly string[]): string {
  return currentTranslation().t('imageReorder.leftOut', names.join(', '));
}

/** Returns a copy, since the file may be moved before the guide is stored. */
async function readImage(file: File, signal: AbortSignal | undefined): Promise<Blob> {
  const copy = new Blob([await file.arrayBuffer()], { type: file.type });
  // A file's type comes from its name. Exports need a true one, so a misnamed picture becomes a PNG.
  if (!file.type.startsWith('image/')) return (await transformPicture(copy, {}, signal)).picture;
  await pictureSize(copy, signal);
  return copy;
}

/** Each step of the answer gets the picture at its own position. */
export async function runImageImportGeneration(images: readonly Blob[]): Promise<void> {
  const { t } = currentTranslation();
  const language = currentHub().selectedLanguage;
  const name = `Guía de ${images.length} imágenes`;
  await createGuide({
    title: `Importando desde ${images.length} imágenes`,
    failureTitle: 'Error al importar imágenes',
    errorViewTitle: 'Error en la importación de imágenes',
    async run({ report, signal }) {
      report({ status: t('app.loader.aiAnalyzingImages') });
      const draft = await generateGuideFromImages(images, language, signal);
      const steps = draft.steps.map((step, frameIndex) => ({ ...step, frameIndex }));
      return {
        name,
        language,
        ...headerOf(draft, name),
        ...stepsAndFrames('step_img_', steps, images),
      };
    },
  });
}
