/*
 * Draws the conversation from the shared store as a scrolling log. MessageList reads the messages
 * and the loading flag and hands each message to Message, which chooses a look by state and
 * sender: bouncing dots for an answer that is still empty, AIMessageBubble for one with text, an
 * alert for a failure, and a bubble on the right for a question. Nothing here writes to the store.
 */
import { memo, useDeferredValue, useEffect, useRef } from 'react';
import { useTranslation } from '#page/ui/text/translation';
import { AIMessageBubble } from './AIMessageBubble';
import { type ChatMessage, isPending, useConversation } from './conversation';

export function MessageList({ isOpen }: { readonly isOpen: boolean }) {
  const list = useRef<HTMLDivElement>(null);
  // Pieces can arrive faster than they are drawn: a deferred render skips the states in between.
  const messages = useDeferredValue(useConversation((conversation) => conversation.messages));
  const isLoading = useConversation((conversation) => conversation.isLoading);
  // Follows a growing answer down and also scrolls when the panel opens. The cleanup cancels a
  // frame that is still waiting when the messages change or the panel closes, so at most one
  // scroll is pending.
  useEffect(() => {
    if (!isOpen || messages.length === 0) return undefined;
    const frame = requestAnimationFrame(() =>
      list.current?.scrollTo({ top: list.current.scrollHeight, behavior: 'smooth' }),
    );
    return () => cancelAnimationFrame(frame);
  }, [isOpen, messages]);
  return (
    <div
      ref={list}
      role="log"
      aria-busy={isLoading}
      className="flex min-h-0 flex-1 flex-col gap-4 overflow-y-auto p-4 pb-6"
    >
      {messages.map((message, index) => (
        // oxlint-disable-next-line react/no-array-index-key -- messages only change at the end
        <Message key={index} message={message} />
      ))}
    </div>
  );
}

const plainBubble = 'rounded-lg px-3 py-2 whitespace-pre-wrap wrap-anywhere select-text';

/**
 * While an answer grows, appendToAnswer replaces only the last message object. The others keep
 * their identity, so memo skips them and just one bubble is drawn again.
 */
const Message = memo(function Message({ message }: { readonly message: ChatMessage }) {
  const { t } = useTranslation();
  // Has to come before the sender check, because a pending answer also has the sender 'ai'.
  if (isPending(message)) return <TypingIndicator />;
  if (message.sender === 'ai') return <AIMessageBubble message={message} />;
  if (message.sender === 'error') {
    return (
      <p role="alert" className={`${plainBubble} mr-8 self-start bg-danger-soft text-danger`}>
        {message.text}
      </p>
    );
  }
  return (
    <div className="ml-8 grid justify-items-end gap-1 self-end">
      <p className={`${plainBubble} bg-primary text-on-primary`}>{message.text}</p>
      {message.isCancelled && <i className="text-xs text-muted">{t('aiAssistant.cancelled')}</i>}
    </div>
  );
});

function TypingIndicator() {
  const { t } = useTranslation();
  const dot = 'animate-ai-bounce size-2 rounded-full bg-muted';
  return (
    <div
      role="status"
      aria-label={t('app.loader.loading')}
      className="flex gap-1 self-start rounded-lg bg-subtle p-4"
    >
      <i className={`${dot} [animation-delay:-0.2s]`} />
      <i className={dot} />
    </div>
  );
}
