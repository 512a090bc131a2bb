import { useEffect, useRef, useState } from 'react';
import { Button } from './Button';
import { useTranslation } from './translation';

const CONFIRMATION_MS = 2000;

interface Props {
  /** Without a text the button is disabled. */
  readonly text: string | undefined;
  /** Default: "Copy". */
  readonly label?: string;
  readonly small?: boolean;
}

/** Copies a text to the clipboard and confirms it for a moment. */
export function CopyButton({ text, label, small }: Props) {
  const { t } = useTranslation();
  const [isCopied, setCopied] = useState(false);
  const timer = useRef<number>(undefined);
  useEffect(() => () => clearTimeout(timer.current), []);

  async function copy() {
    await navigator.clipboard.writeText(text ?? '');
    setCopied(true);
    clearTimeout(timer.current);
    timer.current = window.setTimeout(() => setCopied(false), CONFIRMATION_MS);
  }
  return (
    <Button
      small={small}
      icon={isCopied ? 'check' : 'content_copy'}
      disabled={!text}
      onClick={() => void copy()}
    >
      {isCopied ? t('common.copied') : (label ?? t('common.copy'))}
    </Button>
  );
}
