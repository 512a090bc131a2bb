/*
 * Streams one answer of the assistant over the desktop bridge. The question goes out in a single
 * call, while the answer comes back as events that all streams share, so a random id picks out the
 * events of this one. The promise settles on the end event, an error event, a failed start or a
 * cancel, and the subscriptions are dropped in each case.
 */
import type { AssistantGuide, AssistantQuestion } from '#model/ai/protocol';
import { currentTranslation } from '#page/ui/text/translation';
import { desktop } from '../desktop';
import { usesEmbeddedAiService } from './availability';
import { withoutPictures } from './pictures';
import { reportFailure, requireToken } from './request';

/**
 * Asks the assistant, and passes each piece of its answer to `onChunk`. The pieces are lightly formatted text, not
 * HTML. Resolves when the answer is complete; no piece follows a rejection.
 */
export async function streamAssistantAnswer(
  { query, guides, currentGuide }: AssistantQuestion,
  onChunk: (text: string) => void,
  signal?: AbortSignal,
): Promise<void> {
  const token = await requireToken().catch((cause: unknown) => {
    throw new Error(currentTranslation().t('aiAssistant.authError'), { cause });
  });
  // The cancel may have come while the token was awaited. From here to the abort listener nothing
  // is awaited, so none can slip through between.
  signal?.throwIfAborted();
  const question = {
    query,
    guides: guides.map(stripGuideForAI),
    currentGuide: currentGuide && stripGuideForAI(currentGuide),
    ...(usesEmbeddedAiService() && { language: currentTranslation().lang }),
  };
  const streamId = crypto.randomUUID();
  const { promise: finished, resolve, reject } = Promise.withResolvers<void>();
  // Subscribed before the start, so that not even the first piece is missed.
  const subscriptions = [
    desktop.onAIStreamChunk((text, id) => {
      if (id === streamId && !signal?.aborted) onChunk(text);
    }),
    desktop.onAIStreamEnd((id) => {
      if (id === streamId) resolve();
    }),
    desktop.onAIStreamError(({ message }, id) => {
      if (id === streamId) reject(new Error(message));
    }),
  ];
  // Ends the wait at once on a cancel, without relying on an event from the other side.
  signal?.addEventListener('abort', reject);
  try {
    // A failed start rejects right away; a successful one still has to wait for the end event.
    await Promise.all([desktop.startAIStream(token, question, streamId, signal), finished]);
  } catch (error) {
    throw reportFailure('startAIStream', error, signal);
  } finally {
    signal?.removeEventListener('abort', reject);
    for (const unsubscribe of subscriptions) unsubscribe();
  }
}

/**
 * Copies the named fields only, so anything else a guide carries is not sent.
 */
function stripGuideForAI(guide: AssistantGuide): AssistantGuide {
  const steps = guide.steps.map(({ id, title, description, stepType }) => ({
    id,
    title,
    description: withoutPictures(description),
    stepType,
  }));
  const { id, title, description, tags } = guide;
  return { id, title, description: withoutPictures(description), tags, steps };
}
