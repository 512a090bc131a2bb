/*
 * Asks whether to leave the tutorial and reports the answer through two callbacks, holding no
 * state of its own. Whoever renders it decides when it appears and disappears.
 */
import { useId } from 'react';
import { Button } from '#page/ui/controls/Button';
import { Modal } from '#page/ui/overlays/Dialog';
import { useTranslation } from '#page/ui/text/translation';

interface ExitQuestionProps {
  onStay(): void;
  onExit(): void;
}

/**
 * Closing the dialog without choosing a button counts as staying, because `onClose` is `onStay`.
 * The autofocus mark is on the staying button too, so leaving takes a deliberate choice.
 */
export function ExitQuestion({ onStay, onExit }: ExitQuestionProps) {
  const { t } = useTranslation();
  // Prefix for the ids that tie title and message to the dialog's ARIA attributes.
  const id = useId();
  return (
    <Modal
      role="alertdialog"
      aria-labelledby={`${id}-title`}
      aria-describedby={`${id}-message`}
      scrimClassName="pointer-events-auto top-0 bg-black/40"
      className="tutorial-exit w-[360px] max-w-[90vw] overflow-hidden p-0 text-center"
      onClose={onStay}
    >
      <div className="tutorial-bar" />
      <div className="p-6">
        <h2 id={`${id}-title`} className="text-xl font-semibold">
          {t('tutorial.exitConfirmTitle')}
        </h2>
        <p id={`${id}-message`} className="mt-2 text-muted">
          {t('tutorial.exitConfirmMessage')}
        </p>
        <div className="mt-6 flex flex-wrap justify-center gap-3">
          <Button data-autofocus onClick={onStay}>
            {t('tutorial.exitConfirmCancel')}
          </Button>
          <Button kind="danger" onClick={onExit}>
            {t('tutorial.exitConfirmExit')}
          </Button>
        </div>
      </div>
    </Modal>
  );
}
