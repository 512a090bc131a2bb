/** Closes the settings from other areas, which may not import them. */
import { ask } from '#page/ui/overlays/modals';
import { message } from '#page/ui/text/message';
import { currentTranslation } from '#page/ui/text/translation';
import { closeDialog } from './dialogs';

type Check = () => boolean;

let check: Check | undefined;

/** The open settings tell here whether some of their texts are not saved. Returns the function that ends this. */
export function reportUnsavedSettings(next: Check): () => void {
  check = next;
  return () => {
    check = undefined;
  };
}

export function hasUnsavedSettings(): boolean {
  return check?.() ?? false;
}

/** Asks only if something would be lost. False if the user stays. */
export async function confirmLeavingSettings(): Promise<boolean> {
  if (!hasUnsavedSettings()) return true;
  const { t } = currentTranslation();
  const answer = await ask({
    key: 'unsaved-settings',
    type: 'question',
    title: t('modals.unsavedChanges.title'),
    message: message(t, 'modals.unsavedChanges.inSettings'),
    confirmText: t('modals.unsavedChanges.discard'),
    isDestructive: true,
  });
  return answer === 'confirmed';
}

/** False if the user stays, because of texts that are not saved. */
export async function leaveSettings(): Promise<boolean> {
  const isLeaving = await confirmLeavingSettings();
  if (isLeaving) closeDialog('settings');
  return isLeaving;
}
