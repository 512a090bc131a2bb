/** The conversation with the assistant. It outlives the panel, and ends at sign-out. */
import { proxyErrorMessage } from '#model/ai/protocol';
import { messageOf } from '#model/errors';
import { currentHub } from '#page/hub/store';
import { streamAssistantAnswer } from '#page/outside/ai';
import { createUserStore, onSignOut } from '#page/session/user-store';
import { explainNetworkErrors } from '#page/ui/text/network-failure';
import { currentTranslation } from '#page/ui/text/translation';

export interface ChatMessage {
  readonly sender: 'user' | 'ai' | 'error';
  /** An answer is kept as received, and is empty while it is pending. */
  readonly text: string;
  /** The welcome message can be neither copied nor made into a guide. */
  readonly hideActions?: boolean;
  /** A question whose answer was stopped before any text came. */
  readonly isCancelled?: boolean;
}

interface Conversation {
  readonly messages: readonly ChatMessage[];
  /** What is typed in the input. */
  readonly draft: string;
  /** An answer is under way. */
  readonly isLoading: boolean;
}

const FORBIDDEN = 403;

export const useConversation = createUserStore<Conversation>({
  messages: [],
  draft: '',
  isLoading: false,
});

let request: AbortController | undefined;
onSignOut(() => request?.abort());

export function isPending(message: ChatMessage | undefined): boolean {
  return message?.sender === 'ai' && message.text === '';
}

export function setDraft(draft: string): void {
  useConversation.setState({ draft });
}

/** Starts an empty conversation with the welcome message. */
export function greet(): void {
  if (useConversation.getState().messages.length === 0) clearConversation();
}

export function clearConversation(): void {
  request?.abort();
  const text = currentTranslation().t('aiAssistant.welcomeMessage');
  finish(() => [{ sender: 'ai', text, hideActions: true }]);
}

export function submitDraft(): Promise<void> {
  const { draft } = useConversation.getState();
  setDraft('');
  return submitQuestion(draft);
}

/** Resolves when the answer has ended, failed or been stopped. Ignored while another is under way. */
export async function submitQuestion(query: string): Promise<void> {
  const { messages, isLoading } = useConversation.getState();
  if (isLoading || !query.trim()) return;
  request = new AbortController();
  const { signal } = request;
  useConversation.setState({
    messages: [...messages, { sender: 'user', text: query }, { sender: 'ai', text: '' }],
    isLoading: true,
  });
  const { guides, currentGuide, view } = currentHub();
  const question = { query, guides, currentGuide: (view === 'viewer' && currentGuide) || null };
  try {
    await streamAssistantAnswer(question, appendToAnswer, signal);
    if (!signal.aborted) endAnswer();
  } catch (error) {
    if (!signal.aborted) fail(failureText(error));
  }
}

/** Ends the request. Text that has arrived stays; without any, the question is marked as cancelled. */
export function stopAnswer(): void {
  request?.abort();
  finish((messages) => {
    const question = messages.at(-2);
    if (!question || !isPending(messages.at(-1))) return messages;
    return [...messages.slice(0, -2), { ...question, isCancelled: true }];
  });
}

function appendToAnswer(piece: string): void {
  useConversation.setState(({ messages }) => ({
    messages: [
      ...messages.slice(0, -1),
      { sender: 'ai', text: (messages.at(-1)?.text ?? '') + piece },
    ],
  }));
}

function endAnswer(): void {
  const isEmpty = isPending(useConversation.getState().messages.at(-1));
  if (isEmpty) fail(currentTranslation().t('aiAssistant.cannotAnswer'));
  else useConversation.setState({ isLoading: false });
}

function fail(text: string): void {
  finish((messages) => [
    ...messages.filter((message) => !isPending(message)),
    { sender: 'error', text },
  ]);
}

function finish(change: (messages: readonly ChatMessage[]) => readonly ChatMessage[]): void {
  useConversation.setState(({ messages }) => ({ messages: change(messages), isLoading: false }));
}

function failureText(error: unknown): string {
  const { t } = currentTranslation();
  const message = messageOf(error);
  if (message.startsWith(proxyErrorMessage(FORBIDDEN, ''))) return t('aiAssistant.error403');
  return explainNetworkErrors(message) || t('app.error.unknown');
}
