import { membersOf, tryParseJson } from '#model/json';
import {
  confluenceSite,
  type ConfluenceSite,
  isCloudAddress,
} from '#model/publish/confluence-urls';
import { buildSetting } from '../../shell/settings/build-settings';
import { fetchWithLogin, RedirectError } from '../fetch-with-login';

/** Whether it is a Cloud site, by origin, for as long as the program runs. */
const answers = new Map<string, boolean>();

export async function findConfluenceSite(
  siteUrl: string,
  signal: AbortSignal,
): Promise<ConfluenceSite> {
  const origin = originOf(siteUrl);
  let isCloud = isCloudAddress(siteUrl, buildSetting('CONFLUENCE_CLOUD_DOMAIN'));
  if (!isCloud) {
    isCloud = answers.get(origin) ?? (await answersAsCloud(origin, signal));
    answers.set(origin, isCloud);
  }
  return confluenceSite(siteUrl, isCloud);
}

export function originOf(siteUrl: string): string {
  const site = URL.parse(siteUrl);
  if (site && /^https?:$/.test(site.protocol)) return site.origin;
  throw new Error(`The Confluence URL must begin with "https://" or "http://".`);
}

/** Server and Data Center may answer with anything, such as a redirect to their login page. */
async function answersAsCloud(origin: string, signal: AbortSignal): Promise<boolean> {
  try {
    const response = await fetchWithLogin(`${origin}/_edge/tenant_info`, { signal });
    const { cloudId } = membersOf(tryParseJson(await response.text()));
    return response.ok && typeof cloudId === 'string';
  } catch (cause) {
    if (cause instanceof RedirectError) return false;
    throw cause;
  }
}
