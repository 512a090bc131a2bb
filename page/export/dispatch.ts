/** The single entry for exporting and publishing the open guide. */
import { messageOf } from '#model/errors';
import { hidesAnything } from '#model/guide/frames/covered';
import { assumedGuideLanguage } from '#model/guide/languages';
import { isCurrentUser } from '#page/hub/jobs/display';
import { waitForUser } from '#page/hub/jobs/owner';
import { runJob } from '#page/hub/jobs/run-job';
import type { ExportCardFormat, NotificationContent } from '#page/hub/jobs/state';
import { setTopNotification } from '#page/hub/messages';
import { currentHub } from '#page/hub/store';
import { type DownloadEnd, desktop } from '#page/outside/desktop';
import { downloadBlob } from '#page/outside/download';
import { currentSession } from '#page/session/session';
import { currentTranslation } from '#page/ui/text/translation';
import type { ExportedFile, ExportInput, ExportOptions } from './contract';
import { dismissExportFailure, showExportFailure } from './failure';
import { type FileFormat, findExportFormat, type TranslatedDialogFormat } from './formats';
import { saveExportedGuides } from './guides';
import { getExportTranslations } from './labels';
import { resolveExportValues } from './template-values';
import { needsTranslation, translatedInput } from './translate';

/**
 * Saves the open guide, then exports it. Resolves when the file has been downloaded or the format's dialog is
 * open; callers need not wait. A key that names no format is ignored.
 */
export async function handleExport(key: string, options: ExportOptions = {}): Promise<void> {
  // The guide and the user are read before the first wait. Saving can take long, and the user is
  // compared again after it.
  const format = findExportFormat(key);
  const { currentGuide } = currentHub();
  const userId = currentSession().user?.uid;
  if (!format || !currentGuide || !userId) return;
  // Takes away the message of an earlier failure with this format, so that it does not stand
  // beside a new attempt.
  dismissExportFailure(format.key);
  if (options.autoOpen !== undefined) desktop.setAutoOpenDownload(options.autoOpen);

  const input = await prepareInput(currentGuide.id, options);
  // There is no input if the export was given up while it waited or saved. If another user is
  // signed in by now, nothing may start on their screen.
  if (!input || !isCurrentUser(userId)) return;
  // A dialog format that can translate is opened directly if no translation is needed. One that
  // cannot is opened with the guide in its own language, even if another was chosen.
  if ('generate' in format) await exportFile(format, input);
  else if ('isTranslated' in format && isTranslationAsked(input))
    await openTranslated(format, input);
  else await format.open(input);
}

async function prepareInput(
  guideId: string,
  options: ExportOptions,
): Promise<ExportInput | undefined> {
  // Read before the save, so a template changed in the meantime does not alter this export.
  const values = resolveExportValues(currentSession(), options.exportTemplateId);
  const guides = await saveExportedGuides(guideId);
  if (!guides) return undefined;
  // `||` also passes over an empty string. With no choice, a guide in `en-GB` gives `en-GB`.
  const language = options.exportLanguage || guides.guide.language || assumedGuideLanguage;
  return {
    ...values,
    ...guides,
    language,
    translations: getExportTranslations(language),
    options,
  };
}

function isTranslationAsked({ guide, options }: ExportInput): boolean {
  return needsTranslation(guide, options.exportLanguage);
}

async function exportFile(format: FileFormat, input: ExportInput): Promise<void> {
  const { t } = currentTranslation();
  const title = generatingTitle(format.key);
  // Also tells `failed` and the message at the top which half went wrong, so it must turn false as
  // soon as the translation is there.
  let isTranslating = isTranslationAsked(input);
  const outcome = await runJob({
    title: isTranslating ? t('export.translatingGuide', input.guide.title) : title,
    display: { kind: 'export', format: format.key },
    async run(job) {
      // Cancel only closes the card: the file is still made and saved.
      job.commit();
      let exported = input;
      if (isTranslating) {
        exported = await translatedInput(input, job);
        isTranslating = false;
        job.notify({ title });
      }
      const file = await format.generate(exported);
      // Looks at the guide that was exported and not at `input`, because steps can be hidden or
      // covered during the translation.
      const showsHidden = format.showsHidden === true && hidesAnything(exported.guide);
      // Keeps the finished file, so the notification can save it again without generating it a
      // second time.
      const save = () => saveFile(file, showsHidden);
      // A download may ask for a folder, and opens the file.
      await waitForUser(job.userId);
      const { fileName, state } = await save();
      return { fileName, isSaved: state === 'completed', save };
    },
    // The job completes even if the download did not, for instance because it was cancelled. It is
    // then shown as an error that offers to save again.
    completed: ({ fileName, isSaved, save }) => ({
      status: isSaved ? 'completed' : 'error',
      title: t(isSaved ? 'notifications.exportCompleted' : 'export.notSaved', fileName),
      action: { kind: 'download', run: save },
    }),
    failed: (cause) =>
      isTranslating
        ? translationFailure(cause)
        : { title, message: cause instanceof Error ? cause.message : t('app.error.exportFailed') },
  });
  showExportFailure(
    format.key,
    t(isTranslating ? 'export.translationError' : 'app.error.exportFailed'),
    outcome,
  );
}

async function saveFile(
  { blob, fileName }: ExportedFile,
  showsHidden: boolean,
): Promise<DownloadEnd> {
  // The warning belongs to a saved file, so it is decided on every attempt: a cancelled download
  // gives none, and a later one from the notification does.
  const end = await downloadBlob(blob, fileName);
  if (end.state === 'completed' && showsHidden) {
    const message = currentTranslation().t('export.fileShowsHidden');
    // Other types wait while a style change can be undone.
    setTopNotification({ type: 'error', persistent: true, message });
  }
  return end;
}

/**
 * Only the translation is a job. The dialog opens after it, so an error in the dialog is not
 * reported as a failed translation.
 */
async function openTranslated(format: TranslatedDialogFormat, input: ExportInput): Promise<void> {
  const { t } = currentTranslation();
  const outcome = await runJob({
    title: t('export.translatingGuide', input.guide.title),
    display: { kind: 'export', format: format.key },
    run: (job) => translatedInput(input, job),
    completed: () => ({ title: t('export.translationCompleted') }),
    failed: translationFailure,
  });
  // If the owner is no longer signed in when the translation ends, the dialog stays closed.
  if (outcome.status === 'completed' && outcome.isOwnerPresent) {
    await format.open(outcome.result);
  } else showExportFailure(format.key, t('export.translationError'), outcome);
}

/**
 * The name in the title is looked up by the key in lower case: `pdf` reads `export.pdf` and gives
 * "Generating PDF...".
 */
function generatingTitle(key: ExportCardFormat): string {
  const { t } = currentTranslation();
  return t('export.generating', t(`export.${key.toLowerCase() as Lowercase<ExportCardFormat>}`));
}

function translationFailure(cause: unknown): NotificationContent {
  return { title: currentTranslation().t('export.translationError'), message: messageOf(cause) };
}
