import type { Portal } from '#model/knowledge/portal-links';
import { pageConfiguration } from '#page/outside/configuration';
import { useSession } from '#page/session/session';

/** A tenant's portal, or undefined if this build has none. Link controls then say "kb.noPortal". */
export function portalOf(tenantId: string | undefined): Portal | undefined {
  const baseUrl = pageConfiguration().portalUrl?.replace(/\/+$/, '');
  return baseUrl && tenantId ? { baseUrl, tenantId } : undefined;
}

/** The portal of the signed-in user's tenant. */
export function usePortal(): Portal | undefined {
  return portalOf(useSession((session) => session.tenantId));
}
