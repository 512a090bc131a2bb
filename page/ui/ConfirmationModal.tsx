import { useId, useLayoutEffect, useRef } from 'react';
import { Button } from './Button';
import { Modal } from './Dialog';
import type { Glyph } from './glyphs';
import { Icon } from './Icon';
import type { Message } from './message';
import { MessageText } from './MessageText';
import { useTranslation } from './translation';

/** One question or message. All texts are in the language of the screen already. */
export interface ModalConfig {
  /** The sign above the title; a "question" has none. */
  readonly type: 'warning' | 'error' | 'info' | 'success' | 'question';
  readonly title: string;
  /** Made by `message` or `plain`, so that a name in it shows as it was typed. */
  readonly message: Message;
  /** What the answer does. Without it the dialog only informs. */
  onConfirm?(): void;
  /** Runs for the cancel button alone: as a second answer. */
  onCancel?(): void;
  readonly confirmText?: string;
  readonly cancelText?: string;
  /** Something is lost for good. */
  readonly isDestructive?: boolean;
  readonly showCancelButton?: boolean;
  /** A third button that only closes, for when Cancel is an answer too. */
  readonly showDismissButton?: boolean;
  readonly dismissText?: string;
  readonly dismissOnBackdropClick?: boolean;
}

const signs: Readonly<Partial<Record<ModalConfig['type'], { icon: Glyph; tone: string }>>> = {
  warning: { icon: 'warning', tone: 'tone-warning' },
  error: { icon: 'error', tone: 'tone-danger' },
  info: { icon: 'info', tone: 'tone-info' },
  success: { icon: 'check_circle', tone: 'tone-success' },
};

function offersCancel({ onConfirm, showCancelButton }: ModalConfig): boolean {
  return onConfirm !== undefined && showCancelButton !== false;
}

interface ConfirmationModalProps {
  readonly config: ModalConfig;
  /** Closes this dialog, but not another one that its answer has opened in the meantime. */
  onClose(config: ModalConfig): void;
}

/** Every confirmation and alert of a window. Screens open it with `showModal`. */
export function ConfirmationModal({ config, onClose }: ConfirmationModalProps) {
  const { t } = useTranslation();
  const id = useId();
  const sign = signs[config.type];
  const hasCancel = offersCancel(config);
  const isDestructive = hasCancel && config.isDestructive === true;

  const cancel = useRef<HTMLButtonElement>(null);
  const confirm = useRef<HTMLButtonElement>(null);
  // For each question anew: one that follows another must not find the focus where that had it.
  useLayoutEffect(() => {
    const isSafe = !config.isDestructive || !offersCancel(config);
    (isSafe ? confirm : cancel).current?.focus();
  }, [config]);

  function close() {
    onClose(config);
  }
  function answer(run: (() => void) | undefined) {
    try {
      run?.();
    } finally {
      close();
    }
  }
  return (
    <Modal
      role="alertdialog"
      aria-labelledby={`${id}-title`}
      aria-describedby={`${id}-message`}
      className="text-center"
      // A key that is still down from what asked the question is no answer to it.
      onKeyDown={(event) => event.repeat && event.key === 'Enter' && event.preventDefault()}
      onClose={(by) => by === 'backdrop' && config.dismissOnBackdropClick !== false && close()}
    >
      {sign && <Icon name={sign.icon} className={`modal-icon mb-3 text-tint ${sign.tone}`} />}
      <h2 id={`${id}-title`} className="text-xl font-semibold wrap-anywhere">
        {config.title}
      </h2>
      <p id={`${id}-message`} className="mt-2 whitespace-pre-line wrap-anywhere text-muted">
        <MessageText message={config.message} />
      </p>
      <div className="mt-6 flex flex-wrap justify-center gap-3">
        {hasCancel && (
          <Button ref={cancel} onClick={() => answer(config.onCancel)}>
            {config.cancelText ?? t('common.cancel')}
          </Button>
        )}
        <Button
          kind={isDestructive ? 'danger' : 'primary'}
          className={hasCancel ? '' : 'flex-1'}
          ref={confirm}
          onClick={() => answer(config.onConfirm)}
        >
          {config.confirmText ?? (config.onConfirm ? 'Confirm' : 'OK')}
        </Button>
      </div>
      {config.showDismissButton && (
        <Button kind="quiet" small className="mt-3" onClick={close}>
          {config.dismissText ?? t('common.cancel')}
        </Button>
      )}
    </Modal>
  );
}
