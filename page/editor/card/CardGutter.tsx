/*
 * Draws the narrow column at the left edge of a card. The number button switches the step's
 * numbering, and in an editable guide a drag handle and a selection check box follow below it. The
 * column keeps no state of its own: the step, its number and whether it is selected come in as
 * props, and the handlers from `../steps` make the changes, so a result shows once the card
 * renders again.
 */
import type { GuideStep } from '#model/guide/guide';
import { isStepOn } from '#model/guide/switches';
import { IconButton } from '#page/ui/controls/Button';
import { Icon } from '#page/ui/Icon';
import { useTranslation } from '#page/ui/text/translation';
import { useReadOnly } from '../open-guide';
import { toggleStep } from '../steps/actions';
import { handleDragEnd, handleDragStart } from '../steps/drag';
import { handleToggleStepSelection } from '../steps/selection';

interface CardGutterProps {
  readonly step: GuideStep;
  /**
   * An empty string draws a white dot on a filled button instead, which leaves something to click
   * to switch the numbering on.
   */
  readonly number: string;
  readonly isSelected: boolean;
}

/** A card's left column: its number, the handle to drag it by, and its check box. */
export function CardGutter({ step, number, isSelected }: CardGutterProps) {
  const { t } = useTranslation();
  const isReadOnly = useReadOnly();
  // Follows the switch and not `number`, which is also empty for a hidden step that is still
  // numbered.
  const tooltip = isStepOn(step, 'isNumbered') ? 'makeUnnumbered' : 'makeNumbered';
  return (
    <div className="flex w-7 flex-none flex-col items-center">
      <button
        type="button"
        disabled={isReadOnly}
        title={isReadOnly ? undefined : t(`stepGuide.tooltips.${tooltip}`)}
        className={`number w-auto min-w-7 rounded-full px-1.5 ${number ? '' : 'bg-control'}`}
        onClick={() => toggleStep(step.id, 'isNumbered')}
      >
        {number || <span className="size-2 rounded-full bg-white" />}
      </button>
      {!isReadOnly && (
        <>
          <span
            draggable
            title={t('stepGuide.tooltips.drag')}
            className="mt-1 grid size-7 cursor-grab place-items-center rounded-sm text-muted hover:bg-ink/5"
            onDragStart={(event) => handleDragStart(step.id, event)}
            onDragEnd={handleDragEnd}
          >
            <Icon name="drag_indicator" className="text-[20px]" />
          </span>
          <IconButton
            icon={isSelected ? 'check_box' : 'check_box_outline_blank'}
            title={t(isSelected ? 'stepGuide.selection.deselect' : 'stepGuide.selection.select')}
            className={`-mb-4 size-7 min-h-0 rounded-full ${isSelected ? 'text-primary' : 'opacity-0 group-hover/card:opacity-100 focus-visible:opacity-100'}`}
            onClick={() => handleToggleStepSelection(step.id)}
          />
        </>
      )}
    </div>
  );
}
