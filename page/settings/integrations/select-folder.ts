/*
 * Takes the user from the Google token through the picker to the stored setting. It reports its
 * failures itself: a refused save with an alert, a thrown error with its reason.
 */
import { messageOf } from '#model/errors';
import { showDrivePicker } from '#page/outside/drive/account';
import { getGoogleAccessToken } from '#page/session/drive-account';
import { updateUserSettings } from '#page/session/settings';
import { showAlert, showModal } from '#page/ui/overlays/modals';
import { plain } from '#page/ui/text/message';
import { currentTranslation } from '#page/ui/text/translation';

/** Lets the user pick the Drive folder for copies of guides. */
export async function handleSelectFolder(): Promise<void> {
  const { t } = currentTranslation();
  try {
    const folder = await showDrivePicker(await getGoogleAccessToken());
    // Without a folder there is nothing to save, and no message appears.
    if (folder && !(await updateUserSettings({ googleDriveFolder: folder })))
      showAlert(t('common.errorSave'));
  } catch (error) {
    // An error without a text still gets a readable reason.
    const reason = messageOf(error) || t('common.unknownError');
    showModal({
      type: 'error',
      title: t('settings.error.folderPickerTitle'),
      message: plain(t('settings.error.folderPickerMessage', reason)),
      confirmText: t('common.ok'),
    });
  }
}
