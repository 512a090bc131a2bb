/** The integrations of the publish menu. Each opens its dialog, or leads to its missing settings. */
import type { TextKey } from '#locales/translate';
import {
  isConfluenceConfigured,
  isFtpConfigured,
  isWordPressConfigured,
} from '#model/account/integrations';
import { openDialog } from '#page/hub/dialogs';
import { currentSession } from '#page/session/session';
import { isSharePointSignedIn } from '#page/session/sharepoint-account';
import { useYouTubeAccount } from '#page/session/youtube-account';
import { showModal } from '#page/ui/overlays/modals';
import { message } from '#page/ui/text/message';
import { currentTranslation } from '#page/ui/text/translation';
import type { ExportInput } from './contract';
import { hasRecordings } from './recorded-video';

/**
 * The settings are read from the session at each call, so what the user has just entered counts at
 * the next attempt. The dialog gets only the guides, not the rest of the export input.
 */
export function openConfluenceDialog({ guide, allGuides }: ExportInput): void {
  if (isConfluenceConfigured(currentSession().userSettings.confluenceSettings))
    openDialog('publishToConfluence', { guide, allGuides });
  else showNotConfigured('confluence.settings.notConfigured');
}

/**
 * Follows the same pattern as Confluence: complete settings open the dialog, others lead to the
 * warning with its own reason.
 */
export function openWordPressDialog({ guide, allGuides }: ExportInput): void {
  if (isWordPressConfigured(currentSession().userSettings.wordpressSettings))
    openDialog('publishToWordPress', { guide, allGuides });
  else showNotConfigured('wordpress.settings.notConfigured');
}

/**
 * Here a sign-in decides, not stored settings, and the dialog is given the guide alone.
 */
export function openSharePointDialog({ guide }: ExportInput): void {
  if (isSharePointSignedIn()) openDialog('publishToSharePoint', { guide });
  else showNotConfigured('sharepoint.settings.notConfigured');
}

export function openFtpDialog({ guide, allGuides }: ExportInput): void {
  if (isFtpConfigured(currentSession().userSettings.ftpSettings))
    openDialog('publishViaFtp', { guide, allGuides });
  else showNotConfigured('ftp.settings.notConfigured');
}

/** Has a video made, whose preview then opens with the upload form. */
export function openYouTubeDialog(input: ExportInput): void {
  // `getState` reads the store once without subscribing, which is what a plain function outside a
  // component needs.
  if (!useYouTubeAccount.getState().isConnected)
    return showNotConfigured('app.youtube.settings.notConfigured');
  const handOver = { input, isForYoutube: true };
  // Without a recording there is nothing to choose, so the dialog for the generated video opens at
  // once.
  if (!hasRecordings(input.guide)) return openDialog('videoExport', handOver);
  const { t } = currentTranslation();
  // Both the confirm and the cancel button are choices here, and each opens a dialog. Leaving
  // without a choice therefore needs the separate dismiss button or a click on the backdrop,
  // neither of which has a handler here.
  showModal({
    type: 'question',
    title: t('youtube.publish.chooseVideoType'),
    message: message(t, 'youtube.publish.chooseVideoTypeMessage'),
    confirmText: t('export.video'),
    onConfirm: () => openDialog('videoExport', handOver),
    cancelText: t('export.videoOriginal'),
    onCancel: () => openDialog('videoOriginalExport', handOver),
    showDismissButton: true,
    dismissText: t('common.cancel'),
    dismissOnBackdropClick: true,
  });
}

/**
 * Confirming opens the integrations tab of the settings. The publishing is not resumed afterwards:
 * the user starts it again from the menu.
 */
function showNotConfigured(reason: TextKey): void {
  const { t } = currentTranslation();
  showModal({
    type: 'warning',
    title: t('modals.notConfigured.title'),
    message: message(t, reason),
    confirmText: t('modals.notConfigured.confirmText'),
    onConfirm: () => openDialog('settings', { tab: 'integrations' }),
  });
}
