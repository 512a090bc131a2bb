/** Dragging a step by its handle: up or down moves it, sideways switches its level. */
import type { DragEvent } from 'react';
import { create } from 'zustand';
import type { Guide, GuideStep } from '#model/guide/guide';
import { moveStep, switchLevel } from '#model/guide/steps/steps';
import { changeOpenGuide } from '#page/guides/open-guide';
import { currentHub } from '#page/hub/store';
import { pausePlayback } from '../read-aloud/playback';
import { cardElementId } from '../scrolling';

/** Sideways travel of more than this many pixels switches the level. */
const INDENT_THRESHOLD = 50;
const DRAG_TYPE = 'guide-step-index';

interface DragState {
  readonly draggedId?: string;
  readonly startX: number;
  /** The step above whose card the drop bar is drawn. */
  readonly overId?: string;
  readonly isBarIndented?: boolean;
  /** A drop would move the step to the end, since the pointer is below the last card. */
  readonly isOverEnd?: boolean;
}

const noDrag: DragState = { startX: 0 };

export const useDrag = create<DragState>(() => noDrag);

/** The guide after a step was dropped on a card, `travel` pixels to the right of where it was picked up. */
export function dropStep(guide: Guide, id: string, targetId: string, travel: number): Guide {
  if (Math.abs(travel) > INDENT_THRESHOLD) return switchLevel(guide, id);
  const index = guide.steps.findIndex((step) => step.id === targetId);
  return index < 0 || id === targetId ? guide : moveStep(guide, id, index);
}

export function isBarIndented(
  steps: readonly GuideStep[],
  targetId: string,
  travel: number,
): boolean {
  const previous = steps[steps.findIndex((step) => step.id === targetId) - 1];
  return travel > INDENT_THRESHOLD && previous !== undefined && !previous.isSubStep;
}

function currentSteps(): readonly GuideStep[] {
  return currentHub().currentGuide?.steps ?? [];
}

export function handleDragStart(id: string, event: DragEvent): void {
  pausePlayback();
  const { dataTransfer, clientX, clientY } = event;
  dataTransfer.effectAllowed = 'move';
  dataTransfer.setData(DRAG_TYPE, String(currentSteps().findIndex((step) => step.id === id)));
  const card = event.currentTarget.closest('[data-step-card]');
  if (card) {
    const { left, top } = card.getBoundingClientRect();
    dataTransfer.setDragImage(card, clientX - left, clientY - top);
  }
  useDrag.setState({ draggedId: id, startX: clientX }, true);
}

export function handleDragEnd(): void {
  useDrag.setState(noDrag, true);
}

/** The handlers of a card's frame. Other drags, such as of text in an edit box, pass untouched. */
export function dropTarget(targetId: string) {
  function handleDragOver(event: DragEvent) {
    const { draggedId, startX } = useDrag.getState();
    if (draggedId === undefined) return;
    event.preventDefault();
    useDrag.setState({
      overId: draggedId === targetId ? undefined : targetId,
      isBarIndented: isBarIndented(currentSteps(), targetId, event.clientX - startX),
    });
  }
  return {
    onDragEnter: handleDragOver,
    onDragOver: handleDragOver,
    onDragLeave({ currentTarget, relatedTarget }: DragEvent) {
      const isStillInside = relatedTarget instanceof Node && currentTarget.contains(relatedTarget);
      if (!isStillInside && useDrag.getState().overId === targetId)
        useDrag.setState({ overId: undefined });
    },
    onDrop: (event: DragEvent) => handleDrop(event, targetId),
  };
}

function handleDrop(event: DragEvent, targetId: string): void {
  const { draggedId, startX, isOverEnd } = useDrag.getState();
  if (draggedId === undefined) return;
  event.preventDefault();
  // Below the last card the bar promises a move, however far to the side the pointer is.
  const travel = isOverEnd ? 0 : event.clientX - startX;
  changeOpenGuide((guide) => dropStep(guide, draggedId, targetId, travel));
  // A handle that moves in the document may never get its `dragend`.
  handleDragEnd();
}

/** The handlers of the whole view: below the last card, a step is dropped as on that card. */
export const endDropTarget = {
  onDragOver(event: DragEvent) {
    const { draggedId, isOverEnd: wasOverEnd = false } = useDrag.getState();
    if (draggedId === undefined) return;
    const last = stepAbove(event);
    if (last !== undefined) event.preventDefault();
    const isOverEnd = last !== undefined && last !== draggedId;
    if (isOverEnd !== wasOverEnd) useDrag.setState({ isOverEnd });
  },
  onDrop(event: DragEvent) {
    const last = stepAbove(event);
    if (last !== undefined) handleDrop(event, last);
  },
};

/** The last step, if the pointer is below its card. */
function stepAbove({ clientY }: DragEvent): string | undefined {
  const id = currentSteps().at(-1)?.id;
  const card = id === undefined ? null : document.getElementById(cardElementId(id));
  return card && clientY > card.getBoundingClientRect().bottom ? id : undefined;
}
