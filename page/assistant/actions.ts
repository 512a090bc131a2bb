/** What the buttons of the panel do, besides asking. */
import { handleCreateGuideFromAIResponse } from '#page/create/sources/prompt';
import { handleViewGuide } from '#page/guides/open-guide';
import { closeAssistant } from '#page/hub/assistant';
import { createUserStore } from '#page/session/user-store';
import { ask } from '#page/ui/overlays/modals';
import { plain } from '#page/ui/text/message';
import { currentTranslation } from '#page/ui/text/translation';
import { clearConversation } from './conversation';

/**
 * A store rather than component state, because requestGuideFromAnswer sets it from outside any
 * component.
 */
export const useGuideCreation = createUserStore({ isCreating: false });

/**
 * The panel closes before the guide starts to open, and nothing waits for the opening to end.
 */
export function openGuideFromAnswer(id: string): void {
  closeAssistant();
  void handleViewGuide({ id });
}

/**
 * Clearing also aborts an answer that is under way and brings back the welcome message. Any result
 * of the dialog other than 'confirmed' leaves both the messages and the request as they are.
 */
export async function requestClear(): Promise<void> {
  const { t } = currentTranslation();
  const answer = await ask({
    type: 'warning',
    title: t('aiAssistant.clearChat'),
    message: plain(t('aiAssistant.confirmClearChat')),
    confirmText: t('common.clear'),
    isDestructive: true,
  });
  if (answer === 'confirmed') clearConversation();
}

/** A failure shows at the top of the window, and the panel stays open. */
export async function requestGuideFromAnswer(text: string): Promise<void> {
  const { t } = currentTranslation();
  const answer = await ask({
    type: 'info',
    title: t('aiAssistant.createDocument'),
    message: plain(t('aiAssistant.confirmCreateDocument')),
    confirmText: t('common.create'),
  });
  if (answer !== 'confirmed') return;
  useGuideCreation.setState({ isCreating: true });
  // The text goes on as the answer was received. closeAssistant is handed over as a callback
  // instead of being called here, so the creation decides whether and when the panel closes.
  await handleCreateGuideFromAIResponse(text, closeAssistant);
  useGuideCreation.setState({ isCreating: false });
}
