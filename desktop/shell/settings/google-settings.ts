import type { PageConfiguration } from '#bridge/configuration';
import { type GoogleHosts, publicGoogleHosts } from '#model/account/google';
import { buildSetting } from './build-settings';

/** The configured origins, and the public ones for those that are not set. */
export function googleHosts(): GoogleHosts {
  const hosts = { ...publicGoogleHosts, ...buildSetting('GOOGLE_HOSTS') };
  const originOf = (name: keyof GoogleHosts) => {
    const url = URL.parse(hosts[name]);
    if (!url?.protocol.startsWith('http'))
      throw new Error(`GOOGLE_HOSTS: "${hosts[name]}" is no web address.`);
    return url.origin;
  };
  return {
    accounts: originOf('accounts'),
    tokens: originOf('tokens'),
    api: originOf('api'),
    people: originOf('people'),
    loader: originOf('loader'),
  };
}

/** What pages know about Google; undefined if this build cannot sign in there. */
export function googleConfiguration(): PageConfiguration['google'] {
  if (!buildSetting('GOOGLE_CLIENT_ID')) return undefined;
  return { hosts: googleHosts(), apiKey: buildSetting('GOOGLE_API_KEY') ?? '' };
}
