import type { GoogleHosts } from '#model/account/google';
import type { YoutubeHosts } from '#model/guide/steps/youtube-link';

/**
 * What a page must know before its first script runs. The page scheme serves it as `/configuration.js`,
 * which sets `globalThis.veldoConfiguration`, or `veldoConfigurationError` if there is none.
 */
export interface PageConfiguration {
  /** The cloud project, as the Firebase SDK takes it. */
  readonly cloud: {
    readonly apiKey: string;
    readonly authDomain: string;
    readonly projectId: string;
    readonly storageBucket?: string;
    readonly appId?: string;
    /** Analytics runs only with it. */
    readonly measurementId?: string;
  };
  /** Loopback ports of the embedded cloud; absent when a real project is set. */
  readonly embedded?: {
    readonly auth: number;
    readonly firestore: number;
    readonly storage?: number;
    readonly functions?: number;
    readonly ai?: number;
  };
  /** The AI service in use; absent when there is none. */
  readonly aiService?: { readonly url: string; readonly isEmbedded: boolean };
  /** The languages that the user has chosen in the system, the preferred one first. */
  readonly systemLanguages?: readonly string[];
  /** The host that is probed to tell whether the machine is online; absent: that of the AI service. */
  readonly connectivityUrl?: string;
  /** Base64 of the 32 bytes with which integration secrets are sealed in the user document. */
  readonly sealingKey?: string;
  /** Absent when the build has no Google client. */
  readonly google?: { readonly hosts: GoogleHosts; readonly apiKey: string };
  /** The origin of Microsoft Graph. */
  readonly graphOrigin?: string;
  readonly youtubeHosts?: YoutubeHosts;
  /** The style sheet of the web-font service that exported pages refer to. */
  readonly webFontUrl?: string;
  /** The help page that the account menu opens. */
  readonly helpUrl?: string;
  /** The origin of the web portal that serves the knowledge bases. */
  readonly portalUrl?: string;
  /** Addresses of what a person accepts when registering. */
  readonly legalPages?: { readonly legalNotice?: string; readonly privacyPolicy?: string };
}
