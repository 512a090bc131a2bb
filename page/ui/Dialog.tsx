import {
  useId,
  useRef,
  type ComponentProps,
  type FormEvent,
  type MouseEvent,
  type ReactNode,
} from 'react';
import { IconButton } from './Button';
import { layerEvents, useLayer } from './layers';
import { useTranslation } from './translation';

/** How someone asked a dialog to close, for an owner that does not follow each of them. */
export type CloseRequest = 'button' | 'escape' | 'backdrop';

interface ModalProps extends ComponentProps<'div'> {
  /** Asked to close. The owner decides, and takes the dialog off the page. */
  onClose?(by: CloseRequest): void;
}

/** The bare card of a dialog over the dimmed page. A Dialog is what one mostly wants. */
export function Modal({ onClose, className = '', ...rest }: ModalProps) {
  const scrim = useRef<HTMLDivElement>(null);
  useLayer(scrim, { modal: true, onEscape: () => onClose?.('escape') });

  function press(event: MouseEvent) {
    event.stopPropagation();
    if (event.target !== scrim.current) return;
    event.preventDefault(); // the focus stays in the dialog
    onClose?.('backdrop');
  }
  return (
    <div
      {...layerEvents()}
      ref={scrim}
      role="none"
      popover="manual"
      className="scrim"
      onMouseDown={press}
    >
      <div
        tabIndex={-1}
        role="dialog"
        aria-modal
        {...rest}
        className={`dialog outline-none ${className}`}
      />
    </div>
  );
}

interface DialogProps {
  readonly title: ReactNode;
  /** Asked to close, by the cross, Escape or a press beside the dialog. Absent: there is no cross. */
  onClose?(by: CloseRequest): void;
  /** The buttons at the foot: Cancel first, the answer last. */
  readonly actions?: ReactNode;
  /** Makes the dialog a form, which Enter and a button with `type="submit"` send. */
  onSubmit?(): void;
  /** Its width, where 28 rem are not enough: `max-w-3xl`. */
  readonly className?: string;
  readonly children: ReactNode;
}

/** Asks a question or for a few fields, or holds a task of its own. Title and actions stay in view. */
export function Dialog({
  title,
  onClose,
  actions,
  onSubmit,
  className = '',
  children,
}: DialogProps) {
  const { t } = useTranslation();
  const id = useId();
  const Body = onSubmit ? 'form' : 'div';

  function submit(event: FormEvent) {
    event.preventDefault();
    event.stopPropagation();
    onSubmit?.();
  }
  return (
    <Modal
      onClose={onClose}
      aria-labelledby={id}
      className={`flex overflow-hidden p-0 ${className}`}
    >
      <Body className="flex min-w-0 flex-1 flex-col" onSubmit={onSubmit && submit}>
        <header className="flex items-start gap-4 px-6 pt-6">
          <h2 id={id} className="min-w-0 flex-1 text-xl font-semibold wrap-anywhere">
            {title}
          </h2>
          {onClose && (
            <IconButton
              icon="close"
              title={t('common.close')}
              small
              className="-mt-1 -mr-2"
              onClick={() => onClose('button')}
            />
          )}
        </header>
        <div className="dialog-body min-h-0 flex-1">{children}</div>
        <footer className="flex flex-wrap justify-end gap-3 px-6 pt-2 pb-6 empty:pt-0 empty:pb-2">
          {actions}
        </footer>
      </Body>
    </Modal>
  );
}
