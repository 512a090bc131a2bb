import type { PageConfiguration } from '#bridge/configuration';
import { publicYoutubeHosts, type YoutubeHosts } from '#model/guide/youtube-link';

declare global {
  /** Set by `/configuration.js`, which the page loads before its own script. */
  // oxlint-disable-next-line no-var
  var veldoConfiguration: PageConfiguration | undefined;
}

export function pageConfiguration(): PageConfiguration {
  if (!globalThis.veldoConfiguration)
    throw new Error('The page was given no configuration of the cloud.');
  return globalThis.veldoConfiguration;
}

/** Returns the URLs of the legal pages that a user accepts when registering. */
export function legalPages(): NonNullable<PageConfiguration['legalPages']> {
  return pageConfiguration().legalPages ?? {};
}

export function youtubeHosts(): YoutubeHosts {
  return globalThis.veldoConfiguration?.youtubeHosts ?? publicYoutubeHosts;
}

/** Empty if exported pages are to load no font. */
export function webFontUrl(): string {
  return globalThis.veldoConfiguration?.webFontUrl ?? 'https://fonts.googleapis.com/css2';
}
