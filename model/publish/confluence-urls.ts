const DEFAULT_CONFLUENCE_CLOUD_DOMAIN = '.atlassian.net';
const API_PATH = '/rest/api';

/** Where a Confluence site has its APIs. */
export interface ConfluenceSite {
  /** Of API v1. Cloud has kept only its searches and attachments. */
  readonly apiBase: string;
  /** Of API v2, which only Cloud has. */
  readonly cloudApiBase?: string;
}

/** Cloud sites can have other addresses too. */
export function isCloudAddress(
  siteUrl: string,
  cloudDomain = DEFAULT_CONFLUENCE_CLOUD_DOMAIN,
): boolean {
  return URL.parse(siteUrl)?.host.endsWith(cloudDomain) ?? false;
}

/** @param siteUrl as the user typed it */
export function confluenceSite(siteUrl: string, isCloud: boolean): ConfluenceSite {
  const apiBase = ensureApiBase(siteUrl, isCloud);
  return isCloud ? { apiBase, cloudApiBase: `${rootOf(apiBase)}/api/v2` } : { apiBase };
}

/** The base of API v1. */
export function ensureApiBase(siteUrl: string, isCloud: boolean): string {
  // Whatever page's URL was pasted: Cloud has everything below "/wiki".
  if (isCloud) return `${new URL(siteUrl).origin}/wiki${API_PATH}`;
  const url = siteUrl.trim().replace(/\/$/, '');
  return url.endsWith(API_PATH) ? url : url + API_PATH;
}

/** The URL of a page, from the `webui` path that API v1 gives for it. */
export function confluencePageUrl(apiBase: string, webui: string): string {
  return rootOf(apiBase) + webui.replace(/^\/wiki\//, '/').replace(/^\/?/, '/');
}

function rootOf(apiBase: string): string {
  return apiBase.slice(0, -API_PATH.length);
}
