/** What the cloud, the sign-in window and the pages agree on for SAML single sign-on. */
import type { SamlConfig } from './user';

export const FUNCTIONS_REGION = 'europe-west1';

/** Where identity providers post their responses. */
export const CALLBACK_PATH = '/__/auth/handler';
/** The embedded cloud's page that redirects to the provider named by `?providerId=`. */
export const START_PATH = '/__/auth/start';

/** The cloud's page reports the outcome of a sign-in in its title, after one of these prefixes. */
export const SUCCESS_PREFIX = 'SSO_SUCCESS:';
export const ERROR_PREFIX = 'SSO_ERROR:';

export const SSO_PORT_TAKEN =
  'Single sign-on is unavailable: its port is in use by another program.';

/** What an administrator submits. The cloud assigns the provider id. */
export type SamlSettings = Omit<SamlConfig, 'providerId'>;

export type SsoResult =
  | { readonly success: true; readonly idToken: string }
  | { readonly success: false; readonly error: string };

interface CloudLocation {
  readonly cloud: { readonly authDomain: string };
  readonly embedded?: { readonly functions?: number };
}

/** The origin of the cloud's sign-in pages. Undefined while another program has the embedded cloud's port. */
export function signInOrigin({ cloud, embedded }: CloudLocation): string | undefined {
  if (!embedded) return `https://${cloud.authDomain}`;
  return embedded.functions ? `http://127.0.0.1:${embedded.functions}` : undefined;
}

/** The values that an administrator registers with the identity provider. */
export function serviceProviderAt(origin: string) {
  return { callbackUrl: `${origin}${CALLBACK_PATH}`, spEntityId: new URL(origin).host };
}

export type ServiceProvider = ReturnType<typeof serviceProviderAt>;
