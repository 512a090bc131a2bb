/*
 * Starts a publication from an effect on mount and returns the state that usePublication keeps.
 */
import { useEffect, useEffectEvent, useRef } from 'react';
import type { TextKey } from '#locales/translate';
import { useTranslation } from '#page/ui/text/translation';
import { type PublishState, type PublishWork, type Target, usePublication } from './publication';

/** For a dialog without a form: publishes once, as soon as it opens. */
export function useImmediatePublication(
  target: Target,
  title: string,
  progressText: TextKey,
  work: PublishWork,
): PublishState {
  const { t } = useTranslation();
  const { state, publish } = usePublication(target, title, {
    status: 'publishing',
    message: t(progressText),
  });
  // Strict Mode runs mount effects twice in development. The ref keeps its value between the two
  // runs, so the second one publishes nothing.
  const hasStarted = useRef(false);
  const start = useEffectEvent(() => publish(progressText, work));
  useEffect(() => {
    if (hasStarted.current) return;
    hasStarted.current = true;
    void start();
  }, []);
  return state;
}
