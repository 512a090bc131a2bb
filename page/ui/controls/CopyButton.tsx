import { useId } from 'react';
import { create } from 'zustand';
import { Button, IconButton } from './Button';
import { useTranslation } from '../text/translation';

const CONFIRMATION_MS = 2000;

/** The id of the button that confirms. There is one clipboard, so only the one pressed last does. */
const useConfirmingButton = create<string | undefined>(() => undefined);
let confirmationTimer: number | undefined;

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
  const id = useId();
  const isCopied = useConfirmingButton((confirming) => confirming === id);

  async function copy() {
    await navigator.clipboard.writeText(text);
    useConfirmingButton.setState(id, true);
    clearTimeout(confirmationTimer);
    confirmationTimer = window.setTimeout(
      () => useConfirmingButton.setState(undefined, true),
      confirmationMs,
    );
  }
  const icon = isCopied ? 'check' : 'content_copy';
  return { isCopied, icon, disabled: !text, onClick: () => void copy() } as const;
}
