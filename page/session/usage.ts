import type { UsageEvent } from '#model/account/logs';
import type { Guide } from '#model/guide/guide';
import { addUsageEntry } from '#page/outside/cloud/logs/logs';
import { currentSession } from './session';

/**
 * Counts a created or opened guide for the user's tenant, in the background. Nothing is written for a super
 * administrator, nor once the guide's owner has signed out: the entry would be the next user's.
 */
export function logUsage(
  action: UsageEvent['action'],
  guide: Pick<Guide, 'id' | 'title' | 'userId'>,
): void {
  const { user, userDocument, tenantId } = currentSession();
  if (!user || !tenantId || user.uid !== guide.userId) return;
  if (userDocument?.role === 'superadmin') return;
  void addUsageEntry({
    userId: user.uid,
    adminId: tenantId,
    action,
    guideId: guide.id,
    guideTitle: guide.title,
  });
}
