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

/**
 * After a change of the guide from elsewhere: a text in which nothing was typed follows it, with its snapshot.
 * `initialTexts` returns what the box of a step opens with.
 */
export function refreshedBoxes(
  state: GuidesState,
  before: Guide | undefined,
  initialTexts: (step: StepTexts) => StepTexts,
): Partial<GuidesState> {
  const { currentGuide: guide, editingStepId, editingStepSnapshot: opened } = state;
  if (!guide || guide.id !== before?.id) return {};
  const { description = '' } = guide;
  if (
    state.isEditingGuideDescription &&
    description !== (before.description ?? '') &&
    state.editGuideDescription === state.editingGuideDescriptionSnapshot
  ) {
    return { editGuideDescription: description, editingGuideDescriptionSnapshot: description };
  }
  const step = guide.steps.find(({ id }) => id === editingStepId);
  const old = before.steps.find(({ id }) => id === editingStepId);
  if (!step || !old || !opened) return {};
  const { editStepTitle, editStepDescription } = state;
  const texts = initialTexts(step);
  const followsTitle = step.title !== old.title && editStepTitle === opened.title;
  const followsDescription =
    step.description !== old.description && editStepDescription === opened.description;
  return {
    ...(followsTitle && { editStepTitle: texts.title }),
    ...(followsDescription && { editStepDescription: texts.description }),
    editingStepSnapshot: {
      title: followsTitle ? texts.title : opened.title,
      description: followsDescription ? texts.description : opened.description,
    },
  };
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
