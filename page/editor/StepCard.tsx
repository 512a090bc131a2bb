/*
 * Draws one step of a guide as a card with its number, texts and picture. The hub tells which step
 * is being edited, and in that card the edit box takes the place of the texts. Changes from the
 * menu go through `changeOpenGuide` and come back to the card as a new `step`. A step that embeds
 * another guide shows that guide's title and step titles instead, without buttons.
 */
import { memo, type RefObject } from 'react';
import { type GuideStep, type StepType, stepTypes } from '#model/guide/guide';
import { isStepOn, setStepType, type StepSwitch, toggleSteps } from '#model/guide/switches';
import { urlOf } from '#page/drawing/blob-url';
import { handleEditStepStart } from '#page/guides/edit-boxes';
import { changeOpenGuide } from '#page/guides/open-guide';
import { useHub } from '#page/hub/store';
import { IconButton } from '#page/ui/Button';
import type { Glyph } from '#page/ui/glyphs';
import { RichText } from '#page/ui/Html';
import { Icon } from '#page/ui/Icon';
import { Menu, MenuItem, SubMenu } from '#page/ui/Menu';
import { useTranslation } from '#page/ui/translation';
import { StepBox, useOpener } from './EditBox';

/**
 * Types without an entry, such as "normal", get neither a tone nor an icon.
 */
const looks: Readonly<Partial<Record<StepType, { readonly tone: string; readonly icon: Glyph }>>> =
  {
    warning: { tone: 'tone-warning', icon: 'warning' },
    info: { tone: 'tone-info', icon: 'info' },
    success: { tone: 'tone-success', icon: 'check_circle' },
    danger: { tone: 'tone-danger', icon: 'error' },
    question: { tone: 'tone-question', icon: 'help_outline' },
  };

interface StepCardProps {
  /**
   * Compared by identity in `memo`: a change must come as a new object, since one made in place
   * would not be drawn.
   */
  readonly step: GuideStep;
  /**
   * Shown only if the step is numbered. The card with number 1 also counts as the first, which may
   * not become a sub-step.
   */
  readonly number: number;
  readonly picture: Blob | undefined;
}

/** Draws itself anew only when its own step has changed. */
export const StepCard = memo(function StepCard({ step, number, picture }: StepCardProps) {
  // The selector gives a boolean, so when editing moves from one step to another, only those two
  // cards see a change.
  const isEditing = useHub((hub) => hub.editingStepId === step.id);
  // Called here and not in `Texts`, because `Texts` is unmounted during editing and would forget
  // that a box had been open.
  const opener = useOpener(isEditing);
  // A step without a type counts as "normal", here as in the menu.
  const look = looks[step.stepType ?? 'normal'];
  // The browser skips the drawing of cards that are off screen. They take up 500 px of height
  // until they have been drawn once, and after that the height they last had, which keeps the
  // scroll bar fairly steady in a long guide.
  return (
    <article
      className={`card flex gap-4 p-6 [contain-intrinsic-size:auto_500px] [content-visibility:auto] ${look?.tone ?? ''} ${isStepOn(step, 'isSubStep') ? 'ml-8' : ''}`}
    >
      {isStepOn(step, 'isNumbered') && <span className="number my-0.5">{number}</span>}
      <div className="grid min-w-0 flex-1 gap-4">
        {isEditing ? (
          <StepBox />
        ) : (
          <Texts step={step} icon={look?.icon} isFirst={number === 1} opener={opener} />
        )}
        {picture && <Picture picture={picture} step={step} />}
      </div>
    </article>
  );
});

interface TextsProps {
  readonly step: GuideStep;
  readonly icon: Glyph | undefined;
  readonly isFirst: boolean;
  /**
   * Goes on the edit button, so that the focus can return there when the box closes.
   */
  readonly opener: RefObject<HTMLButtonElement | null>;
}

function Texts({ step, icon, isFirst, opener }: TextsProps) {
  const { t } = useTranslation();
  // Returns before the edit button and the menu, so an embedded guide cannot be edited or switched
  // from this card, and `opener` stays empty.
  if (step.stepType === 'embedded_guide') return <Embedded id={step.embeddedGuideId} />;
  return (
    <div>
      <div className="flex items-start gap-2">
        {icon && <Icon name={icon} className="my-[5px] text-[22px]! text-tint" />}
        <h2 className="my-[5px] min-w-0 flex-1 text-lg font-semibold wrap-anywhere">
          {step.title}
        </h2>
        {isStepOn(step, 'hiddenFromExport') && (
          <span className="tag my-1">{t('stepGuide.hiddenOverlayText')}</span>
        )}
        <IconButton
          ref={opener}
          small
          icon="edit"
          title={t('stepGuide.tooltips.editStep')}
          onClick={() => void handleEditStepStart(step.id)}
        />
        <StepMenu step={step} isFirst={isFirst} />
      </div>
      <RichText text={step.description} className="mt-1" />
    </div>
  );
}

/**
 * The labels name what a press will do, not how things are: a numbered step offers to remove its
 * numbering. The types in the submenu are different, as they are set rather than toggled, with a
 * check mark at the present one. "embedded_guide" is left out there, so a step cannot be turned
 * into one by this menu.
 */
function StepMenu({ step, isFirst }: Pick<TextsProps, 'step' | 'isFirst'>) {
  const { t } = useTranslation();
  // `toggleSteps` works on a set of steps; the menu passes a set with just its own.
  const turn = (name: StepSwitch) =>
    changeOpenGuide((guide) => toggleSteps(guide, new Set([step.id]), name));
  const isOn = (name: StepSwitch) => isStepOn(step, name);
  return (
    <Menu
      end
      button={(props) => (
        <IconButton {...props} small icon="more_vert" title={t('stepGuide.tooltips.moreOptions')} />
      )}
    >
      <MenuItem icon="format_list_numbered" onSelect={() => turn('isNumbered')}>
        {t(
          isOn('isNumbered')
            ? 'stepGuide.actions.removeNumbering'
            : 'stepGuide.actions.addNumbering',
        )}
      </MenuItem>
      <MenuItem
        icon="arrow_forward"
        disabled={isFirst}
        title={isFirst ? t('stepGuide.tooltips.firstStepNoSubstep') : undefined}
        onSelect={() => turn('isSubStep')}
      >
        {t(
          isOn('isSubStep') ? 'stepGuide.actions.convertToMain' : 'stepGuide.actions.convertToSub',
        )}
      </MenuItem>
      <MenuItem icon="visibility" onSelect={() => turn('hiddenFromExport')}>
        {t(
          isOn('hiddenFromExport')
            ? 'stepGuide.actions.showInExport'
            : 'stepGuide.actions.hideFromExport',
        )}
      </MenuItem>
      <SubMenu icon="info" label={t('stepGuide.stepTypeLabel')}>
        {stepTypes
          .filter((type) => type !== 'embedded_guide')
          .map((type) => (
            <MenuItem
              key={type}
              checked={type === (step.stepType ?? 'normal')}
              onSelect={() => changeOpenGuide((guide) => setStepType(guide, step.id, type))}
            >
              {t(`stepGuide.stepTypes.${type}`)}
            </MenuItem>
          ))}
      </SubMenu>
    </Menu>
  );
}

/** The guide whose steps stand here. */
function Embedded({ id = '' }: { readonly id: string | undefined }) {
  const { t } = useTranslation();
  // Undefined until the embedded guide is loaded. The card then shows only its caption, and the
  // title and the list fill in once the hub has the guide.
  const guide = useHub((hub) => hub.fullyLoadedGuides.get(id));
  return (
    <div>
      <p className="text-xs text-muted">{t('stepGuide.stepTypes.embedded_guide')}</p>
      <h2 className="text-lg font-semibold wrap-anywhere">{guide?.title}</h2>
      <ol className="mt-2 list-inside list-decimal text-muted">
        {guide?.steps.map((step) => (
          <li key={step.id}>{step.title}</li>
        ))}
      </ol>
    </div>
  );
}

function Picture({ picture, step }: { readonly picture: Blob; readonly step: GuideStep }) {
  const { t } = useTranslation();
  // The point is a fraction of the picture's size, not a number of pixels: x = 0.25 becomes `left:
  // 25%`. The figure is just as wide as its picture, so the mark stays in place when the height
  // limit shrinks the image.
  const { clickPoint } = step;
  return (
    <figure className="relative w-fit overflow-hidden rounded-md border">
      <img
        src={urlOf(picture)}
        alt={t('stepGuide.imageAlt')}
        loading="lazy"
        className="max-h-[60vh]"
      />
      {clickPoint && (
        <i
          className="click-ripple"
          style={{ left: `${clickPoint.x * 100}%`, top: `${clickPoint.y * 100}%` }}
        />
      )}
    </figure>
  );
}
