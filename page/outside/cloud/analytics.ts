import type { Analytics } from 'firebase/analytics';
import type { FirebaseApp } from 'firebase/app';
import { desktop } from '../desktop';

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

/** Never fails and keeps nobody waiting: a sign-in must not depend on it. */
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
    if (event === 'login')
      sdk.setUserProperties(analytics, {
        app_name: 'VELDO',
        app_version: await desktop.getVersion(),
      });
    // The overloads of the SDK name each event of its own; both events are among them.
    sdk.logEvent(analytics, event as string, details);
  })().catch((error) => console.warn('Could not log event to Firebase Analytics:', error));
}
