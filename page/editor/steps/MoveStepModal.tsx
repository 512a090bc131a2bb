/*
 * Asks for a step's new position in a dialog and moves the step there on submit. The typed text is
 * kept in local state, and the guide changes only when the form is submitted; cancelling just
 * closes the dialog.
 */
import { useState } from 'react';
import { moveStep } from '#model/guide/steps/steps';
import { changeOpenGuide } from '#page/guides/open-guide';
import { changeHub } from '#page/hub/store';
import { Button } from '#page/ui/controls/Button';
import { Field, TextInput } from '#page/ui/controls/Field';
import { Dialog } from '#page/ui/overlays/Dialog';
import { useTranslation } from '#page/ui/text/translation';
import { useGuide } from '../open-guide';

interface MoveStepModalProps {
  readonly stepId: string;
  onClose(): void;
}

/** Moves a step to a typed position. The form refuses any but a whole number within the guide. */
export function MoveStepModal({ stepId, onClose }: MoveStepModalProps) {
  const { t } = useTranslation();
  const steps = useGuide((guide) => guide.steps) ?? [];
  // Positions count from 1. A step that is not in the guide gives -1 + 1 = 0.
  const position = steps.findIndex((step) => step.id === stepId) + 1;
  // Kept as text, so that the field can be empty while the user types. The step's position is only
  // its first value.
  const [typed, setTyped] = useState(String(position));

  function move() {
    // Back to an index: a typed 3 becomes 2.
    changeOpenGuide((guide) => moveStep(guide, stepId, Number(typed) - 1));
    // Follows the step to its new place, which may be out of view.
    changeHub({ scrollToStepId: stepId });
    onClose();
  }
  return (
    <Dialog
      title={t('modals.moveStep.title')}
      className="max-w-sm"
      onClose={onClose}
      onSubmit={move}
      actions={
        <>
          <Button onClick={onClose}>{t('common.cancel')}</Button>
          <Button kind="primary" type="submit">
            {t('modals.moveStep.confirm')}
          </Button>
        </>
      }
    >
      <Field label={t('modals.moveStep.description', position)}>
        <TextInput
          type="number"
          required
          min={1}
          max={steps.length}
          step={1}
          value={typed}
          onChange={setTyped}
          onFocus={(event) => event.target.select()}
        />
      </Field>
    </Dialog>
  );
}
