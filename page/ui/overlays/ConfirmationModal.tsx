import { useId, useLayoutEffect, useRef } from 'react';
import { Button } from '../controls/Button';
import type { Glyph } from '../glyphs';
import { Icon } from '../Icon';
import { Details, splitDetails } from '../text/Details';
import type { Message } from '../text/message';
import { MessageText } from '../text/MessageText';
import { useTranslation } from '../text/translation';
import { Modal } from './Dialog';

/** A confirmation or alert. All texts are already translated. */
export interface ModalConfig {
  /** A later one with the same key replaces this one, where it would otherwise cover it. */
  readonly key?: string;
  /** Selects the icon above the title; "question" has none. */
  readonly type: 'warning' | 'error' | 'info' | 'success' | 'question';
  readonly title: string;
  /** Built with `message` or `plain`, which escape user input. */
  readonly message: Message;
  /** Called on confirm. Without it the dialog is a plain alert. */
  onConfirm?(): void;
  /** Called only by the cancel button, not when the dialog is dismissed. */
  onCancel?(): void;
  readonly confirmText?: string;
  readonly cancelText?: string;
  /** The action is irreversible. */
  readonly isDestructive?: boolean;
  readonly showCancelButton?: boolean;
  /** Adds a third button that only closes the dialog, for when Cancel has an action of its own. */
  readonly showDismissButton?: boolean;
  readonly dismissText?: string;
  readonly dismissOnBackdropClick?: boolean;
  /** It can interrupt somebody who is typing, so no button has the focus, and the next key presses none. */
  readonly comesByItself?: boolean;
}

const icons: Readonly<Partial<Record<ModalConfig['type'], { icon: Glyph; tone: string }>>> = {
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
  /** Closes this dialog, but not another one that its callback has opened in the meantime. */
  onClose(config: ModalConfig): void;
}

/** Every confirmation and alert of a window. Screens open it with `showModal`. */
export function ConfirmationModal({ config, onClose }: ConfirmationModalProps) {
  const { t } = useTranslation();
  const id = useId();
  const badge = icons[config.type];
  const hasCancel = offersCancel(config);
  const isDestructive = hasCancel && config.isDestructive === true;

  const dialog = useRef<HTMLDivElement>(null);
  const cancel = useRef<HTMLButtonElement>(null);
  const confirm = useRef<HTMLButtonElement>(null);
  const [message, details] = splitDetails(config.message);
  // Reset the focus for each config, so that a follow-up dialog does not inherit it.
  useLayoutEffect(() => {
    const isSafe = !config.isDestructive || !offersCancel(config);
    (config.comesByItself ? dialog : isSafe ? confirm : cancel).current?.focus();
  }, [config]);

  function close() {
    onClose(config);
  }
  function runAndClose(run: (() => void) | undefined) {
    try {
      run?.();
    } finally {
      close();
    }
  }
  return (
    <Modal
      ref={dialog}
      role="alertdialog"
      aria-labelledby={`${id}-title`}
      aria-describedby={`${id}-message`}
      className="text-center"
      // Ignore auto-repeat of the Enter key that opened the dialog.
      onKeyDown={(event) => event.repeat && event.key === 'Enter' && event.preventDefault()}
      onClose={(by) => by === 'backdrop' && config.dismissOnBackdropClick !== false && close()}
    >
      {badge && <Icon name={badge.icon} className={`modal-icon mb-3 text-tint ${badge.tone}`} />}
      <h2 id={`${id}-title`} className="text-xl font-semibold wrap-anywhere">
        {config.title}
      </h2>
      <p id={`${id}-message`} className="mt-2 whitespace-pre-line wrap-anywhere text-muted">
        <MessageText message={message} />
      </p>
      {details && (
        <Details>
          <MessageText message={details} />
        </Details>
      )}
      <div className="mt-6 flex flex-wrap justify-center gap-3">
        {hasCancel && (
          <Button ref={cancel} onClick={() => runAndClose(config.onCancel)}>
            {config.cancelText ?? t('common.cancel')}
          </Button>
        )}
        <Button
          kind={isDestructive ? 'danger' : 'primary'}
          className={hasCancel ? '' : 'flex-1'}
          ref={confirm}
          onClick={() => runAndClose(config.onConfirm)}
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
