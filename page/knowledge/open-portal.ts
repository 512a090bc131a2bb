/*
 * Works through three checks in order: a tenant, a portal for it, and content in it. Each one that
 * fails ends the work with its own answer, a console line, an alert or a modal. The local checks
 * come before the one that has to ask the cloud.
 */
import { rootLink } from '#model/knowledge/portal-links';
import { hasKBContent } from '#page/outside/cloud/knowledge/entries';
import { desktop } from '#page/outside/desktop';
import { currentSession } from '#page/session/session';
import { showAlert, showModal } from '#page/ui/overlays/modals';
import { message } from '#page/ui/text/message';
import { currentTranslation } from '#page/ui/text/translation';
import { portalOf } from './portal';

/** Opens the portal's home page in the browser, unless there is nothing to see. */
export async function handleOpenKBPortal(): Promise<void> {
  const { tenantId, kbBranding } = currentSession();
  if (!tenantId) return console.error('Cannot open KB Portal: tenantId is not available.');
  const { t } = currentTranslation();
  const portal = portalOf(tenantId);
  if (!portal) return showAlert(t('kb.noPortal'), 'info');

  // A check that fails counts as content, so an outage doesn't keep the user from the portal.
  const mayHaveContent = await hasKBContent(tenantId).catch((error: unknown) => {
    console.error('Error checking KB content:', error);
    return true;
  });
  if (mayHaveContent) return desktop.openExternal(rootLink(portal, kbBranding));
  showModal({
    type: 'info',
    title: t('kb.emptyPortalTitle'),
    message: message(t, 'kb.emptyPortalMessage'),
    confirmText: t('common.ok'),
  });
}
