import { useHub } from '#page/hub/store';
import { advanceTutorial } from '#page/hub/tutorial';
import { Button, IconButton } from '#page/ui/controls/Button';
import { SelectionButton } from '#page/ui/controls/SelectionButton';
import { Menu } from '#page/ui/overlays/Menu';
import { useTranslation } from '#page/ui/text/translation';
import { tutorialTargets } from '#page/ui/tutorial-targets';
import { bulkMenu } from '../commands/bulk-menu';
import { endOf } from '../commands/command';
import { Commands } from '../commands/Commands';
import { guideMenu } from '../commands/guide-menu';
import { toolbarInsertMenu } from '../commands/insert-menu';

export function BulkActionsMenu() {
  const { t } = useTranslation();
  const guide = useHub((hub) => hub.currentGuide);
  const count = useHub((hub) => hub.selectedStepIds.length);
  if (!guide || count === 0) return null;
  const label = t('stepGuide.bulkActions.button', count);
  return (
    <>
      <hr />
      <Menu
        button={(props) => <SelectionButton {...props} label={label} count={count} kind="quiet" />}
      >
        <Commands as="menu" rows={bulkMenu} target={{ guide }} />
      </Menu>
    </>
  );
}

export function AddStepsMenu() {
  const { t } = useTranslation();
  const guide = useHub((hub) => hub.currentGuide);
  if (!guide) return null;
  return (
    <Menu
      className="min-w-64"
      button={(props) => (
        <Button
          {...props}
          id={tutorialTargets.toolbarAddSteps}
          kind="quiet"
          small
          icon="add"
          title={t('stepGuide.actions.addStepToEnd')}
          onClick={() => {
            props.onClick();
            advanceTutorial('BLANK_STEP');
          }}
        >
          {t('stepGuide.actions.addSteps')}
        </Button>
      )}
    >
      <Commands as="menu" rows={toolbarInsertMenu} target={endOf(guide)} />
    </Menu>
  );
}

export function GuideMenu() {
  const { t } = useTranslation();
  const guide = useHub((hub) => hub.currentGuide);
  if (!guide) return null;
  return (
    <Menu
      end
      button={(props) => (
        <IconButton {...props} small icon="more_vert" title={t('stepGuide.tooltips.moreOptions')} />
      )}
    >
      <Commands as="menu" rows={guideMenu} target={{ guide }} />
    </Menu>
  );
}
