/** Asking the AI service about many pictures, a few at a time. */
import { waitForUser } from '#page/hub/jobs/owner';
import type { Job } from '#page/hub/jobs/run-job';
import type { AiChunkDraft } from '#page/outside/ai';
import { currentTranslation } from '#page/ui/text/translation';

export interface AnsweredChunk<Item> {
  readonly items: readonly Item[];
  /** The index of its first item in the whole list. */
  readonly start: number;
  readonly answer: AiChunkDraft;
}

interface ChunkOptions<Item> {
  readonly size: number;
  readonly showsProgress?: boolean;
  ask(items: readonly Item[], isFirst: boolean): Promise<AiChunkDraft>;
}

/** Sends the chunks one after another. Fails if none of the answers was readable. */
export async function askInChunks<Item>(
  all: readonly Item[],
  job: Job,
  { size, showsProgress, ask }: ChunkOptions<Item>,
): Promise<readonly AnsweredChunk<Item>[]> {
  if (all.length === 0) throw new Error('No frames to process.');
  const reportProgress = (current: number) =>
    showsProgress && job.report({ progress: { current, total: all.length } });
  job.report({ status: currentTranslation().t('app.loader.aiAnalyzingSteps') });
  reportProgress(0);

  const chunks: AnsweredChunk<Item>[] = [];
  for (let start = 0; start < all.length; start += size) {
    // A request carries the token of whoever is signed in.
    await waitForUser(job.userId, job.signal);
    const items = all.slice(start, start + size);
    chunks.push({ items, start, answer: await ask(items, start === 0) });
    job.signal.throwIfAborted();
    reportProgress(start + items.length);
  }
  requireReadable(...chunks.map(({ answer }) => answer));
  return chunks;
}

/** Throws if none of the answers held JSON, which would otherwise give an empty guide that is reported as ready. */
export function requireReadable(...answers: readonly AiChunkDraft[]): void {
  if (answers.every((answer) => answer.isUnreadable)) {
    throw new Error(currentTranslation().t('aiService.noSteps'));
  }
}
