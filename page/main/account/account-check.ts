/*
 * Keeps one interval running for whoever is signed in and moves it along with the session. Each
 * check reads the account's settings from the cloud; a missing or disabled account brings up a
 * message with a single button, and confirming it signs the user out.
 */
import { getSettings } from '#page/outside/cloud/accounts/user-documents';
import { currentSession, onSessionChange } from '#page/session/session';
import { ask } from '#page/ui/overlays/modals';
import { message } from '#page/ui/text/message';
import { currentTranslation } from '#page/ui/text/translation';
import { handleLogout } from './sign-out';

const checkIntervalMs = 120_000;

/** Polls the cloud for the signed-in account, and signs it out if it was deleted or disabled. */
export function checkAccounts(): void {
  let checked: string | undefined;
  let timer: ReturnType<typeof setInterval> | undefined;
  const sync = () => {
    const uid = currentSession().user?.uid;
    // Session changes that keep the same user must not restart the interval, or frequent changes
    // could put off the check forever.
    if (uid === checked) return;
    checked = uid;
    clearInterval(timer);
    if (uid) timer = setInterval(() => void check(uid), checkIntervalMs);
  };
  sync();
  onSessionChange(sync);
}

/** If the open guide cannot be saved and the user stays, the next check tries again. */
async function check(uid: string): Promise<void> {
  const refusal = await refusalOf(uid);
  // The session may have changed during the request; a late refusal must not sign out the next
  // user.
  if (!refusal || currentSession().user?.uid !== uid) return;
  const { t } = currentTranslation();
  const answer = await ask({
    key: 'account-refused',
    type: 'info',
    title: t(`modals.forceLogout.${refusal}Title`),
    message: message(t, `modals.forceLogout.${refusal}Message`),
    confirmText: 'OK',
    showCancelButton: false,
    dismissOnBackdropClick: false,
    comesByItself: true,
  });
  if (answer === 'confirmed') await handleLogout({ unsavedEdits: 'save' });
}

async function refusalOf(uid: string): Promise<'deleted' | 'disabled' | undefined> {
  try {
    const settings = await getSettings(uid);
    if (!settings) return 'deleted';
    return settings.isDisabled ? 'disabled' : undefined;
  } catch (error) {
    // A failed request says nothing about the account, so it counts as no refusal.
    console.error('Error checking user status:', error);
    return undefined;
  }
}
