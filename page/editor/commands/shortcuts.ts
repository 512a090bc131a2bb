import {
  handleInitiateCapture,
  handleInitiateRegionCapture,
} from '#page/create/captures/screenshot';
import { startIntermediateRecording } from '#page/create/start-recording';
import { openDialog } from '#page/hub/dialogs';
import { openStepForm } from '../ai/steps-from-prompt';
import { handleAddStep } from '../steps/actions';
import type { Insertion } from './command';

export interface Shortcut {
  /** A capital letter or a digit, pressed with Ctrl or Cmd. */
  readonly key: string;
  readonly shift?: boolean;
  /** Gets the end of the guide. */
  run(at: Insertion): unknown;
}

export const shortcuts: readonly Shortcut[] = [
  { key: 'B', run: handleAddStep },
  { key: 'E', run: (at) => openDialog('embedGuide', at) },
  { key: 'R', run: startIntermediateRecording },
  { key: 'R', shift: true, run: captureRegion },
  { key: 'S', run: captureRegion },
  { key: 'I', shift: true, run: captureAfter(0) },
  { key: '3', shift: true, run: captureAfter(3) },
  { key: '5', shift: true, run: captureAfter(5) },
  { key: 'G', run: openStepForm },
];

/** The key of a command, as its hint in a menu. */
export function keyFor(run: Shortcut['run']): string | undefined {
  return shortcuts.find((shortcut) => shortcut.run === run)?.key;
}

function captureRegion(at: Insertion): Promise<void> {
  return handleInitiateRegionCapture({ type: 'insert', ...at });
}

function captureAfter(seconds: number): Shortcut['run'] {
  return (at) => handleInitiateCapture({ type: 'insert', ...at }, seconds);
}
