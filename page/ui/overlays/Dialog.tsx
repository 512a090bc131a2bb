import {
  useId,
  useRef,
  type ComponentProps,
  type FormEvent,
  type MouseEvent,
  type ReactNode,
} from 'react';
import { IconButton } from '../controls/Button';
import { useTranslation } from '../text/translation';
import { layerEvents, useLayer } from './layers';

/** What triggered a close request, so that the parent can ignore some triggers. */
export type CloseRequest = 'button' | 'escape' | 'backdrop';

interface ModalProps extends ComponentProps<'div'> {
  /** Called on a close request. The parent decides whether to unmount the dialog. */
  onClose?(by: CloseRequest): void;
  readonly scrimClassName?: string;
}

/** An empty modal container with a backdrop. Prefer `Dialog` in most cases. */
export function Modal({ onClose, scrimClassName = '', className = '', ...rest }: ModalProps) {
  const scrim = useRef<HTMLDivElement>(null);
  useLayer(scrim, { modal: true, onEscape: () => onClose?.('escape') });

  function handleMouseDown(event: MouseEvent) {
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
      className={`scrim ${scrimClassName}`}
      onMouseDown={handleMouseDown}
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
  /** Stands before the title, in the primary colour unless it has its own. */
  readonly icon?: ReactNode;
  /** Called on the close button, Escape or a backdrop click. Omit it to hide the close button. */
  onClose?(by: CloseRequest): void;
  /** The footer buttons: Cancel first, the main action last. */
  readonly actions?: ReactNode;
  /** Makes the dialog a form, submitted by Enter or a `type="submit"` button. */
  onSubmit?(): void;
  /** Overrides the default width of 28rem, e.g. `max-w-3xl`. */
  readonly className?: string;
  readonly children: ReactNode;
}

/** A modal dialog whose title and actions stay visible while the body scrolls. */
export function Dialog({
  title,
  icon,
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
          {icon && (
            <span aria-hidden className="-mr-2 grid h-lh place-items-center text-xl text-primary">
              {icon}
            </span>
          )}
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
