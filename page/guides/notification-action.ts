import type { NotificationAction } from '#page/hub/jobs/state';
import { currentHub } from '#page/hub/store';
import { handleViewGuide } from './open-guide';

/** The action of a notification that leads to a guide. It does nothing once the guide has been deleted. */
export function openGuideAction(id: string): NotificationAction {
  return {
    kind: 'guide',
    async run() {
      if (currentHub().guides.some((guide) => guide.id === id)) await handleViewGuide({ id });
    },
  };
}
