import { onAuthChange } from '#page/outside/cloud/accounts/accounts';
import { initializeFirebase } from '#page/outside/cloud/client';
import {
  subscribeToBranding,
  subscribeToSharedTemplates,
  subscribeToTemplates,
  subscribeToUser,
} from '#page/outside/cloud/live-documents';
import { setLook } from './look';
import { beginSession, updateSession, onSessionChange } from './session';
import { setStoredSettings } from './settings';
import { signOut } from './sign-out';

/**
 * Connects to the cloud and keeps the session in sync for the lifetime of the page. Throws if the
 * cloud client cannot be initialized.
 */
export function startSession(): void {
  initializeFirebase();
  const settings = keyedSubscription((uid) =>
    subscribeToUser(uid, (stored) => {
      if (stored !== 'missing') return setStoredSettings(uid, stored);
      console.error(`The settings of ${uid} are gone. Signing out.`);
      void signOut();
    }),
  );
  const own = keyedSubscription((uid) =>
    subscribeToTemplates(uid, (templates) => updateSession({ templates })),
  );
  const shared = keyedSubscription((adminId) =>
    subscribeToSharedTemplates(adminId, (sharedTemplates) => updateSession({ sharedTemplates })),
  );
  const branding = keyedSubscription((tenantId) =>
    subscribeToBranding(tenantId, (kbBranding) => updateSession({ kbBranding })),
  );

  onSessionChange(({ isLoading, user, userDocument, userSettings, tenantId }) => {
    // A disabled account can read only its settings, and a denied listener never recovers.
    // Unsubscribe now and resubscribe when the account is re-enabled.
    const isDisabled = userDocument?.isDisabled;
    own(isDisabled ? undefined : user?.uid);
    shared(isDisabled ? undefined : userDocument?.createdBy);
    branding(isDisabled ? undefined : tenantId);
    if (isLoading) return;
    const { theme, primaryColor, documentPrimaryColor, lang } = userSettings;
    setLook(userDocument && { theme, primaryColor, documentPrimaryColor, lang });
  });
  onAuthChange((user) => {
    beginSession(user);
    settings(user?.uid);
  });
}

/** Manages a single subscription, resubscribing only when the id changes. */
function keyedSubscription(
  subscribe: (id: string) => () => void,
): (id: string | undefined) => void {
  let current: string | undefined;
  let unsubscribe: (() => void) | undefined;
  return (id) => {
    if (id === current) return;
    unsubscribe?.();
    current = id;
    unsubscribe = id ? subscribe(id) : undefined;
  };
}
