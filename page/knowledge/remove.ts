/*
 * Withdraws a guide from the knowledge base after a confirmation, first in the cloud and then in
 * the guide's own record. The outcome goes to the hub, as a success notification or an error.
 */
import { changeGuide } from '#page/guides/open-guide';
import { unpublished } from '#page/guides/publication';
import { getGuideById } from '#page/guides/store';
import { setError, setTopNotification } from '#page/hub/messages';
import { currentHub } from '#page/hub/store';
import { removeGuideFromKB } from '#page/outside/cloud/knowledge/publishing';
import { currentSession } from '#page/session/session';
import { ask } from '#page/ui/overlays/modals';
import { message } from '#page/ui/text/message';
import { currentTranslation } from '#page/ui/text/translation';
import { failureText } from './failure-text';

/** Asks, then withdraws one of the library's guides from the knowledge base. Never rejects. */
export async function handleRemoveFromKB(guideId: string): Promise<void> {
  const { user, tenantId } = currentSession();
  // The hub's list supplies the title for the question. A guide that is not in it is not asked
  // about.
  const listed = currentHub().guides.find(({ id }) => id === guideId);
  if (!user || !tenantId || !listed) return;
  const { t } = currentTranslation();
  const answer = await ask({
    type: 'warning',
    title: t('kb.removeFromKBTitle'),
    message: message(t, 'kb.confirmRemove', listed.title),
    confirmText: t('kb.confirmRemoveAction'),
    isDestructive: true,
  });
  if (answer !== 'confirmed') return;

  try {
    // Looked up again in the store, since the guide may have gone while the question was open.
    if (!(await getGuideById(guideId)))
      throw new Error('Guide to remove from KB not found in database.');
    // The cloud comes first: if this fails, the next line is skipped and the guide stays marked as
    // published.
    await removeGuideFromKB(tenantId, guideId, user.uid);
    await changeGuide(guideId, (guide) => ({ ...guide, ...unpublished }));
    setTopNotification({ type: 'success', message: t('kb.removedSuccess') });
  } catch (cause) {
    setError('Error', failureText(cause, 'No se pudo quitar la guía.'));
  }
}
