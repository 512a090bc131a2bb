import type { PageConfiguration } from '#bridge/configuration';
import { isLanguage } from '#locales/languages';
import { type GoogleHosts, publicGoogleHosts } from '#model/account/google';
import { publicMicrosoftHosts } from '#model/account/microsoft';
import { publicYoutubeHosts, type YoutubeHosts } from '#model/guide/steps/youtube-link';

declare global {
  /** Set by `/configuration.js`, which the page loads before its own script. */
  // oxlint-disable-next-line no-var
  var veldoConfiguration: PageConfiguration | undefined;
  /** Why there is none. */
  // oxlint-disable-next-line no-var
  var veldoConfigurationError: string | undefined;
}

export function pageConfiguration(): PageConfiguration {
  const { veldoConfiguration, veldoConfigurationError } = globalThis;
  if (veldoConfiguration) return veldoConfiguration;
  throw new Error(veldoConfigurationError ?? 'The page was given no configuration of the cloud.');
}

/**
 * Returns the first of the system's languages that the program speaks. `navigator.language` names another where
 * Chromium has no interface in it, as in Basque and Galician.
 */
export function systemLocale(): string {
  const languages = globalThis.veldoConfiguration?.systemLanguages ?? [];
  const spoken = languages.find((tag) => isLanguage(tag.slice(0, 2).toLowerCase()));
  return spoken ?? navigator.language;
}

/** Returns the URLs of the legal pages that a user accepts when registering. */
export function legalPages(): NonNullable<PageConfiguration['legalPages']> {
  return pageConfiguration().legalPages ?? {};
}

/** Undefined if this build cannot sign in to Google. */
export function googleConfiguration(): PageConfiguration['google'] {
  return globalThis.veldoConfiguration?.google;
}

export function googleHosts(): GoogleHosts {
  return googleConfiguration()?.hosts ?? publicGoogleHosts;
}

export function graphOrigin(): string {
  return globalThis.veldoConfiguration?.graphOrigin ?? publicMicrosoftHosts.graph;
}

export function youtubeHosts(): YoutubeHosts {
  return globalThis.veldoConfiguration?.youtubeHosts ?? publicYoutubeHosts;
}

/** Empty if exported pages are to load no font. */
export function webFontUrl(): string {
  return globalThis.veldoConfiguration?.webFontUrl ?? 'https://fonts.googleapis.com/css2';
}
