import { createContext, use } from 'react';
import { useStore } from 'zustand';
import type { RecorderView } from '../screen-recorder';
import type { PanelController, PanelState } from './controller';

export const PanelContext = createContext<PanelController | undefined>(undefined);

export function usePanel(): PanelController {
  const panel = use(PanelContext);
  if (!panel) throw new Error('This component must be inside the recording panel.');
  return panel;
}

export function usePanelState<Part>(select: (state: PanelState) => Part): Part {
  return useStore(usePanel().view, select);
}

/** Select as little as possible: the microphone's level changes this state on every animation frame. */
export function useRecorderState<Part>(select: (state: RecorderView) => Part): Part {
  return useStore(usePanel().recorder.view, select);
}

/** Stays true while the recording is paused. */
export function useIsRecording(): boolean {
  return useRecorderState(({ recorderState }) => recorderState === 'recording');
}
