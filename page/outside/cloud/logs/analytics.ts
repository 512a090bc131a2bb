import type { Analytics } from 'firebase/analytics';
import type { FirebaseApp } from 'firebase/app';
import { desktop } from '../../desktop';

type Sdk = typeof import('firebase/analytics');

let started: Promise<{ readonly sdk: Sdk; readonly analytics: Analytics } | undefined> | undefined;

/** Runs only with a measurement id: without one the SDK would still call the analytics host. */
export function startAnalytics(app: FirebaseApp): void {
  if (!app.options.measurementId) return;
  started = import('firebase/analytics')
    .then((sdk) => {
      const analytics = sdk.getAnalytics(app);
      sdk.setAnalyticsCollectionEnabled(analytics, true);
      return { sdk, analytics };
    })
    .catch((error) => {
      console.warn('Could not initialize Firebase Analytics:', error);
      return undefined;
    });
}

/** Fire and forget: analytics must never block or fail a sign-in. */
export function reportSignIn(
  uid: string,
  event: 'sign_up' | 'login',
  details: Readonly<Record<string, string | boolean>>,
): void {
  void (async () => {
    const found = await started;
    if (!found) return;
    const { sdk, analytics } = found;
    sdk.setUserId(analytics, uid);
    if (event === 'login' && details.method === 'email_password')
      sdk.setUserProperties(analytics, {
        app_name: 'VELDO',
        app_version: await desktop.getVersion(),
      });
    // The SDK has one overload per event name, so a union matches none of them.
    sdk.logEvent(analytics, event as string, details);
  })().catch((error) => console.warn('Could not log event to Firebase Analytics:', error));
}
