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
  const settings = following((uid) => {
    const stops = [
      followUser(uid, (stored) => {
        if (stored !== 'missing') return takeStoredSettings(uid, stored);
        console.error(`The settings of ${uid} are gone. Signing out.`);
        void signOut();
      }),
      followTemplates(uid, (templates) => learn({ templates })),
    ];
    return () => stops.forEach((stop) => stop());
  });
  const shared = following((adminId) =>
    followSharedTemplates(adminId, (sharedTemplates) => learn({ sharedTemplates })),
  );
  const branding = following((tenantId) =>
    followBranding(tenantId, (kbBranding) => learn({ kbBranding })),
  );

  onSessionChange(({ isLoading, userDocument, userSettings, tenantId }) => {
    shared(userDocument?.createdBy);
    branding(tenantId);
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
