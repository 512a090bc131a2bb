/*
 * Builds the submenu that changes a step's type. It is a component and not a plain command because
 * a submenu needs its own markup, and it gets the step's target as its props. Choosing an item
 * changes the open guide through `setStepType`.
 */
import { type StepType, stepTypes } from '#model/guide/guide';
import { setStepType } from '#model/guide/switches';
import { changeOpenGuide } from '#page/guides/open-guide';
import { Icon } from '#page/ui/Icon';
import { MenuItem, SubMenu } from '#page/ui/overlays/Menu';
import { useTranslation } from '#page/ui/text/translation';
import type { StepTarget } from '../commands/command';
import { isEmbedding, stepLooks, typeOf } from './step-types';

/**
 * A step cannot become an embedded guide here, nor stop being one, since the menu renders nothing
 * for such a step.
 */
const choices = stepTypes.filter((type) => type !== 'embedded_guide');

export function StepTypeMenu({ step }: StepTarget) {
  const { t } = useTranslation();
  if (isEmbedding(step)) return null;
  return (
    <SubMenu icon="info" label={t('stepGuide.stepTypeLabel')}>
      {choices.map((type) => (
        <MenuItem
          key={type}
          icon={<TypeIcon type={type} />}
          checked={type === typeOf(step)}
          shortcut={type === typeOf(step) ? '✓' : undefined}
          onSelect={() => changeOpenGuide((guide) => setStepType(guide, step.id, type))}
        >
          {t(`stepGuide.stepTypes.${type}`)}
        </MenuItem>
      ))}
    </SubMenu>
  );
}

/**
 * A normal step has no look, so an empty span takes the icon's place.
 */
function TypeIcon({ type }: { readonly type: StepType }) {
  const look = stepLooks[type];
  return look ? (
    <Icon name={look.icon} className={`${look.tone} text-tint`} />
  ) : (
    <span className="w-5" />
  );
}
