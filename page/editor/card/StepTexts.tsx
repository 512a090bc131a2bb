import { type MouseEvent, useDeferredValue, useRef } from 'react';
import type { GuideStep } from '#model/guide/guide';
import { handleEditStepStart } from '#page/guides/edit-boxes';
import { advanceTutorial } from '#page/hub/tutorial';
import { type Places, placesOf } from '#page/richtext/caret-places';
import { Icon } from '#page/ui/Icon';
import { RichText } from '#page/ui/text/Html';
import { tutorialTargets } from '#page/ui/tutorial-targets';
import { clickedLink } from '../links';
import { useReadOnly } from '../open-guide';
import { hasSelectedText } from '../selected-text';
import { isEmbedding, stepLooks, typeOf } from './step-types';

/** What the editor leaves when all of a description has been deleted. */
const BLANK = /^(\s|<\/?(p|br|div|h\d)\b[^>]*>)*$/;

/** The place in the description under the pointer. Undefined on the title. */
function placeUnder({ clientX, clientY, currentTarget }: MouseEvent): Places | 'end' | undefined {
  const description = currentTarget.querySelector('.rte-content');
  const caret = document.caretPositionFromPoint(clientX, clientY);
  if (!caret || !description?.contains(caret.offsetNode)) return undefined;
  const range = new Range();
  range.setStart(caret.offsetNode, caret.offset);
  return placesOf(description, range) ?? 'end';
}

interface StepTextsProps {
  readonly step: GuideStep;
  readonly isFirst?: boolean;
}

/** A step's title and description. A click edits them; the keyboard uses the card's edit button. */
export function StepTexts({ step, isFirst }: StepTextsProps) {
  const isEditable = !useReadOnly() && !isEmbedding(step);
  const icon = stepLooks[typeOf(step)]?.icon;
  // A translation changes every card at once, and each description has to be sanitized.
  const description = useDeferredValue(step.description);
  // A panel that closes as the button is released moves the page before the click.
  const pressedPlace = useRef<ReturnType<typeof placeUnder>>(undefined);
  function handleStepClick(event: MouseEvent) {
    if (!isEditable || hasSelectedText(event)) return;
    if (!clickedLink(event)) void handleEditStepStart(step.id, pressedPlace.current);
    advanceTutorial('SAVE_EDIT');
  }
  return (
    <div
      id={isFirst ? tutorialTargets.firstStepTexts : undefined}
      role="none"
      className={`-mx-2 -my-1 rounded-md px-2 py-1.5 ${isEditable ? 'cursor-pointer hover:bg-ink/5' : ''}`}
      onMouseDown={(event) => (pressedPlace.current = placeUnder(event))}
      onClick={handleStepClick}
    >
      <h2 className="flex min-h-6 gap-2 pr-16 text-lg font-semibold wrap-anywhere">
        {icon && <Icon name={icon} className="mt-px text-[22px] text-tint" />}
        <span dir="auto" className="min-w-0 flex-1">
          {step.title}
        </span>
      </h2>
      {!BLANK.test(description) && <RichText text={description} className="mt-1 *:last:mb-0" />}
    </div>
  );
}
