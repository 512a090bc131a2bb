import { memo, useDeferredValue, useEffect, useMemo } from 'react';
import { type Guide, stepPicture } from '#model/guide/guide';
import { indexOfPlace } from '#model/guide/steps/insert-recording';
import { stepNumbers } from '#model/guide/steps/outline';
import { isStepOn } from '#model/guide/switches';
import { useWaitingJobs } from '#page/hub/jobs/display';
import { changeHub, useHub } from '#page/hub/store';
import { StepCard, type StepCardProps } from '../card/StepCard';
import { useReadOnly } from '../open-guide';
import { cardElementId, scrollToCard } from '../scrolling';
import { dropTarget, handleDragEnd, useDrag } from './drag';
import { InsertionSlot } from './InsertionSlot';

/** More than fill a window. They are painted first, and the others follow in the background. */
const FIRST_CARDS = 10;
/** Lets a new card be laid out before it is scrolled to. */
const SCROLL_DELAY_MS = 100;

/**
 * A card with its slot. Out of sight it is neither laid out nor painted, and has an estimated height. With an edit
 * box or a popup it is exempt, since the containment would misplace what is positioned in the window. So it is
 * while it is read aloud, or the card could not rise above the dimmed page.
 */
const ENTRY = [
  '-mx-28 px-28 [content-visibility:auto] [overflow-clip-margin:20px]',
  'has-[[contenteditable],[popover],[data-reading]]:[content-visibility:visible]',
].join(' ');
const TALL = '[contain-intrinsic-height:auto_640px]';
const SHORT = '[contain-intrinsic-height:auto_150px]';

/**
 * Chromium keeps the layout of an entry that has left the view, and every frame gets slower with each that it keeps.
 * A change of `display` discards it; the entry still remembers its height.
 */
function releaseLayoutWhenSkipped(entry: HTMLDivElement): () => void {
  function handleChange(event: Event) {
    const isSkipped = event instanceof ContentVisibilityAutoStateChangeEvent && event.skipped;
    if (isSkipped) entry.style.display = entry.style.display ? '' : 'flow-root';
  }
  entry.addEventListener('contentvisibilityautostatechange', handleChange);
  return () => entry.removeEventListener('contentvisibilityautostatechange', handleChange);
}

/** The cards, with a slot for new steps before and after each. */
export function StepList() {
  const guide = useHub((hub) => hub.currentGuide);
  useScrollRequests();
  useEffect(() => handleDragEnd, []);
  return guide && <Steps guide={guide} />;
}

function Steps({ guide }: { readonly guide: Guide }) {
  const { id: guideId, steps } = guide;
  const isReadOnly = useReadOnly();
  const numbers = useMemo(() => stepNumbers(steps), [steps]);
  const limit = useDeferredValue(Infinity, FIRST_CARDS);
  const waitingAfter = useWaitingPlaces(guide);
  const isDropAtEnd = useDrag((drag) => drag.isOverEnd);
  return (
    <div className={isReadOnly ? '' : 'relative -my-4'}>
      {!isReadOnly && (
        <InsertionSlot
          guideId={guideId}
          afterStepId={undefined}
          index={0}
          isWaiting={waitingAfter.has(undefined)}
          isOnly={steps.length === 0}
        />
      )}
      {steps.slice(0, limit).map((step, index) => (
        <div
          key={step.id}
          ref={releaseLayoutWhenSkipped}
          className={`${ENTRY} ${stepPicture(guide, step) ? TALL : SHORT} ${isReadOnly ? 'mb-8' : ''}`}
        >
          <CardFrame
            guideId={guideId}
            step={step}
            isFirst={index === 0}
            number={numbers.get(step.id) ?? ''}
            picture={stepPicture(guide, step)}
            frame={guide.frames[step.frameIndex ?? -1]}
          />
          {!isReadOnly && (
            <InsertionSlot
              guideId={guideId}
              afterStepId={step.id}
              index={index + 1}
              isWaiting={waitingAfter.has(step.id)}
            />
          )}
        </div>
      ))}
      {isDropAtEnd && <div className="absolute inset-x-0 bottom-2 h-1 rounded-full bg-primary" />}
    </div>
  );
}

/** The steps after which a job will insert. */
function useWaitingPlaces({ id, steps }: Guide): ReadonlySet<string | undefined> {
  const places = useWaitingJobs(id).map(({ display }) => {
    if (display.kind !== 'step') return undefined;
    const { afterStepId, index = steps.length } = display;
    return steps[indexOfPlace({ steps }, { afterStepId, index }) - 1]?.id;
  });
  return new Set(places);
}

function useScrollRequests(): void {
  const stepId = useHub((hub) => hub.scrollToStepId);
  useEffect(() => {
    if (stepId === undefined) return;
    const timer = setTimeout(() => {
      scrollToCard(stepId);
      changeHub({ scrollToStepId: undefined });
    }, SCROLL_DELAY_MS);
    return () => clearTimeout(timer);
  }, [stepId]);
}

/** A card as the target of a drag. The frame reaches into the margins, where a drag to the left ends. */
const CardFrame = memo(function CardFrame(props: StepCardProps) {
  const { step } = props;
  const isDragged = useDrag((drag) => drag.draggedId === step.id);
  const isOver = useDrag((drag) => drag.overId === step.id);
  const isBarIndented = useDrag((drag) => drag.overId === step.id && drag.isBarIndented);
  return (
    <div
      id={cardElementId(step.id)}
      className={`-mx-28 px-28 ${isDragged ? 'opacity-30' : ''}`}
      {...dropTarget(step.id)}
    >
      <div className={`relative ${isStepOn(step, 'isSubStep') ? 'pl-8' : ''}`}>
        {isOver && (
          <div
            className={`absolute -top-4 right-0 h-1 rounded-full bg-primary ${isBarIndented ? 'left-8' : 'left-0'}`}
          />
        )}
        <StepCard {...props} />
      </div>
    </div>
  );
});
