/*
 * Checks the user's right to publish before a guide and its embedded guides reach the publish
 * dialog. The settings are read from the session at each call, so a changed right takes effect the
 * next time, and a refusal ends in a translated message.
 */
import { canPublishToKB } from '#model/knowledge/rights';
import { openDialog } from '#page/hub/dialogs';
import { currentSession } from '#page/session/session';
import { showModal } from '#page/ui/overlays/modals';
import { message } from '#page/ui/text/message';
import { currentTranslation } from '#page/ui/text/translation';
import type { ExportInput } from './contract';

/** Opens the publish dialog, or says that the user lacks the right. */
export function openKnowledgeBaseDialog({ guide, allGuides }: ExportInput): void {
  if (canPublishToKB(currentSession().userSettings)) {
    openDialog('publishToKB', { guide, allGuides });
    return;
  }
  const { t } = currentTranslation();
  showModal({
    type: 'info',
    title: t('app.kb.permissionRequired'),
    message: message(t, 'app.kb.error.permissionDenied'),
  });
}
