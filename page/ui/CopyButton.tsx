/*
 * Two buttons, one with words and one with only an icon, that put a text on the clipboard. Both
 * take their icon, disabled state and click handler from one hook, whose flag swaps the label or
 * tooltip until a timer clears it.
 */
import { useEffect, useRef, useState } from 'react';
import { Button, IconButton } from './Button';
import { useTranslation } from './translation';

const CONFIRMATION_MS = 2000;

interface Props {
  /** Without a text the button is disabled. */
  readonly text: string | undefined;
  /** Default: "Copy". */
  readonly label?: string;
  readonly small?: boolean;
  /** How long "Copied!" shows. */
  readonly confirmationMs?: number;
}

/** Copies a text to the clipboard and confirms it for a moment. */
export function CopyButton({ text, label, small, confirmationMs }: Props) {
  const { t } = useTranslation();
  const { isCopied, ...button } = useCopy(text, confirmationMs);
  return (
    <Button {...button} small={small}>
      {isCopied ? t('common.copied') : (label ?? t('common.copy'))}
    </Button>
  );
}

export function CopyIconButton({ text, title }: { readonly text: string; readonly title: string }) {
  const { t } = useTranslation();
  const { isCopied, ...button } = useCopy(text);
  return <IconButton {...button} small title={isCopied ? t('common.copied') : title} />;
}

function useCopy(text = '', confirmationMs = CONFIRMATION_MS) {
  const [isCopied, setCopied] = useState(false);
  const timer = useRef<number>(undefined);
  // A button that leaves the page takes its pending timer with it.
  useEffect(() => () => clearTimeout(timer.current), []);

  async function copy() {
    await navigator.clipboard.writeText(text);
    // Reached only when the write has succeeded.
    setCopied(true);
    // Another copy starts the time anew: after copies at 0 and 1500 ms the confirmation ends at
    // 3500 ms, not at 2000.
    clearTimeout(timer.current);
    timer.current = window.setTimeout(() => setCopied(false), confirmationMs);
  }
  const icon = isCopied ? 'check' : 'content_copy';
  return { isCopied, icon, disabled: !text, onClick: () => void copy() } as const;
}
