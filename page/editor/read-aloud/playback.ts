/** Where the reading of the open guide stands, and its controls. `use-speech.ts` gives it a voice. */
import { create } from 'zustand';
import type { Guide, GuideStep } from '#model/guide/guide';
import { isOn, isStepOn } from '#model/guide/switches';
import { currentHub, useHub } from '#page/hub/store';
import { isEmbedding } from '../card/step-types';

/** The position of the guide's description, before the first step. */
export const DESCRIPTION = -1;

interface Playback {
  /** The index of the step being read, or `DESCRIPTION`. Undefined while there is no reading. */
  readonly position: number | undefined;
  readonly isPlaying: boolean;
}

export const usePlayback = create<Playback>(() => ({ position: undefined, isPlaying: false }));

/** Whether a reading is under way, playing or paused. */
export function useIsReading(): boolean {
  return usePlayback(({ position }) => position !== undefined);
}

/** The state of the reading if it stands at this step, or at the description for `undefined`. */
export function useReadingState(stepId?: string): 'playing' | 'paused' | undefined {
  const { position, isPlaying } = usePlayback();
  const isHere = useHub((hub) => {
    if (stepId === undefined) return position === DESCRIPTION;
    return position !== undefined && hub.currentGuide?.steps[position]?.id === stepId;
  });
  if (!isHere) return undefined;
  return isPlaying ? 'playing' : 'paused';
}

export function handlePlayPause(): void {
  const { position, isPlaying } = usePlayback.getState();
  if (position === undefined) playAt(playablePositions()[0]);
  else usePlayback.setState({ isPlaying: !isPlaying });
}

/** Ends the reading after the last step. */
export function handleNextStep(): void {
  const { position } = usePlayback.getState();
  if (position !== undefined) playAt(playablePositions().find((other) => other > position));
}

export function handlePreviousStep(): void {
  const { position = DESCRIPTION } = usePlayback.getState();
  const previous = playablePositions().findLast((other) => other < position);
  if (previous !== undefined) playAt(previous);
}

export function handleStopPlayback(): void {
  playAt(undefined);
}

export function pausePlayback(): void {
  usePlayback.setState({ isPlaying: false });
}

function playAt(position: number | undefined): void {
  usePlayback.setState({ position, isPlaying: position !== undefined });
}

function playablePositions(): readonly number[] {
  const { currentGuide: guide } = currentHub();
  if (!guide) return [];
  const steps = guide.steps.flatMap((step, index) => (isPlayable(step) ? [index] : []));
  return isDescriptionEnabled(guide) ? [DESCRIPTION, ...steps] : steps;
}

function isPlayable(step: GuideStep): boolean {
  return !isStepOn(step, 'hiddenFromExport') && !isEmbedding(step);
}

function isDescriptionEnabled(guide: Guide): boolean {
  return isOn(guide, 'descriptionVisible') && Boolean(guide.description);
}
