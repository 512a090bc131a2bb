/** What is typed in the edit boxes of the open guide, before it is in the guide. */
import type { Guide } from '#model/guide/guide';
import type { StepTexts } from '#model/guide/steps/default-texts';
import { changeStep } from '#model/guide/switches';
import type { GuidesState } from '#page/hub/guide-state';

export interface BoxTexts {
  /** Without a title if the box showed none and still has none: a default title is shown as empty, and stays. */
  readonly step?: Partial<StepTexts> & { readonly id: string };
  readonly description?: string;
}

/** The texts of the open box. Those of a deleted step are ignored. */
export function boxTexts(state: GuidesState): BoxTexts {
  const { editingStepId: id, editStepTitle: title, editStepDescription: description } = state;
  const isTitleLeftEmpty = !title && !state.editingStepSnapshot?.title;
  return {
    step:
      id && state.currentGuide?.steps.some((step) => step.id === id)
        ? { id, ...(!isTitleLeftEmpty && { title }), description }
        : undefined,
    description: state.isEditingGuideDescription ? state.editGuideDescription : undefined,
  };
}

/** The same texts if they differ from what the box opened with, otherwise undefined. */
export function pendingTexts(state: GuidesState): BoxTexts | undefined {
  const texts = boxTexts(state);
  const { editingStepSnapshot: before, editingGuideDescriptionSnapshot } = state;
  const { step, description = editingGuideDescriptionSnapshot } = texts;
  const isPending =
    (step && (state.editStepTitle !== before?.title || step.description !== before.description)) ||
    description !== editingGuideDescriptionSnapshot;
  return isPending ? texts : undefined;
}

export function withTexts(guide: Guide, { step, description }: BoxTexts): Guide {
  const described = description === undefined ? guide : { ...guide, description };
  if (!step) return described;
  const { id, ...change } = step;
  return changeStep(described, id, change);
}

/** After a save: the box's snapshot becomes what was saved, and only what was typed since is pending. */
export function settledBoxes(
  state: GuidesState,
  { step, description }: BoxTexts,
): Partial<GuidesState> {
  const { editingStepSnapshot: before } = state;
  return {
    ...(before &&
      step?.id === state.editingStepId && { editingStepSnapshot: { ...before, ...step } }),
    ...(description !== undefined &&
      state.isEditingGuideDescription && { editingGuideDescriptionSnapshot: description }),
  };
}
