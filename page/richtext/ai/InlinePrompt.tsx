import { type KeyboardEvent, useState } from 'react';
import { askAIForRichText, requireText } from '#page/outside/ai';
import { IconButton } from '#page/ui/controls/Button';
import { Icon } from '#page/ui/Icon';
import { sanitizeHtml } from '#page/ui/text/sanitize';
import { useTranslation } from '#page/ui/text/translation';
import { typingPause } from '../typing';
import type { EditingArea } from '../editing-area';
import type { LatePlace } from '../late-place';
import { Pill, PillBadge } from '../Pill';
import { useUnmountSignal } from '../use-unmount-signal';
import { alertAiFailure } from './failure';
import { markdownToHtml } from './markdown';

interface InlinePromptProps {
  readonly area: EditingArea;
  /** Where the answer goes. */
  readonly place: LatePlace | undefined;
  onClose(): void;
}

/** Takes an instruction, and inserts what the AI writes. */
export function InlinePrompt({ area, place, onClose }: InlinePromptProps) {
  const { t } = useTranslation();
  const [prompt, setPrompt] = useState('');
  const [isLoading, setLoading] = useState(false);
  const unmountSignal = useUnmountSignal();

  async function handleInlineAISubmit() {
    if (isLoading || !prompt.trim()) return;
    const signal = unmountSignal();
    setLoading(true);
    try {
      const markdown = await askAIForRichText(prompt, signal);
      const html = requireText(sanitizeHtml(markdownToHtml(markdown)));
      await typingPause(area.element, signal);
      area.takeFocusFrom('[data-inline-prompt]');
      area.changeLate(place?.(), () => area.insertHtml(html));
    } catch (error) {
      if (signal.aborted) return;
      // Before the alert, which gives the focus back to whatever had it.
      area.takeFocusFrom('[data-inline-prompt]');
      alertAiFailure('Error asking AI:', error);
    }
    onClose();
  }
  function closeInlineAIPrompt() {
    onClose();
    area.restoreSelection();
  }
  function handleKeyDown(event: KeyboardEvent) {
    event.stopPropagation();
    const isSubmit = event.key === 'Enter' && event.target instanceof HTMLInputElement;
    if (event.nativeEvent.isComposing || (!isSubmit && event.key !== 'Escape')) return;
    event.preventDefault();
    if (isSubmit) void handleInlineAISubmit();
    else closeInlineAIPrompt();
  }
  return (
    <Pill data-inline-prompt onKeyDown={handleKeyDown} onClose={closeInlineAIPrompt}>
      <PillBadge className="bg-primary text-on-primary">
        {isLoading ? <span className="spinner" /> : <Icon name="smart_toy" />}
      </PillBadge>
      {isLoading ? (
        // It takes the field's focus too, so that Escape still closes the bar.
        <span ref={takeFocus} role="status" tabIndex={-1} className="w-72 outline-none">
          {t('richTextEditor.inlineAI.generating')}
        </span>
      ) : (
        <>
          <input
            ref={takeFocus}
            aria-label={t('richTextEditor.toolbar.generateAI')}
            placeholder={t('richTextEditor.inlineAI.placeholder')}
            className="w-72 min-w-60 outline-none placeholder:text-muted"
            value={prompt}
            onChange={(event) => setPrompt(event.target.value)}
          />
          <IconButton
            small
            icon="arrow_forward"
            title={t('richTextEditor.inlineAI.send')}
            className="-mr-2 rounded-full"
            onClick={() => void handleInlineAISubmit()}
          />
        </>
      )}
    </Pill>
  );
}

function takeFocus(element: HTMLElement | null): void {
  element?.focus({ preventScroll: true });
}
