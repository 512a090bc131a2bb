import type { RefObject } from 'react';
import { handleEditStepStart } from '#page/guides/edit-boxes';
import { IconButton } from '#page/ui/controls/Button';
import { Menu } from '#page/ui/overlays/Menu';
import { useTranslation } from '#page/ui/text/translation';
import type { StepTarget } from '../commands/command';
import { Commands } from '../commands/Commands';
import { stepMenu } from '../commands/step-menu';
import { showImageOptions } from '../picture/actions';
import { isEmbedding } from './step-types';

interface CardActionsProps {
  readonly target: StepTarget;
  readonly editButton: RefObject<HTMLButtonElement | null>;
  readonly hasImageOptions: boolean;
}

/** The buttons in a card's top corner, shown under the pointer or with the keyboard's focus. */
export function CardActions({ target, editButton, hasImageOptions }: CardActionsProps) {
  const { t } = useTranslation();
  const { step, picture } = target;
  const hasOwnContent = !isEmbedding(step);
  return (
    <div className="absolute top-2 right-2 flex rounded-md border bg-raised opacity-0 shadow-sm transition-opacity group-hover/card:opacity-100 has-focus-visible:opacity-100 has-aria-expanded:opacity-100">
      {hasOwnContent && (
        <IconButton
          ref={editButton}
          small
          icon="edit"
          title={t('stepGuide.tooltips.editStep')}
          onClick={() => void handleEditStepStart(step.id)}
        />
      )}
      {hasOwnContent && !picture && !hasImageOptions && (
        <IconButton
          small
          icon="add_photo_alternate"
          title={t('stepGuide.actions.addImage')}
          onClick={() => showImageOptions(step.id)}
        />
      )}
      <Menu
        end
        button={(props) => (
          <IconButton
            {...props}
            small
            icon="more_vert"
            title={t('stepGuide.tooltips.moreOptions')}
          />
        )}
      >
        <Commands as="menu" rows={stepMenu} target={target} />
      </Menu>
    </div>
  );
}
