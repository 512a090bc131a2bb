/** Each Word file becomes a guide whose one step holds the whole document. No AI service is involved. */
import { messageOf } from '#model/errors';
import type { Guide } from '#model/guide/guide';
import { type GuideContent, newGuide } from '#model/guide/new-guide';
import { timeId } from '#model/guide/time-id';
import { openIfIdle } from '#page/guides/idle';
import { openGuideAction } from '#page/guides/notification-action';
import { addGuide, currentAuthor } from '#page/guides/open-guide';
import { addNotification } from '#page/hub/jobs/notifications';
import { type Job, runJob } from '#page/hub/jobs/run-job';
import { setError } from '#page/hub/messages';
import { currentHub } from '#page/hub/store';
import { currentSession } from '#page/session/session';
import { currentTranslation } from '#page/ui/text/translation';
import { takeForeground } from '../../course/foreground';
import { wordToHtml } from './convert';

interface Batch {
  readonly imported: Guide[];
  readonly failures: { readonly fileName: string; readonly cause: unknown }[];
}

/** A file that fails does not stop the others. A cancel keeps the guides that are stored already. */
export async function handleDocxImport(files: readonly File[]): Promise<void> {
  const userId = currentSession().user?.uid;
  if (files.length === 0 || !userId) return;
  const { t } = currentTranslation();
  const batch: Batch = { imported: [], failures: [] };
  let mayTakeView = true;
  const { status, isOwnerPresent } = await runJob({
    title: t('notifications.importingMultipleTitle', files.length),
    display: { kind: 'generation' },
    inBackground: true,
    async run(job) {
      mayTakeView = await takeForeground(job);
      await importFiles(files, batch, job);
    },
    completed: () => undefined,
    failed: (cause) => ({ title: t('notifications.docxImportError'), message: messageOf(cause) }),
  });

  const { imported, failures } = batch;
  if (files.length > 1) {
    const title = t('notifications.importCompletedMultipleTitle');
    const message = t(
      'notifications.importCompletedMultipleMessage',
      imported.length,
      files.length,
    );
    const hasFailed = imported.length === 0 && failures.length > 0;
    addNotification({ status: hasFailed ? 'error' : 'completed', title, message }, userId);
  }
  if (status === 'cancelled' || !isOwnerPresent) return;
  const [guide] = imported;
  if (guide && imported.length === 1 && !(mayTakeView && (await openIfIdle(guide)))) {
    const title = t('notifications.completedTitle', guide.title);
    addNotification({ title, action: openGuideAction(guide.id) }, userId);
  }
  if (failures.length > 0) {
    const names = failures.map(({ fileName }) => fileName).join(', ');
    setError(t('notifications.importErrorTitle', names), failures[0]?.cause);
  }
}

async function importFiles(files: readonly File[], batch: Batch, job: Job): Promise<void> {
  const { t } = currentTranslation();
  const { userId, signal } = job;
  const author = currentAuthor();
  const language = currentHub().selectedLanguage;
  for (const [index, file] of files.entries()) {
    job.report({
      status: t('notifications.importingMultipleProgress', index + 1, files.length, file.name),
    });
    try {
      const content = contentOf(file.name, await wordToHtml(file, signal), language);
      const id = `${timeId('guide_docx_imp_')}_${batch.imported.length}`;
      const record = newGuide({ ...content, id }, { userId, author, now: new Date() });
      batch.imported.push(await addGuide(record));
    } catch (cause) {
      signal.throwIfAborted();
      console.error(`Error importing file ${file.name}:`, cause);
      batch.failures.push({ fileName: file.name, cause });
      const title = t('notifications.importErrorTitle', file.name);
      addNotification({ status: 'error', title, message: messageOf(cause) }, userId);
    }
    signal.throwIfAborted();
  }
}

function contentOf(name: string, html: string, language: string): GuideContent {
  return {
    name,
    title: name.replace(/\.docx$/, ''),
    language,
    descriptionVisible: false,
    includeIndex: false,
    steps: [
      {
        id: timeId('step_docx_full_'),
        title: '',
        description: html,
        isNumbered: false,
        stepType: 'normal',
      },
    ],
  };
}
