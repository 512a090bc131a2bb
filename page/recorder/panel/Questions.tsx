/*
 * Shows the dialog for the question held in the panel's state, and nothing while there is none.
 * The controller opens a question by setting that state, and the question's kind then selects the
 * texts and the action of the confirm button. One shared dialog component serves the three kinds,
 * and both its cancel button and its close handler clear the question. Confirming does not clear
 * it here, since the controller's own actions do that.
 */
import type { ReactNode } from 'react';
import { Button } from '#page/ui/controls/Button';
import { Checkbox } from '#page/ui/controls/choices';
import { useTranslation } from '#page/ui/text/translation';
import { usePanel, usePanelState } from './context';
import { PanelDialog } from './PanelDialog';

/** The panel's open question, if it has one. */
export function Questions() {
  const { t } = useTranslation();
  const panel = usePanel();
  const question = usePanelState((state) => state.question);
  const dontAskAgain = usePanelState((state) => state.dontAskAgain);
  switch (question?.kind) {
    // For index 1 the message names step 2. The checkbox changes just the panel's state, and
    // handleConfirmDelete is what stores it. Denying therefore stores nothing, but the tick is
    // still there when the next delete question opens.
    case 'delete':
      return (
        <Question
          key="delete"
          title={t('recorder.confirmDeleteStepTitle')}
          message={t('recorder.confirmDeleteStepMessage', question.index + 1)}
          cancelText={t('recorder.deny')}
          confirmText={t('recorder.confirm')}
          kind="danger"
          onConfirm={() => panel.handleConfirmDelete(question.index)}
        >
          <Checkbox checked={dontAskAgain} onChange={(isOn) => panel.setDontAskAgain(isOn)}>
            {t('recorder.dontAskAgain')}
          </Checkbox>
        </Question>
      );
    case 'discard':
      return (
        <Question
          key="discard"
          title={t('recorder.discardConfirmTitle')}
          message={t('recorder.discardConfirmMessage')}
          cancelText={t('common.cancel')}
          confirmText={t('recorder.discardConfirm')}
          kind="danger"
          onConfirm={() => panel.discard()}
        />
      );
    // Cancelling closes the dialog without changing the recorder, so the limit stays reached and
    // the next attempt to collapse the window asks again.
    case 'limit':
      return (
        <Question
          key="limit"
          title={t('recorder.limitReachedTitle')}
          message={t('recorder.limitReachedMessage')}
          cancelText={t('common.cancel')}
          confirmText={t('recorder.finish')}
          kind="primary"
          onConfirm={() => panel.finish()}
        />
      );
    default:
      return null;
  }
}

interface QuestionProps {
  readonly title: string;
  readonly message: string;
  readonly cancelText: string;
  readonly confirmText: string;
  readonly kind: 'primary' | 'danger';
  onConfirm(): void;
  readonly children?: ReactNode;
}

/**
 * The autofocus mark is on the cancelling button, not on the one that deletes, discards or
 * finishes.
 */
function Question(props: QuestionProps) {
  const { title, message, cancelText, confirmText, kind, onConfirm, children } = props;
  const panel = usePanel();
  return (
    <PanelDialog title={title} onClose={() => panel.closeQuestion()}>
      <p className="text-muted">{message}</p>
      {children}
      <div className="mt-1 flex flex-wrap justify-end gap-2">
        <Button small data-autofocus onClick={() => panel.closeQuestion()}>
          {cancelText}
        </Button>
        <Button small kind={kind} onClick={onConfirm}>
          {confirmText}
        </Button>
      </div>
    </PanelDialog>
  );
}
