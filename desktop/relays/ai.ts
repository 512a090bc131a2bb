import { type AiOperation, aiOperations } from '#bridge/ai';
import type { AiPayloads, AssistantQuestion } from '#model/ai/protocol';
import { messageOf } from '#model/errors';
import { handle, send } from '../shell/bridge';
import { mainWindow } from '../windows/main-window';
import { callProxy, streamProxy } from './ai-proxy';

const geminiActions = Object.keys(aiOperations) as AiOperation[];

/** Relays the pages' AI operations to the service. */
export function registerAiHandlers(): void {
  for (const action of geminiActions) {
    handle(action, (token: string, payload: AiPayloads[AiOperation], signal: AbortSignal) =>
      callProxy(action, token, payload, signal),
    );
  }
  handle('startAIStream', relayStream);
}

async function relayStream(
  token: string,
  question: AssistantQuestion,
  id: string,
  signal: AbortSignal,
): Promise<void> {
  // Only the main window may ask. If it closes, one that is opened later must not get the rest.
  const window = mainWindow();
  try {
    for await (const text of streamProxy(token, question, signal))
      send('onAIStreamChunk', window, text, id);
    send('onAIStreamEnd', window, id);
  } catch (error) {
    send('onAIStreamError', window, { message: messageOf(error) }, id);
  }
}
