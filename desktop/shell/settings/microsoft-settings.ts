import { type MicrosoftHosts, publicMicrosoftHosts } from '#model/account/microsoft';
import { buildSetting } from './build-settings';

/** The configured origins, and the public ones for those that are not set. */
export function microsoftHosts(): MicrosoftHosts {
  const { login, graph } = { ...publicMicrosoftHosts, ...buildSetting('MICROSOFT_HOSTS') };
  return { login: new URL(login).origin, graph: new URL(graph).origin };
}
