import { useId, type ReactNode } from 'react';
import { Modal } from '#page/ui/overlays/Dialog';

interface PanelDialogProps {
  readonly title: ReactNode;
  /** Called on Escape. */
  onClose?(): void;
  readonly children: ReactNode;
}

/** A dialog that fits into the compact window. Its backdrop drags the window. */
export function PanelDialog({ title, onClose, children }: PanelDialogProps) {
  const titleId = useId();
  return (
    <Modal
      role="alertdialog"
      aria-labelledby={titleId}
      scrimClassName="inset-0 p-1.5 [animation-duration:300ms] [app-region:drag]"
      className="grid max-w-80 gap-2 rounded-lg p-3 text-sm [app-region:no-drag]"
      onClose={(by) => by === 'escape' && onClose?.()}
    >
      <h2 id={titleId} className="flex items-center gap-2 text-base font-semibold">
        {title}
      </h2>
      {children}
    </Modal>
  );
}
