/*
 * Draws one step of the guide as a card, with the gutter on the left and the content on the right.
 * `StepCard` reads from the hub whether the step is edited or selected, and from the playback
 * whether it is being read aloud, and turns this into the card's classes. `CardContent` then
 * chooses between the edit box, the texts, an embedded guide and the picture or its options. A
 * step hidden from export gets an overlay on top.
 */
import { memo } from 'react';
import { embeddedIn } from '#model/guide/steps/embedded';
import { isStepOn } from '#model/guide/switches';
import { useHub } from '#page/hub/store';
import { Icon } from '#page/ui/Icon';
import { useTranslation } from '#page/ui/text/translation';
import type { StepTarget } from '../commands/command';
import { EmbeddedGuideRenderer } from '../embed/EmbeddedGuideRenderer';
import { useReadOnly } from '../open-guide';
import { ImageOptions } from '../picture/ImageOptions';
import { StepPicture } from '../picture/StepPicture';
import { useReadingState } from '../read-aloud/playback';
import { SPOTLIGHT } from '../read-aloud/ReadAloud';
import { toggleStep } from '../steps/actions';
import { useOpener } from '../use-opener';
import { CardActions } from './CardActions';
import { CardGutter } from './CardGutter';
import { isEmbedding, stepLooks, typeOf } from './step-types';
import { StepEditBox } from './StepEditBox';
import { StepTexts } from './StepTexts';

export interface StepCardProps extends StepTarget {
  /** Empty for an unnumbered or hidden step. */
  readonly number: string;
}

export function StepCard({ number, ...target }: StepCardProps) {
  const { step } = target;
  // The selectors yield a boolean for this one step, not the shared id or list, so the value stays
  // the same while other cards are edited or selected.
  const isEditing = useHub((hub) => hub.editingStepId === step.id);
  const isSelected = useHub((hub) => hub.selectedStepIds.includes(step.id));
  const reading = useReadingState(step.id);
  const isHidden = isStepOn(step, 'hiddenFromExport');
  // Entries that do not apply are falsy and are filtered out before the join. A normal step has no
  // look, so it adds no tone.
  const classes = [
    'group/card card relative',
    stepLooks[typeOf(step)]?.tone,
    isEditing && 'shadow-md',
    (isEditing || isSelected) && 'border-primary ring-1 ring-primary',
    reading === 'playing' && `${SPOTLIGHT} outline-4 outline-offset-4 outline-info`,
    reading === 'paused' && 'border-info',
  ];
  // `inert` keeps clicks and keyboard focus away from the gutter and the content of a hidden step.
  // The overlay has to stay outside that element, or it could not be clicked to show the step
  // again.
  return (
    <article data-step-card data-reading={reading} className={classes.filter(Boolean).join(' ')}>
      <div inert={isHidden} className="flex gap-4 p-6">
        <CardGutter step={step} number={number} isSelected={isSelected} />
        <CardContent
          {...target}
          isEditing={isEditing}
          parentNumber={isEmbedding(step) ? number : ''}
        />
      </div>
      {isHidden && <HiddenOverlay stepId={step.id} />}
    </article>
  );
}

/**
 * The target is spread into single props, so the memo compares `step`, `picture` and `frame` one
 * by one. `StepCard` builds a new `target` object on each render, which would defeat the memo if
 * it were passed whole.
 */
interface CardContentProps extends StepTarget {
  readonly isEditing: boolean;
  /**
   * Empty unless the step embeds a guide. If a step is added before card 4, that card becomes 5,
   * but its content gets '' both times and is not rendered again for it.
   */
  readonly parentNumber: string;
}

/** Memoized apart from the number, which changes on every later card when a step is added or moved. */
const CardContent = memo(function CardContent({
  isEditing,
  parentNumber,
  ...target
}: CardContentProps) {
  const { step, picture } = target;
  const isReadOnly = useReadOnly();
  const hasImageOptions = useHub((hub) => hub.imageOptionsStepId === step.id);
  const opener = useOpener(isEditing);
  // Falsy when the step names no guide, even if its type is the embedding one. The texts are then
  // shown in the guide's place, though a click does not edit them.
  const embeddedId = embeddedIn(step);
  // Gates the actions and the image options. A picture that exists does not depend on it and stays
  // visible while the texts are edited.
  const isIdle = !isReadOnly && !isEditing;
  return (
    <div className="flex min-w-0 flex-1 flex-col gap-4">
      {isEditing && <StepEditBox isFirst={target.isFirst} />}
      {!isEditing && !embeddedId && <StepTexts step={step} isFirst={target.isFirst} />}
      {embeddedId && <EmbeddedGuideRenderer guideId={embeddedId} parentNumber={parentNumber} />}
      {isIdle && (
        <CardActions target={target} editButton={opener} hasImageOptions={hasImageOptions} />
      )}
      {!isEmbedding(step) && picture && <StepPicture target={target} picture={picture} />}
      {!isEmbedding(step) && !picture && isIdle && hasImageOptions && (
        <ImageOptions target={target} />
      )}
    </div>
  );
});

/**
 * Covers the whole card, so a click anywhere on it shows the step in exports again. In a read-only
 * guide it still marks the step as hidden, but is disabled and has no tooltip.
 */
function HiddenOverlay({ stepId }: { readonly stepId: string }) {
  const { t } = useTranslation();
  const isReadOnly = useReadOnly();
  return (
    <button
      type="button"
      disabled={isReadOnly}
      title={isReadOnly ? undefined : t('stepGuide.actions.showInExport')}
      className="absolute inset-0 z-20 grid place-items-center rounded-[inherit] bg-subtle/70 -outline-offset-2 backdrop-blur-[1.5px]"
      onClick={() => toggleStep(stepId, 'hiddenFromExport')}
    >
      <span className="flex items-center gap-2 rounded-full border bg-raised px-4 py-2 text-xs font-semibold tracking-wide uppercase shadow-sm">
        <Icon name="visibility_off" className="text-[18px] text-muted" />
        {t('stepGuide.hiddenOverlayText')}
      </span>
    </button>
  );
}
