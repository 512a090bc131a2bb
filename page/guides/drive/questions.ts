/** What the user is asked or told around copies in Drive. */
import type { TextKey, Translate } from '#locales/translate';
import { openDialog } from '#page/hub/dialogs';
import { currentHub } from '#page/hub/store';
import { googleConfiguration } from '#page/outside/configuration';
import { ask, showModal } from '#page/ui/overlays/modals';
import { type Message, message, plain } from '#page/ui/text/message';
import { currentTranslation } from '#page/ui/text/translation';

/** @param name the guide's title, if a job asks: the user may be busy with another guide by then */
export function confirmOverwritingLocal(name?: string): Promise<boolean> {
  return confirmOverwriting('modals.overwrite.localTitle', 'app.cloud.overwriteLocalConfirm', name);
}

export function confirmOverwritingCopy(name: string): Promise<boolean> {
  return confirmOverwriting('modals.overwrite.cloudTitle', 'cloud.overwriteCloudConfirm', name);
}

export function confirmDeletion(displayName: string): Promise<boolean> {
  const { t } = currentTranslation();
  return confirmLoss(
    t('modals.confirmDelete.cloudFileTitle'),
    message(t, 'library.confirmDeleteFromCloud', displayName),
    t('modals.confirmDelete.confirmText'),
  );
}

function confirmOverwriting(title: TextKey, text: TextKey, name?: string): Promise<boolean> {
  const { t } = currentTranslation();
  // While the job has its card on screen, that names the guide.
  const heading = name && !currentHub().frontJobId ? `${t(title)}: ${name}` : t(title);
  return confirmLoss(heading, message(t, text), t('modals.overwrite.confirmText'));
}

async function confirmLoss(title: string, text: Message, confirmText: string): Promise<boolean> {
  const question = { title, message: text, confirmText, isDestructive: true };
  return (await ask({ type: 'warning', ...question })) === 'confirmed';
}

export function showNoCloudVersion(): void {
  const { t } = currentTranslation();
  showModal({ type: 'info', title: 'Info', message: message(t, 'cloud.noCloudVersion') });
}

/** What keeps the user from Drive, and what to do about it. */
export function setUpHint(t: Translate): string {
  return t(
    googleConfiguration() ? 'library.cloudNotConfiguredSubtitle' : 'settings.googleNotSetUp',
  );
}

export function openDriveSettings(): void {
  openDialog('settings', { tab: 'integrations' });
}

export function offerDriveSettings(): void {
  const { t } = currentTranslation();
  showModal({
    type: 'info',
    title: t('library.cloudNotConfigured'),
    message: plain(setUpHint(t)),
    confirmText: t('settings.title'),
    onConfirm: openDriveSettings,
  });
}
