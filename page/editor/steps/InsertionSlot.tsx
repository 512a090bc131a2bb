/*
 * Fills the gap between two step cards with one of three things: a waiting card while a job
 * produces steps, the form for generating steps if it is open here, or a button with the insert
 * menu. `afterStepId` identifies the gap: it is compared with that of the open form and passed on
 * to the menu's commands.
 */
import { memo } from 'react';
import { advanceTutorial } from '#page/hub/tutorial';
import { Button } from '#page/ui/controls/Button';
import { Menu } from '#page/ui/overlays/Menu';
import { useTranslation } from '#page/ui/text/translation';
import { tutorialTargets } from '#page/ui/tutorial-targets';
import { AIGenerateStepForm } from '../ai/AIGenerateStepForm';
import { useAi } from '../ai/state';
import type { Insertion } from '../commands/command';
import { Commands } from '../commands/Commands';
import { slotInsertMenu } from '../commands/insert-menu';
import { scrollToMiddle } from '../scrolling';

interface InsertionSlotProps extends Insertion {
  readonly index: number;
  /** A job is producing steps for this place. */
  readonly isWaiting: boolean;
  /** The guide has no steps, so the button does not wait for the pointer. */
  readonly isOnly?: boolean;
}

/** The gap between two cards, where steps can be added. */
export function InsertionSlot({ index, isWaiting, ...rest }: InsertionSlotProps) {
  // Other gaps select undefined before and after, so opening the form does not render them again.
  // With no form open, an undefined `afterStepId` matches too, but the result is still undefined.
  const form = useAi(({ aiGenerationForm: at }) =>
    at?.afterStepId === rest.afterStepId ? at : undefined,
  );
  if (isWaiting) return <WaitingCard index={index} />;
  // `index` is left out of `rest`, so a gap that merely changes its number does not render the
  // memoized button again.
  return form ? <AIGenerateStepForm at={form} /> : <AddStepButton {...rest} />;
}

const AddStepButton = memo(function AddStepButton({
  isOnly,
  ...at
}: Omit<InsertionSlotProps, 'index' | 'isWaiting'>) {
  const { t } = useTranslation();
  const label = t('stepGuide.actions.addStep');
  // The last class keeps the button visible while its menu is open, even when the pointer has left
  // the gap.
  const visibility = isOnly
    ? 'my-8'
    : 'opacity-0 hover:opacity-100 has-focus-visible:opacity-100 has-aria-expanded:opacity-100';
  return (
    <div className={`relative grid h-7 place-content-center transition-opacity ${visibility}`}>
      <span className="absolute inset-x-0 top-1/2 h-px bg-primary" />
      <Menu
        className="min-w-64 [position-area:block-end]"
        button={(props) => (
          <Button
            {...props}
            id={at.afterStepId === undefined ? tutorialTargets.firstSlotButton : undefined}
            kind="primary"
            small
            icon="add"
            title={label}
            aria-label={label}
            className="relative z-10 size-7 min-h-0 rounded-full p-0 shadow-sm"
            onClick={() => {
              // This handler replaces the one in the spread props, so it must call it, or the menu
              // would not open.
              props.onClick();
              advanceTutorial('BLANK_STEP');
            }}
          />
        )}
      >
        <Commands as="menu" rows={slotInsertMenu} target={at} />
      </Menu>
    </div>
  );
});

function WaitingCard({ index }: { readonly index: number }) {
  const { t } = useTranslation();
  // React calls the ref with the element when the card appears, which scrolls to it, and with null
  // when it goes, which `scrollToMiddle` ignores. An inline function would scroll again on each
  // render.
  return (
    <div
      ref={scrollToMiddle}
      id={`intermediate-loader-${index}`}
      role="status"
      className="card my-7 flex items-center justify-center gap-3 border-dashed border-primary p-8 text-muted"
    >
      <span className="spinner size-5 text-primary" />
      {t('app.loader.aiAnalyzing')}
    </div>
  );
}
