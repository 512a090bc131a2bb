/** From the choice of a screen or window to the recording window. */
import type { CaptureOptions, RecordingPlace, ScreenSource } from '#model/capture/records';
import { closeDialog, openDialog } from '#page/hub/dialogs';
import { currentHub } from '#page/hub/store';
import { advanceTutorial, isTutorialActive } from '#page/hub/tutorial';
import { desktop } from '#page/outside/desktop';
import { currentSession } from '#page/session/session';

/** What the chosen source is for. */
export type PickerAction =
  | { readonly type: 'new_recording'; readonly language: string }
  | { readonly type: 'intermediate_recording'; readonly insertAt: RecordingPlace };

/** Lets the user record a new guide in the selected language. */
export function startNewRecording(): void {
  openSourcePicker({ type: 'new_recording', language: currentHub().selectedLanguage });
  advanceTutorial('SELECT_MONITOR');
}

/** Lets the user record further steps for a place in the open guide. */
export function startIntermediateRecording({
  guideId,
  afterStepId,
}: Omit<RecordingPlace, 'index'>): void {
  const steps = currentHub().currentGuide?.steps ?? [];
  const index = steps.findIndex(({ id }) => id === afterStepId) + 1;
  openSourcePicker({ type: 'intermediate_recording', insertAt: { guideId, afterStepId, index } });
}

function openSourcePicker(action: PickerAction): void {
  openDialog('sourcePicker', {
    onSelect: (source, options) => handleSourceSelected(action, source, options),
  });
}

function handleSourceSelected(
  action: PickerAction,
  source: ScreenSource,
  options: CaptureOptions,
): void {
  const { user } = currentSession();
  if (!user) return;
  closeDialog('creator');
  const config = { source, ...options, userId: user.uid, isTutorialActive: isTutorialActive() };
  advanceTutorial('RECORDING');
  if (action.type === 'new_recording')
    return desktop.showRecorderWindow({ ...config, language: action.language });

  const { currentGuide, selectedLanguage } = currentHub();
  if (currentGuide?.id !== action.insertAt.guideId) return;
  desktop.showRecorderWindow({
    ...config,
    language: currentGuide.language ?? selectedLanguage,
    insertAt: action.insertAt,
  });
}
