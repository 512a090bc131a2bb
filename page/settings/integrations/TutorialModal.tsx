/*
 * Shows numbered instructions in a dialog. It has no open state: it is visible as long as it is
 * rendered, so the parent must stop rendering it when onClose is called.
 */
import { Button } from '#page/ui/controls/Button';
import { Icon } from '#page/ui/Icon';
import { Dialog } from '#page/ui/overlays/Dialog';

interface TutorialModalProps {
  readonly title: string;
  /**
   * Already translated. The texts also serve as React keys, so no two steps may be equal.
   */
  readonly steps: readonly string[];
  /**
   * Called by the dialog as well as by the button.
   */
  onClose(): void;
}

/** Explains where to get an integration's connection data. */
export function TutorialModal({ title, steps, onClose }: TutorialModalProps) {
  return (
    <Dialog
      className="max-w-xl"
      icon={<Icon name="menu_book" className="text-muted" />}
      title={title}
      onClose={onClose}
      actions={
        <Button kind="primary" onClick={onClose}>
          Entendido
        </Button>
      }
    >
      <ol className="grid gap-4">
        {steps.map((step, index) => (
          <li key={step} className="flex items-baseline gap-3">
            <span className="grid size-7 flex-none place-items-center rounded-full bg-primary-soft text-sm font-semibold text-primary">
              {index + 1}
            </span>
            <p className="min-w-0 wrap-anywhere select-text">{step}</p>
          </li>
        ))}
      </ol>
    </Dialog>
  );
}
