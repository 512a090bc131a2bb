import type { Guide } from '#model/guide/guide';
import { currentHub, onHubChange } from '#page/hub/store';
import { subscribeToPublishedGuide } from '#page/outside/cloud/live-documents';
import { currentSession, onSessionChange } from '#page/session/session';
import { changeGuide, changeOpenGuide } from './open-guide';
import { isOpen } from './saving';

/** The fields of a guide that is not in the knowledge base. */
export const unpublished = {
  isPublishedToKB: false,
  publishedCategoryId: null,
  publishedSubcategoryId: null,
  kbIsUnlisted: false,
  kbExcludeFromAI: false,
} satisfies Partial<Guide>;

/**
 * While a published guide is open, keeps what it shows of its entry current, and unmarks it when it is removed from
 * the knowledge base. If the knowledge base is unreachable, nothing changes.
 */
export function watchPublication(): void {
  let subscribedId: string | undefined;
  let unsubscribe: (() => void) | undefined;
  const sync = () => {
    const { currentGuide } = currentHub();
    const { tenantId, user } = currentSession();
    // The previous user's guide can still be in memory; in this tenant it would look unpublished.
    // A preview can have the id of a local guide, which must not change with it.
    const isOwn = currentGuide && currentGuide.userId === user?.uid && isOpen(currentGuide);
    const id = tenantId && isOwn && currentGuide.isPublishedToKB ? currentGuide.id : undefined;
    if (id === subscribedId) return;
    unsubscribe?.();
    subscribedId = id;
    unsubscribe = id && tenantId ? subscribe(tenantId, id) : undefined;
  };
  onHubChange(sync);
  onSessionChange(sync);
}

function subscribe(tenantId: string, id: string): () => void {
  return subscribeToPublishedGuide(tenantId, id, (entry) => {
    if (entry !== 'missing') {
      const { views, helpfulVotes, totalVotes, isUnlisted, kbExcludeFromAI } = entry;
      const shown = { views, helpfulVotes, totalVotes, kbIsUnlisted: isUnlisted, kbExcludeFromAI };
      return changeOpenGuide((guide) => ({ ...guide, ...shown }));
    }
    changeGuide(id, (guide) => ({ ...guide, ...unpublished })).catch((error) =>
      console.error(`Could not mark ${id} as unpublished:`, error),
    );
  });
}
