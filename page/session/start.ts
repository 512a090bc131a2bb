import { onAuthChange } from '#page/outside/cloud/accounts';
import { initializeFirebase } from '#page/outside/cloud/client';
import {
  followBranding,
  followSharedTemplates,
  followTemplates,
  followUser,
} from '#page/outside/cloud/live-documents';
import { takeLook } from './look';
import { beginSession, learn, onSessionChange } from './session';
import { takeStoredSettings } from './settings';
import { signOut } from './sign-out';

/**
 * Connects to the cloud and follows who is signed in and what holds for them, for as long as the page lives.
 * Fails when the cloud cannot be used at all.
 */
export function startSession(): void {
  initializeFirebase();
  const settings = following((uid) =>
    followUser(uid, (stored) => {
      if (stored !== 'missing') return takeStoredSettings(uid, stored);
      console.error(`The settings of ${uid} are gone. Signing out.`);
      void signOut();
    }),
  );
  const own = following((uid) => followTemplates(uid, (templates) => learn({ templates })));
  const shared = following((adminId) =>
    followSharedTemplates(adminId, (sharedTemplates) => learn({ sharedTemplates })),
  );
  const branding = following((tenantId) =>
    followBranding(tenantId, (kbBranding) => learn({ kbBranding })),
  );

  onSessionChange(({ isLoading, user, userDocument, userSettings, tenantId }) => {
    // A disabled account is refused all but its settings, for good. Whoever is let in again has to ask again.
    const isRefused = userDocument?.isDisabled;
    own(isRefused ? undefined : user?.uid);
    shared(isRefused ? undefined : userDocument?.createdBy);
    branding(isRefused ? undefined : tenantId);
    if (isLoading) return;
    const { theme, primaryColor, documentPrimaryColor, lang } = userSettings;
    takeLook(userDocument && { theme, primaryColor, documentPrimaryColor, lang });
  });
  onAuthChange((user) => {
    beginSession(user);
    settings(user?.uid);
  });
}

/** Holds one subscription, which starts anew only when its subject changes. */
function following(subscribe: (id: string) => () => void): (id: string | undefined) => void {
  let current: string | undefined;
  let stop: (() => void) | undefined;
  return (id) => {
    if (id === current) return;
    stop?.();
    current = id;
    stop = id ? subscribe(id) : undefined;
  };
}
