const DEFAULT_CONFLUENCE_CLOUD_DOMAIN = '.atlassian.net';
const API_PATH = '/rest/api';

/** The base of the REST API, from the site's URL as the user typed it. Cloud sites serve it below "/wiki". */
export function ensureApiBase(
  siteUrl: string,
  cloudDomain = DEFAULT_CONFLUENCE_CLOUD_DOMAIN,
): string {
  const url = siteUrl.trim().replace(/\/$/, '');
  if (url.endsWith(API_PATH)) return url;
  return url.endsWith(cloudDomain) ? `${url}/wiki${API_PATH}` : url + API_PATH;
}

/** The URL of a page, from the `webui` path that the API gives for it. */
export function confluencePageUrl(apiBase: string, webui: string): string {
  const path = webui.replace(/^\/wiki\//, '/').replace(/^\/?/, '/');
  return apiBase.slice(0, -API_PATH.length) + path;
}
