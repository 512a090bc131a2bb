/*
 * Answers the page's request for a single sign-on through the organisation's provider. It checks
 * the configuration, clears the cookies of earlier sign-ins and then hands over to the redirect
 * flow for an embedded cloud or to the pop-up flow for a real project. Whatever is thrown on the
 * way becomes a result with `success: false`, so the page gets an answer instead of a rejection.
 */
import { session } from 'electron';
import type { PageConfiguration } from '#bridge/configuration';
import { signInOrigin, SSO_PORT_TAKEN, type SsoResult } from '#model/account/single-sign-on';
import { messageOf } from '#model/errors';
import { handle } from '../../shell/bridge';
import { log } from '../../shell/log';
import { ORGANIZATION_HOST, signInThroughPopup } from './popup-flow';
import { signInThroughRedirect } from './redirect-flow';

const CONSUMER_HOST = 'login.live.com';

/**
 * The configuration is passed as a function so that each login reads the current one.
 */
export function registerSsoHandler(configuration: () => PageConfiguration | undefined): void {
  handle('ssoLogin', ({ providerId }) =>
    ssoLogin(providerId, configuration()).catch((error: unknown): SsoResult => ({
      success: false,
      error: messageOf(error),
    })),
  );
}

async function ssoLogin(
  providerId: string,
  configuration: PageConfiguration | undefined,
): Promise<SsoResult> {
  log(`[sso:login] Starting SSO SAML login for provider: ${providerId}`);
  if (!configuration) throw new Error('The cloud is not configured.');
  const origin = signInOrigin(configuration);
  if (!origin) throw new Error(SSO_PORT_TAKEN);
  // Awaited before a window opens, or the provider could still find the old session.
  await clearCookies([ORGANIZATION_HOST, CONSUMER_HOST, configuration.cloud.authDomain]);
  return configuration.embedded
    ? signInThroughRedirect(origin, providerId)
    : signInThroughPopup(origin, configuration.cloud, providerId);
}

/** Lets the user choose another account than last time. */
async function clearCookies(hosts: readonly string[]): Promise<void> {
  const { cookies } = session.defaultSession;
  try {
    for (const host of hosts) {
      const found = await cookies.get({ domain: host });
      for (const { name, domain = host, path = '/' } of found)
        await cookies.remove(`https://${domain.replace(/^\./, '')}${path}`, name);
      log(`[sso:login] Cleared ${found.length} cookies for ${host}`);
    }
  } catch (error) {
    // The sign-in goes on after this, at worst with the previous account still chosen.
    log(`[sso:login] Warning: could not clear SSO cookies: ${messageOf(error)}`);
  }
}
