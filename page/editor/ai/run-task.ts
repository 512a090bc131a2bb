import type { TextKey } from '#locales/translate';
import type { Guide } from '#model/guide/guide';
import { assumedGuideLanguage } from '#model/guide/languages';
import { isOpen } from '#page/guides/saving';
import { dismissError, setError } from '#page/hub/messages';
import { currentHub, onHubChange } from '#page/hub/store';
import { isAiUnavailable } from '#page/outside/ai';
import { reasonOf } from '#page/ui/text/network-failure';
import { currentTranslation } from '#page/ui/text/translation';
import { type AiTask, type RunningTask, useAi } from './state';

/** A later failure replaces an earlier one, and a new task removes it. */
const ERROR_KEY = 'ai-edit';

/** Over the next guide, the error would read as if that one had failed. */
onHubChange((hub, before) => {
  if (hub.currentGuide?.id !== before.currentGuide?.id) dismissError(ERROR_KEY);
});

interface TaskSpec<Answer> {
  readonly errorTitle: TextKey;
  ask(guide: Guide): Promise<Answer>;
  /**
   * Called only if the guide that asked is open. `asked` is that guide as it was sent: the user may have changed the
   * open one since, and what they typed stays.
   */
  apply(answer: Answer, asked: Guide): unknown;
  /** Ends the request. Nothing is shown then. */
  readonly signal?: AbortSignal | undefined;
}

/** Asks the AI about the open guide and applies the answer. Failures are shown, so it never rejects. */
export async function runTask<Answer>(task: AiTask, spec: TaskSpec<Answer>): Promise<void> {
  const { currentGuide: guide } = currentHub();
  if (!guide || !isOpen(guide)) return;
  dismissError(ERROR_KEY);
  let end = () => {};
  const ended = new Promise<void>((resolve) => (end = resolve));
  const entry = { task, guideId: guide.id, ended };
  const earlier = useAi.getState().running.filter((other) => mustWaitFor(entry, other));
  useAi.setState(({ running }) => ({ running: [...running, entry] }));
  try {
    if (earlier.length) await Promise.all(earlier.map((other) => other.ended));
    const { currentGuide: asked } = currentHub();
    if (!asked || !isOpen(guide)) return;
    const answer = await spec.ask(asked);
    if (isOpen(guide)) await spec.apply(answer, asked);
  } catch (cause) {
    if (!isOpen(guide) || spec.signal?.aborted) return;
    showAiError(spec.errorTitle, cause);
  } finally {
    useAi.setState(({ running }) => ({ running: running.filter((other) => other !== entry) }));
    end();
  }
}

/**
 * A translation or a change of style runs alone: another task's answer would find other texts than those that were sent,
 * and be dropped.
 */
function mustWaitFor({ task, guideId }: RunningTask, earlier: RunningTask): boolean {
  return earlier.guideId === guideId && (rewritesAll(task) || rewritesAll(earlier.task));
}

const rewritesAll = (task: AiTask) => task === 'translation' || task === 'style';

export function showAiError(title: TextKey, cause: unknown): void {
  const { t } = currentTranslation();
  const options = { key: ERROR_KEY };
  if (isAiUnavailable(cause)) setError(cause.message, '', options);
  else setError(t(title), reasonOf(cause) || t('app.error.unknown'), options);
}

export function languageOf(guide: Guide | undefined): string {
  return guide?.language || assumedGuideLanguage;
}
