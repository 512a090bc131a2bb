import { closeGuide, type ReleaseOptions } from '#page/guides/open-guide';
import { logoutUser } from '#page/outside/cloud/accounts/accounts';
import { beginSession, onSessionChange } from '#page/session/session';
import { showModal } from '#page/ui/overlays/modals';
import { message } from '#page/ui/text/message';
import { currentTranslation } from '#page/ui/text/translation';

/** Saves and closes the open guide, then signs out. With `unsavedEdits: 'save'` the user has no choice, and is not asked. */
export async function handleLogout(options?: ReleaseOptions): Promise<void> {
  if (!(await closeGuide('loading', options))) return;
  try {
    await logoutUser();
  } catch (error) {
    console.error('Error logging out:', error);
    beginSession(null);
  }
}

/** Signs out a user whose account is gone. The sign-in screen then says why. */
export async function signOutDeletedAccount(): Promise<void> {
  // Every message closes at the end of a session, which comes somewhat later than the answer to the sign-out.
  const ended = new Promise<void>((resolve) => {
    const unsubscribe = onSessionChange(({ user }) => {
      if (user) return;
      unsubscribe();
      resolve();
    });
  });
  await handleLogout({ unsavedEdits: 'save' });
  await ended;
  const { t } = currentTranslation();
  showModal({
    key: 'account-refused',
    type: 'info',
    title: t('modals.forceLogout.deletedTitle'),
    message: message(t, 'auth.errorDeletedAccount'),
  });
}
