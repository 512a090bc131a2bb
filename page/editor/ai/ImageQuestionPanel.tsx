import { useEffect, useRef, useState, type KeyboardEvent } from 'react';
import { Button, IconButton } from '#page/ui/controls/Button';
import { TextArea } from '#page/ui/controls/Field';
import { Icon } from '#page/ui/Icon';
import { Notice } from '#page/ui/notices';
import { Html } from '#page/ui/text/Html';
import type { SafeHtml } from '#page/ui/text/sanitize';
import { useTranslation } from '#page/ui/text/translation';
import { focusOnMount } from '../use-opener';
import {
  addAnswerToDescription,
  closeImageQuestion,
  handleAskAIAboutImage,
} from './image-question';
import { useAi } from './state';
import { useAiRequest } from './use-ai-request';

const SUGGESTIONS = ['whatIsThis', 'describe', 'listOptions'] as const;
const COPIED_MS = 2000;

/** Lies over a step's picture while the AI is asked about it. */
export function ImageQuestionPanel({ stepId }: { readonly stepId: string }) {
  const picture = useAi(({ imageQuestion }) =>
    imageQuestion?.stepId === stepId ? imageQuestion.picture : undefined,
  );
  return picture && <Panel stepId={stepId} picture={picture} />;
}

interface PanelProps {
  readonly stepId: string;
  readonly picture: Blob;
}

function Panel({ stepId, picture }: PanelProps) {
  const { t } = useTranslation();
  // Captured during render, before the question field takes the focus.
  const [opener] = useState(() => document.activeElement);
  function close() {
    closeImageQuestion();
    if (opener instanceof HTMLElement) opener.focus({ preventScroll: true });
  }
  function handleKeyDown(event: KeyboardEvent) {
    if (event.key !== 'Escape' || event.nativeEvent.isComposing) return;
    event.preventDefault();
    close();
  }
  return (
    <div
      role="none"
      onKeyDown={handleKeyDown}
      data-image-question
      className="absolute inset-0 z-20 grid place-items-center rounded-md bg-black/50 backdrop-blur-xs"
    >
      <section aria-label={t('ai.imageQa.title')} className="menu flex w-80 flex-col gap-2 p-4">
        <header className="-mt-1 -mr-1 flex items-center gap-2">
          <Icon name="smart_toy" className="text-[18px] text-primary" />
          <h3 className="flex-1 text-sm font-semibold">{t('ai.imageQa.title')}</h3>
          <IconButton small icon="close" title={t('common.close')} onClick={close} />
        </header>
        <Conversation stepId={stepId} picture={picture} />
      </section>
    </div>
  );
}

function Conversation({ stepId, picture }: PanelProps) {
  const { t } = useTranslation();
  const [question, setQuestion] = useState('');
  const answerBox = useRef<HTMLDivElement>(null);
  const { answer, error, isLoading, send, reset } = useAiRequest<{ to: string; html: SafeHtml }>();

  function ask(text: string) {
    setQuestion(text);
    void send(async (signal) => ({
      to: text,
      html: await handleAskAIAboutImage(picture, text, signal),
    }));
  }
  function askAnother() {
    setQuestion('');
    reset();
  }
  if (answer) {
    return (
      <>
        <div className="max-h-60 overflow-y-auto rounded-md bg-subtle p-3 select-text">
          <p className="mb-2 text-xs wrap-anywhere text-muted">
            {t('ai.imageQa.question')}: {answer.to}
          </p>
          <Html
            ref={answerBox}
            html={answer.html}
            className="rte-content text-sm wrap-anywhere contain-paint *:last:mb-0"
          />
        </div>
        <div className="flex flex-wrap gap-2 *:grow">
          <CopyButton readText={() => answerBox.current?.innerText ?? ''} />
          <Button small kind="primary" onClick={() => addAnswerToDescription(stepId, answer.html)}>
            {t('ai.imageQa.addToDescription')}
          </Button>
        </div>
        <button type="button" className="link self-center text-sm" onClick={askAnother}>
          {t('ai.imageQa.askAnother')}
        </button>
      </>
    );
  }
  return (
    <>
      {SUGGESTIONS.map((name) => t(`ai.imageQa.suggestions.${name}`)).map((text) => (
        <Button key={text} small title={text} className="justify-start" onClick={() => ask(text)}>
          <Icon name="auto_awesome" className="text-[18px] text-primary" />
          <span className="truncate font-normal">{text}</span>
        </Button>
      ))}
      <TextArea
        ref={focusOnMount}
        rows={3}
        aria-label={t('ai.imageQa.question')}
        placeholder={t('ai.imageQa.placeholder')}
        className="resize-none text-sm"
        value={question}
        onChange={setQuestion}
      />
      {error && <Notice tone="danger">{error}</Notice>}
      <Button
        small
        kind="primary"
        aria-label={t('ai.imageQa.askButton')}
        busy={isLoading}
        disabled={!question.trim()}
        onClick={() => ask(question)}
      >
        {!isLoading && t('ai.imageQa.askButton')}
      </Button>
    </>
  );
}

function CopyButton({ readText }: { readonly readText: () => string }) {
  const { t } = useTranslation();
  const [isCopied, setCopied] = useState(false);
  useEffect(() => {
    if (!isCopied) return;
    const timer = setTimeout(setCopied, COPIED_MS, false);
    return () => clearTimeout(timer);
  }, [isCopied]);

  async function copy() {
    await navigator.clipboard.writeText(readText());
    setCopied(true);
  }
  return (
    <Button small aria-label={t('common.copy')} onClick={() => void copy()}>
      {isCopied ? <Icon name="check_circle" className="text-success" /> : t('common.copy')}
    </Button>
  );
}
