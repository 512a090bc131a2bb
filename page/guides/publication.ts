import type { Guide } from '#model/guide/guide';
import { currentHub, onHubChange } from '#page/hub/store';
import { subscribeToPublishedGuide } from '#page/outside/cloud/live-documents';
import { currentSession, onSessionChange } from '#page/session/session';
import { changeGuide } from './open-guide';

/** Published nowhere. */
const unpublished = {
  isPublishedToKB: false,
  publishedCategoryId: null,
  publishedSubcategoryId: null,
  kbIsUnlisted: false,
  kbExcludeFromAI: false,
} satisfies Partial<Guide>;

/**
 * While a published guide is open, it shows how often it is read, and learns when somebody takes it out of the
 * knowledge base. A knowledge base that cannot be reached changes nothing.
 */
export function followPublication(): void {
  let followed: string | undefined;
  let stop: (() => void) | undefined;
  const follow = () => {
    const { currentGuide } = currentHub();
    const { tenantId } = currentSession();
    const id = tenantId && currentGuide?.isPublishedToKB ? currentGuide.id : undefined;
    if (id === followed) return;
    stop?.();
    followed = id;
    stop = id && tenantId ? followGuide(tenantId, id) : undefined;
  };
  onHubChange(follow);
  onSessionChange(follow);
}

function followGuide(tenantId: string, id: string): () => void {
  return subscribeToPublishedGuide(tenantId, id, (entry) => {
    const isGone = entry === 'missing';
    const { views, helpfulVotes, totalVotes } = isGone ? {} : entry;
    const change = isGone ? unpublished : { views, helpfulVotes, totalVotes };
    changeGuide(id, (guide) => ({ ...guide, ...change }), { atOnce: isGone }).catch((error) =>
      console.error(`What the knowledge base says of ${id} could not be kept:`, error),
    );
  });
}
