import { lazy, Suspense } from 'react';
import { useTutorial } from '#page/hub/tutorial';

const RunningTutorial = lazy(async () => ({
  default: (await import('./RunningTutorial')).RunningTutorial,
}));

/** The tutorial for new users. Its overlay is loaded when it starts. */
export function Tutorial() {
  const step = useTutorial((tutorial) => tutorial.step);
  return <Suspense>{step !== 'IDLE' && <RunningTutorial step={step} />}</Suspense>;
}
