import { useId, useRef, useState } from 'react';
import { create } from 'zustand';
import { useTranslation } from '../text/translation';
import { Button, IconButton } from './Button';

const CONFIRMATION_MS = 2000;

/** The id of the button pressed last, by group. */
const useLastPressed = create<Readonly<Record<string, string>>>(() => ({}));

interface Props {
  /** Without a text the button is disabled. */
  readonly text: string | undefined;
  /** Default: "Copy". */
  readonly label?: string;
  readonly small?: boolean;
  /** How long "Copied!" shows. */
  readonly confirmationMs?: number;
  /** Of the buttons that share a group, only the one pressed last confirms. */
  readonly group?: string;
}

/** Copies a text to the clipboard and confirms it for a moment. */
export function CopyButton({ text, label, small, confirmationMs, group }: Props) {
  const { t } = useTranslation();
  const { isCopied, ...button } = useCopy(text, confirmationMs, group);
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

function useCopy(text = '', confirmationMs = CONFIRMATION_MS, group?: string) {
  const id = useId();
  const timer = useRef<number>(undefined);
  const [isRecent, setRecent] = useState(false);
  const isLast = useLastPressed((last) => !group || last[group] === id);
  const isCopied = isRecent && isLast;

  async function copy() {
    await navigator.clipboard.writeText(text);
    if (group) useLastPressed.setState({ [group]: id });
    setRecent(true);
    clearTimeout(timer.current);
    timer.current = window.setTimeout(() => setRecent(false), confirmationMs);
  }
  const icon = isCopied ? 'check' : 'content_copy';
  return { isCopied, icon, disabled: !text, onClick: () => void copy() } as const;
}
