import { savedOrQueued } from '#page/session/settings';
import { showAlert } from '#page/ui/overlays/modals';
import { currentTranslation } from '#page/ui/text/translation';

/** Resolves to whether a write succeeded. Offline, one that waits counts as saved. */
export function succeeds(write: Promise<void>): Promise<boolean> {
  const outcome = write.then(
    () => true,
    (error: unknown) => {
      console.warn('A template could not be written:', error);
      return false;
    },
  );
  return savedOrQueued(outcome);
}

export function showSaveError(): void {
  showAlert(currentTranslation().t('common.errorSave'));
}
