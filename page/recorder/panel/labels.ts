/*
 * Chooses the texts of the panel's header, empty state and step counter from plain values,
 * reaching the language through the translate function passed in.
 */
import type { Translate } from '#locales/translate';
import type { FrameList } from '#model/capture/frames';
import { kindOf, type ScreenSource } from '#model/capture/records';

interface TitleState {
  readonly isStepLimitReached: boolean;
  readonly isPaused: boolean;
  readonly isShiftHeld: boolean;
  readonly source: ScreenSource | undefined;
}

/**
 * The first match wins. A panel that is paused while Shift is held says that it is paused, and the
 * step limit comes before both.
 */
export function headerTitle(t: Translate, state: TitleState): string {
  if (state.isStepLimitReached) return t('recorder.stepLimitReached');
  if (state.isPaused) return t('recorder.paused');
  if (state.isShiftHeld) return t('recorder.skippingCaptures');
  if (!state.source) return t('recorder.title');
  if (kindOf(state.source) === 'screen') return t('recorder.capturingScreen');
  return t('recorder.capturingWindow', state.source.name);
}

/** Asks for a click only while clicks are captured. */
export function emptyStateText(
  t: Translate,
  state: Pick<TitleState, 'isPaused' | 'isShiftHeld'> & { readonly isRecording: boolean },
): string {
  if (!state.isRecording) return t('app.loader.pleaseWait');
  return t(
    state.isPaused || state.isShiftHeld ? 'recorder.emptyStateTitle' : 'recorder.emptyStateTip',
  );
}

export function stepCounterText(
  t: Translate,
  { frames, shown }: FrameList,
  isNavigating: boolean,
): string {
  if (!frames.length) return t('recorder.noSteps');
  // With three steps, the newest reads as step 3 until the user browses. After that it reads as
  // step 3 of 3, and a shown index of 1 as step 2 of 3.
  if (!isNavigating && shown === frames.length - 1) return t('recorder.step', frames.length);
  return t('recorder.stepOfTotal', (shown ?? 0) + 1, frames.length);
}
