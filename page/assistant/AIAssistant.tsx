/*
 * Renders the chat as a popover that slides in over a darkened backdrop, with a message list and a
 * form for questions. What must happen on opening and closing hangs on a child that is mounted
 * only while the panel is open: its effects start with each opening and are undone with each
 * closing. The open state and the opening's prompt come from the hub, the messages from the
 * conversation store.
 */
import { type MouseEvent, type RefObject, useEffect, useId, useRef } from 'react';
import { closeAssistant, takeInitialPrompt, useAssistantPanel } from '#page/hub/assistant';
import { IconButton } from '#page/ui/controls/Button';
import { Icon } from '#page/ui/Icon';
import { isTopLayer, layerEvents, useLayer } from '#page/ui/overlays/layers';
import { useTranslation } from '#page/ui/text/translation';
import { requestClear } from './actions';
import { greet, submitQuestion, useConversation } from './conversation';
import { MessageList } from './MessageList';
import { QuestionForm } from './QuestionForm';

/**
 * As long as the slide of the panel, so the focus moves when the panel has come to rest.
 */
const FOCUS_DELAY_MS = 300;

/** The chat panel and its backdrop. It stays mounted while closed, so that it can slide out. */
export function AIAssistant() {
  const { t } = useTranslation();
  const titleId = useId();
  const backdrop = useRef<HTMLDivElement>(null);
  const isOpen = useAssistantPanel((panel) => panel.isAssistantOpen);
  // The greeting alone is one message, and there is nothing to clear until a second one follows.
  const canClear = useConversation(({ messages }) => messages.length > 1);

  // Acts on the press and not on the click, so selecting text in the panel and letting go over the
  // backdrop does not close it.
  function handleMouseDown(event: MouseEvent) {
    event.stopPropagation();
    // Presses inside the dialog bubble up to here too, but have another target.
    if (event.target === backdrop.current) closeAssistant();
  }
  return (
    <>
      <div
        {...layerEvents()}
        ref={backdrop}
        role="none"
        popover="manual"
        className="group/panel fixed inset-0 top-(--titlebar-height) overflow-clip bg-transparent transition-[background-color,display,overlay] transition-discrete duration-300 not-open:pointer-events-none open:bg-black/40 starting:open:bg-transparent"
        onMouseDown={handleMouseDown}
      >
        <div
          role="dialog"
          aria-modal
          aria-labelledby={titleId}
          tabIndex={-1}
          className="ml-auto flex h-full w-[min(420px,90%)] translate-x-full flex-col border-l bg-surface shadow-lg transition-[translate] duration-300 outline-none group-open/panel:translate-x-0 starting:group-open/panel:translate-x-full"
        >
          <header className="flex items-center gap-2 border-b py-3 pr-3 pl-4">
            <Icon name="smart_toy" className="text-primary" />
            <h2 id={titleId} className="min-w-0 flex-1 truncate text-lg font-semibold">
              {t('aiAssistant.title')}
            </h2>
            {canClear && (
              <IconButton
                small
                icon="delete"
                title={t('aiAssistant.clearChat')}
                onClick={() => void requestClear()}
              />
            )}
            <IconButton small icon="close" title={t('common.close')} onClick={closeAssistant} />
          </header>
          <MessageList isOpen={isOpen} />
          <QuestionForm />
        </div>
      </div>
      {isOpen && <WhileOpen backdrop={backdrop} />}
    </>
  );
}

/** Shows the panel as a modal layer, starts the conversation, and keeps the focus in the input. */
function WhileOpen({ backdrop }: { readonly backdrop: RefObject<HTMLElement | null> }) {
  useLayer(backdrop, { modal: true, onEscape: closeAssistant });
  const prompt = useAssistantPanel((panel) => panel.assistantInitialPrompt);
  // The greeting goes first, so that it stands above the question. The text to send is taken from
  // the hub at this moment, so a prompt is asked once and not again when the panel is reopened.
  useEffect(() => {
    greet();
    if (prompt) void submitQuestion(takeInitialPrompt() ?? '');
  }, [prompt]);

  useEffect(() => {
    function focusInput() {
      // A dialog that lies over the panel, such as the question before clearing, keeps its focus.
      if (isTopLayer(backdrop.current)) backdrop.current?.querySelector('input')?.focus();
    }
    let timer = setTimeout(focusInput, FOCUS_DELAY_MS);
    // Every change of the messages or of the loading state starts the wait again, so while an
    // answer streams in quickly the focus moves only after a pause of 300 ms.
    const unsubscribe = useConversation.subscribe(({ messages, isLoading }, before) => {
      if (messages === before.messages && isLoading === before.isLoading) return;
      clearTimeout(timer);
      timer = setTimeout(focusInput, FOCUS_DELAY_MS);
    });
    // Without this, a timer still running at closing could pull the focus back into the hidden
    // panel.
    return () => {
      unsubscribe();
      clearTimeout(timer);
    };
  }, [backdrop]);
  return null;
}
