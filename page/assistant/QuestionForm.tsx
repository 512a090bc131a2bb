/*
 * Draws the input row and, while a guide is open in the viewer, a row of ready-made questions.
 * Both ways of asking end in submitQuestion: a suggestion passes its translated text directly and
 * leaves the draft alone, while the form goes through submitDraft, which empties the draft first.
 * The loading flag of the same store disables the input and the suggestions and turns Send into
 * Stop.
 */
import type { FormEvent } from 'react';
import { useHub } from '#page/hub/store';
import { Button, IconButton } from '#page/ui/controls/Button';
import { TextInput } from '#page/ui/controls/Field';
import { useTranslation } from '#page/ui/text/translation';
import { setDraft, stopAnswer, submitDraft, submitQuestion, useConversation } from './conversation';

/**
 * A translated key is both the label of the button and the question that is sent, so rewording a
 * translation also changes what the assistant is asked.
 */
const suggestions = [
  { key: 'aiAssistant.suggestions.summarize', icon: 'article' },
  { key: 'aiAssistant.suggestions.extractTasks', icon: 'list_alt' },
  { key: 'aiAssistant.suggestions.whatToImprove', icon: 'tips_and_updates' },
  { key: 'aiAssistant.suggestions.whatIsRedundant', icon: 'content_cut' },
  { key: 'aiAssistant.suggestions.explainGeneral', icon: 'groups' },
] as const;

/**
 * Without preventDefault the browser would submit the form itself and reload the page. The promise
 * can be dropped, since submitQuestion catches a failed answer and shows it as a message.
 */
function handleSubmit(event: FormEvent) {
  event.preventDefault();
  void submitDraft();
}

/** The panel's footer: the input, and suggested questions about the open guide. */
export function QuestionForm() {
  const { t } = useTranslation();
  const draft = useConversation((conversation) => conversation.draft);
  const isLoading = useConversation((conversation) => conversation.isLoading);
  // The same view check as in submitQuestion, which passes on the current guide only from the
  // viewer. The suggestions speak about a guide, so they appear just when the question carries
  // one.
  const hasGuide = useHub((hub) => hub.view === 'viewer' && hub.currentGuide !== undefined);
  return (
    <footer className="grid grid-cols-1 gap-2 border-t p-4">
      {hasGuide && (
        <div className="-m-1 flex gap-2 overflow-x-auto p-1 pb-2 [scrollbar-width:thin]">
          {suggestions.map(({ key, icon }) => (
            <Button
              key={key}
              small
              icon={icon}
              className="rounded-full font-normal"
              disabled={isLoading}
              onClick={() => void submitQuestion(t(key))}
            >
              {t(key)}
            </Button>
          ))}
        </div>
      )}
      <form className="flex gap-2" onSubmit={handleSubmit}>
        <TextInput
          value={draft}
          placeholder={t('aiAssistant.placeholder')}
          aria-label={t('aiAssistant.placeholder')}
          disabled={isLoading}
          onChange={setDraft}
          onKeyDown={(event) => {
            // A form whose button is disabled is not submitted by Enter, but blanks are still cleared.
            if (event.key === 'Enter' && !draft.trim()) setDraft('');
          }}
        />
        {/* The keys keep a click on Stop from landing on the submit button that replaces it. */}
        {isLoading ? (
          <IconButton key="stop" icon="stop" title={t('common.stop')} onClick={stopAnswer} />
        ) : (
          <IconButton
            key="send"
            type="submit"
            icon="send"
            title={t('aiAssistant.submit')}
            className="text-primary"
            disabled={!draft.trim()}
          />
        )}
      </form>
    </footer>
  );
}
