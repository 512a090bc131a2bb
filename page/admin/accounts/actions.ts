/*
 * Carries out what the administrators' views ask for: saving an edited account and opening its
 * portal. Both run outside React, so they fetch the current translation at the time of the call.
 */
import { type Account, type AdminForm, adminUpdateOf, changedFields } from '#model/admin/accounts';
import { messageOf } from '#model/errors';
import { consoleLink } from '#model/knowledge/portal-links';
import { portalOf } from '#page/knowledge/portal';
import { superAdminUpdateAdminAndUsers } from '#page/outside/cloud/administration';
import { desktop } from '#page/outside/desktop';
import { showAlert } from '#page/ui/overlays/modals';
import { currentTranslation } from '#page/ui/text/translation';
import type { ConsoleStore } from '../store';
import { submitForm } from '../submit';

export function handleSaveAdmin(
  store: ConsoleStore,
  admin: Account,
  form: AdminForm,
): Promise<void> {
  return submitForm(store, {
    // The listed account is the baseline against which the converted form is compared, so it must
    // be the one that the form was made from.
    save: () => superAdminUpdateAdminAndUsers(admin.id, changedFields(admin, adminUpdateOf(form))),
    successText: currentTranslation().t('userManagement.success.adminUpdated'),
    // An empty error message also falls back to the fixed text, which ?? would not do.
    onFailure(cause) {
      console.error('Failed to save admin settings and propagate to users', cause);
      return messageOf(cause) || 'Update failed';
    },
  });
}

export function openPortal(admin: Account): void {
  const portal = portalOf(admin.id);
  if (portal) desktop.openExternal(consoleLink(portal));
  else showAlert(currentTranslation().t('kb.noPortal'), 'info');
}
