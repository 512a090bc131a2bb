/** The AI's work on guides, and the panels that ask for it. */
import { onHubChange, useHub } from '#page/hub/store';
import { createUserStore } from '#page/session/user-store';
import type { Insertion } from '../commands/command';

export type AiTask = 'title' | 'description' | 'tags' | 'translation' | 'style';

export interface RunningTask {
  readonly task: AiTask;
  readonly guideId: string;
  /** Resolves when the task has ended, in whatever way. */
  readonly ended: Promise<void>;
}

interface AiState {
  /** A request outlives its editor: the guide may be opened again before the answer arrives. */
  readonly running: readonly RunningTask[];
  /** The slot that shows the prompt form. */
  readonly aiGenerationForm: Insertion | undefined;
  /** The prompt that failed last. The form offers it again. */
  readonly failedPrompt: string;
  /** The step that shows the question panel, and its picture when the panel opened. */
  readonly imageQuestion: { readonly stepId: string; readonly picture: Blob } | undefined;
}

const forOneGuide = {
  aiGenerationForm: undefined,
  failedPrompt: '',
  imageQuestion: undefined,
};

export const useAi = createUserStore<AiState>({ running: [], ...forOneGuide });

onHubChange((hub, before) => {
  if (hub.currentGuide?.id !== before.currentGuide?.id) useAi.setState(forOneGuide);
});

/** Whether one of these tasks is running for the open guide. */
export function useIsRunning(...tasks: readonly AiTask[]): boolean {
  const guideId = useHub((hub) => hub.currentGuide?.id);
  return useAi((ai) =>
    ai.running.some((one) => tasks.includes(one.task) && one.guideId === guideId),
  );
}
