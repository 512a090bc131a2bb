/** What the table of published guides does. Each reports its own failure. */
import type { KbPlacement } from '#model/knowledge/records';
import { failureText } from '#page/knowledge/failure-text';
import { reportWrite } from '#page/knowledge/show-queued';
import {
  bulkUpdateKBGuidesCategory,
  updateKBGuideProperty,
} from '#page/outside/cloud/knowledge/entries';
import { removeGuideFromKB } from '#page/outside/cloud/knowledge/publishing';
import { currentSession } from '#page/session/session';
import { ask, showAlert, showModal } from '#page/ui/overlays/modals';
import { type Message, message, plain } from '#page/ui/text/message';
import { currentTranslation } from '#page/ui/text/translation';
import type { KnowledgeBase } from '../use-kb-data';
import type { GuideRow } from './rows';

/** Moves the switch at once, and back if the write fails. */
export async function handleToggleGuideProperty(
  kb: KnowledgeBase,
  guideId: string,
  property: 'isUnlisted' | 'kbExcludeFromAI',
  value: boolean,
): Promise<void> {
  // Works on the entries current at the time of the patch, so setting this guide back doesn't undo
  // a switch moved on another one meanwhile.
  const show = (shown: boolean) =>
    kb.patch(({ entries }) => ({
      entries: entries.map((entry) =>
        entry.id === guideId ? { ...entry, [property]: shown } : entry,
      ),
    }));
  show(value);
  await reportWrite(updateKBGuideProperty(kb.tenantId, guideId, { [property]: value }), (cause) => {
    // The old value needn't be remembered, because the switch turns a flag into its opposite.
    show(!value);
    console.error(`Could not update ${property} of ${guideId}:`, cause);
    const text = `Could not update the guide's setting. Error: ${failureText(cause)}`;
    showModal({ type: 'error', title: 'Update Failed', message: plain(text) });
  });
}

export async function handleRemoveGuide(kb: KnowledgeBase, { id, title }: GuideRow): Promise<void> {
  const { t } = currentTranslation();
  const text = message(t, 'settings.kb.deleteGuideMessage');
  if (!(await confirmRemoval(t('settings.kb.deleteGuideTitle', title), text))) return;
  try {
    // The reload has to follow the removal, or the new load could still find the guide. After a
    // failure the table stays as it is.
    await remove(kb, id);
    kb.reload();
  } catch (cause) {
    showAlert(`Error al eliminar la guía: ${failureText(cause, 'Error desconocido')}`);
  }
}

/** Reloads even if some fail, so that only those remain in the table and its selection. */
export async function handleRemoveGuides(
  kb: KnowledgeBase,
  rows: readonly GuideRow[],
): Promise<void> {
  // An empty selection does nothing, and a single guide takes the path of the row's own button,
  // whose question names its title.
  const [row, ...others] = rows;
  if (!row) return;
  if (!others.length) return handleRemoveGuide(kb, row);
  const { t } = currentTranslation();
  const ids = rows.map(({ id }) => id);
  const text = message(t, 'settings.kb.deleteGuidesMessage', ids.length);
  if (!(await confirmRemoval(t('settings.kb.deleteGuidesTitle', ids.length), text))) return;
  // The removals run side by side and all are waited for. Promise.all would reject at the first
  // failure, and the reload could then come while others are still running.
  const results = await Promise.allSettled(ids.map((id) => remove(kb, id)));
  // With several failures the message gives just the first reason, in the order of the rows.
  const failure = results.find((result) => result.status === 'rejected');
  if (failure) showAlert(`Error removing guides: ${failureText(failure.reason)}`);
  kb.reload();
}

/** Resolves to whether they are moved, or will be once the connection is back. */
export function handleMoveGuides(
  kb: KnowledgeBase,
  ids: readonly string[],
  { categoryId, subcategoryId }: KbPlacement,
): Promise<boolean> {
  const moved = bulkUpdateKBGuidesCategory(kb.tenantId, ids, categoryId, subcategoryId);
  // The reload follows a successful write and is skipped after a failed one. It merely starts the
  // load, so the result doesn't wait for the new data.
  return reportWrite(moved.then(kb.reload), (cause) =>
    showAlert(`Error moving guides: ${failureText(cause)}`),
  );
}

/**
 * The user is read when the removal starts, after the question was answered; without a user the
 * uid is undefined.
 */
function remove({ tenantId }: KnowledgeBase, guideId: string): Promise<void> {
  return removeGuideFromKB(tenantId, guideId, currentSession().user?.uid);
}

/**
 * Any answer other than 'confirmed' counts as a no.
 */
async function confirmRemoval(title: string, text: Message): Promise<boolean> {
  const confirmText = currentTranslation().t('settings.kb.confirmDelete');
  const question = { title, message: text, confirmText, isDestructive: true };
  return (await ask({ ...question, type: 'warning' })) === 'confirmed';
}
