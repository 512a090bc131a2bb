import { ask } from '#page/hub/dialogs';
import { getSettings } from '#page/outside/cloud/user-documents';
import { currentSession, onSessionChange } from '#page/session/session';
import { message } from '#page/ui/message';
import { currentTranslation } from '#page/ui/translation';
import { handleLogout } from './sign-out';

const pause = 120_000;

/** Asks the cloud again and again whether the signed-in account is still good, and else signs it out. */
export function checkAccounts(): void {
  let checked: string | undefined;
  let timer: ReturnType<typeof setInterval> | undefined;
  const follow = () => {
    const uid = currentSession().user?.uid;
    if (uid === checked) return;
    checked = uid;
    clearInterval(timer);
    if (uid) timer = setInterval(() => void check(uid), pause);
  };
  follow();
  onSessionChange(follow);
}

/** A question that something else has replaced, or a guide that could not be saved, comes back with the next check. */
async function check(uid: string): Promise<void> {
  const refusal = await refusalOf(uid);
  if (!refusal || currentSession().user?.uid !== uid) return;
  const { t } = currentTranslation();
  const answer = await ask({
    type: 'info',
    title: t(`modals.forceLogout.${refusal}Title`),
    message: message(t, `modals.forceLogout.${refusal}Message`),
    confirmText: 'OK',
    showCancelButton: false,
    dismissOnBackdropClick: false,
  });
  if (answer === 'confirmed') await handleLogout('fold');
}

async function refusalOf(uid: string): Promise<'deleted' | 'disabled' | undefined> {
  try {
    const settings = await getSettings(uid);
    if (!settings) return 'deleted';
    return settings.isDisabled ? 'disabled' : undefined;
  } catch (error) {
    console.error('Error checking user status:', error);
    return undefined;
  }
}
