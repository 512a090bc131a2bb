/*
 * Turns the current tutorial step into the props of the overlay. The step's table entry supplies
 * message, target and successor, `contentOf` adds the extras of the first and last cards, and the
 * tutorial store supplies mute state and confetti. Buttons write back to that store, which leads
 * to the next render.
 */
import type { Translate } from '#locales/translate';
import { advanceTutorial, endTutorial, type TutorialStep, useTutorial } from '#page/hub/tutorial';
import { useModal } from '#page/ui/overlays/modals';
import { useTranslation } from '#page/ui/text/translation';
import { features } from './features';
import { restartTutorial } from './flow';
import type { CardContent } from './overlay/cards';
import { TutorialOverlay } from './overlay/TutorialOverlay';
import { hasNarration, useTutorialSound } from './sound';
import { steps } from './steps';

/** Shows and speaks the current step. */
export function RunningTutorial({ step }: { readonly step: TutorialStep }) {
  const { t, lang } = useTranslation();
  const isMuted = useTutorial((tutorial) => tutorial.tutorialMuted);
  const showConfetti = useTutorial((tutorial) => tutorial.showTutorialConfetti);
  const question = useModal();
  // Runs before the early return below, because React needs the same hooks in the same order on
  // every render.
  useTutorialSound(step, lang, isMuted);

  // The overlay would keep the question's buttons out of reach.
  if (question) return null;
  const toggleMute = () => useTutorial.setState({ tutorialMuted: !isMuted });
  return (
    <TutorialOverlay
      {...contentOf(step, t)}
      targetId={steps[step].target}
      showConfetti={showConfetti}
      isMuted={isMuted}
      onToggleMute={hasNarration(lang) ? toggleMute : undefined}
    />
  );
}

/**
 * The first and last cards extend the common content; the other steps use it as it is.
 */
function contentOf(step: TutorialStep, t: Translate): CardContent {
  const { message, next } = steps[step];
  // A step without `next` gets no `onNext`. A pointing card then has no Next button, and the main
  // button of a centred card exits.
  const content: CardContent = {
    message: t(message),
    onNext: next && (() => advanceTutorial(next)),
    onExit: () => endTutorial({ isExit: true }),
  };
  if (step === 'INTRO') {
    return {
      ...content,
      title: t('tutorial.intro.title'),
      primaryActionText: t('tutorial.intro.start'),
      exitText: t('tutorial.intro.cancel'),
    };
  }
  if (step !== 'COMPLETED') return content;
  return {
    ...content,
    title: t('tutorial.steps.completedTitle'),
    primaryActionText: t('common.finish'),
    secondaryAction: { label: t('tutorial.restartTutorial'), onClick: restartTutorial },
    featureItems: features.map(({ label, icon, open }) => ({
      label: t(label),
      icon,
      // The tutorial ends first, so that its overlay is gone before a dialog opens. Unlike
      // `onExit`, this does not pass `isExit`. An item without `open` just ends the tutorial.
      onClick() {
        endTutorial();
        open?.();
      },
    })),
  };
}
