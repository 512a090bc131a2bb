/*
 * Shows an answer as a sequence of formatted text blocks and guide buttons, with actions to copy
 * it or make a guide of it. The whole text is split again on each render, which happens for every
 * piece that streams in. The two part components are memoised on plain strings, so parts that have
 * not changed are skipped, and mostly the last one is worked on.
 */
import { memo } from 'react';
import { useHub } from '#page/hub/store';
import { Button, IconButton } from '#page/ui/controls/Button';
import { CopyIconButton } from '#page/ui/controls/CopyButton';
import { Html } from '#page/ui/text/Html';
import { sanitizeHtml } from '#page/ui/text/sanitize';
import { useTranslation } from '#page/ui/text/translation';
import { openGuideFromAnswer, requestGuideFromAnswer } from './actions';
import { formatAIResponseToHtml, splitAnswer } from './answer-format';
import type { ChatMessage } from './conversation';

/** One answer, with a button for each guide that it names. */
export function AIMessageBubble({ message }: { readonly message: ChatMessage }) {
  const { t } = useTranslation();
  // The actions are given the raw text of the answer, guide markers included, and not the
  // formatted HTML.
  const { text, hideActions } = message;
  return (
    <article className="group relative mr-8 min-w-20 self-start">
      <div className="min-h-9 space-y-2 rounded-lg bg-subtle px-3 py-2 wrap-anywhere">
        {/* oxlint-disable react/no-array-index-key -- an answer only grows at its end */}
        {splitAnswer(text).map((part, index) =>
          part.kind === 'text' ? (
            <TextBlock key={index} text={part.text} />
          ) : (
            <GuideButton key={index} id={part.id} />
          ),
        )}
        {/* oxlint-enable react/no-array-index-key */}
      </div>
      {!hideActions && (
        <div className="absolute -right-4 -bottom-4 flex rounded-md border bg-raised opacity-0 shadow-sm transition-opacity group-hover:opacity-100 has-focus-visible:opacity-100">
          <CopyIconButton text={text} title={t('common.copy')} />
          <IconButton
            small
            icon="auto_awesome"
            title={t('aiAssistant.createDocument')}
            onClick={() => void requestGuideFromAnswer(text)}
          />
        </div>
      )}
    </article>
  );
}

/**
 * Formatting and sanitising are the costly steps here; the memo repeats them only for a block
 * whose text has changed.
 */
const TextBlock = memo(function TextBlock({ text }: { readonly text: string }) {
  // Sanitising has to come after formatting, so that it covers the markup that formatting adds.
  return <Html className="prose" html={sanitizeHtml(formatAIResponseToHtml(text))} />;
});

const GuideButton = memo(function GuideButton({ id }: { readonly id: string }) {
  // Selecting just the title means that other changes in the hub do not render the button again,
  // while a renamed guide does.
  const title = useHub((hub) => hub.guides.find((guide) => guide.id === id)?.title);
  // An id that no guide in the hub has shows nothing, rather than a button that leads nowhere.
  if (title === undefined) return null;
  return (
    <Button
      small
      icon="menu_book"
      className="flex w-full justify-start py-1 text-left whitespace-normal"
      onClick={() => openGuideFromAnswer(id)}
    >
      {title}
    </Button>
  );
});
