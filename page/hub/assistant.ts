/** Whether the assistant's panel is open. It is kept here so that every area can open it. */
import { createUserStore } from '#page/session/user-store';
import { onViewChange } from './views';

interface AssistantPanel {
  readonly isAssistantOpen: boolean;
  /** A question that came with the opening, until the panel has taken it. */
  readonly assistantInitialPrompt: string | undefined;
}

export const useAssistantPanel = createUserStore<AssistantPanel>({
  isAssistantOpen: false,
  assistantInitialPrompt: undefined,
});

/** Opens the panel, which asks `prompt` at once. */
export function openAssistant(prompt?: string): void {
  useAssistantPanel.setState({ isAssistantOpen: true, assistantInitialPrompt: prompt });
}

export function closeAssistant(): void {
  useAssistantPanel.setState({ isAssistantOpen: false, assistantInitialPrompt: undefined });
}

/** Returns the opening's question only once, so that it is never asked twice. */
export function takeInitialPrompt(): string | undefined {
  const prompt = useAssistantPanel.getState().assistantInitialPrompt;
  useAssistantPanel.setState({ assistantInitialPrompt: undefined });
  return prompt;
}

/** Closes the panel whenever a guide opens. Returns the unsubscribe function. */
export function closeAssistantWhenGuideOpens(): () => void {
  return onViewChange((view) => {
    if (view === 'viewer') closeAssistant();
  });
}
