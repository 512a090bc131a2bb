import { createStore } from 'zustand/vanilla';
import type { RecorderConfig, RecordingResult } from '#model/capture/records';
import { withTimeout } from '#model/with-timeout';
import { desktop } from '#page/outside/desktop';
import { preference } from '#page/outside/preference';
import { RecordingWriter } from '#page/outside/recordings/writer';
import { currentTranslation } from '#page/ui/text/translation';
import { ScreenRecorder, type RecorderView } from '../screen-recorder';
import { Delivery } from './delivery';

const DONT_ASK_DELETE_KEY = 'veldo-dont-ask-delete-step';
const storedDontAskDelete = preference(DONT_ASK_DELETE_KEY, '');

const flashMs = 350;
/** The window closes even if the recording cannot be deleted in this time. */
const discardTimeoutMs = 5000;

/** A delete question names its step, since clicks are still captured while it is open. */
export type Question =
  { readonly kind: 'delete'; readonly index: number } | { readonly kind: 'discard' | 'limit' };

export interface PanelState {
  /** The window shows only the tag at the screen's edge. */
  readonly isCollapsed: boolean;
  /** The frame editor is open. */
  readonly isPreviewing: boolean;
  readonly isWindowHovered: boolean;
  readonly isShiftHeld: boolean;
  readonly isCameraHidden: boolean;
  /** The user has browsed the steps since the last capture. */
  readonly isNavigating: boolean;
  readonly question: Question | undefined;
  /** The checkbox of the delete question. */
  readonly dontAskAgain: boolean;
  readonly showCaptureFlash: boolean;
  /** Grows with each capture, and replays the animations. */
  readonly captureCount: number;
}

/** The state and the actions of the recording window. It lives as long as the page. */
export class PanelController {
  readonly view = createStore<PanelState>(() => ({
    isCollapsed: false,
    isPreviewing: false,
    isWindowHovered: false,
    isShiftHeld: false,
    isCameraHidden: false,
    isNavigating: false,
    question: undefined,
    dontAskAgain: false,
    showCaptureFlash: false,
    captureCount: 0,
  }));
  readonly recorder: ScreenRecorder;
  readonly delivery: Delivery | undefined;
  #wasPausedBeforeEditor = false;
  #flashTimer: ReturnType<typeof setTimeout> | undefined;

  /** @param config without one, nothing is recorded */
  constructor(readonly config: RecorderConfig | null) {
    const writer = config
      ? new RecordingWriter(config, (isFailing) => this.#showWriteFailure(isFailing))
      : undefined;
    this.recorder = new ScreenRecorder((result) => void this.#deliver(result), writer);
    this.delivery = writer && new Delivery(writer);
    this.recorder.view.subscribe(({ frames, hasMicrophone }, before) => {
      if (frames !== before.frames || hasMicrophone !== before.hasMicrophone)
        writer?.update(frames, hasMicrophone);
    });
    desktop.onShiftStateChanged((isShiftHeld) => this.view.setState({ isShiftHeld }));
    // A click that counts was not on the panel, but the page may not have been told that the pointer has left.
    desktop.onGlobalClick(({ clickPoint }) => clickPoint && this.setHovered(false));
    desktop.onWindowCloseRequest(() => this.askToDiscard());
    this.recorder.view.subscribe((now, before) => this.#handleRecorderChange(now, before));
    this.view.subscribe(({ isWindowHovered, isShiftHeld }) => {
      if (isWindowHovered || isShiftHeld) this.recorder.pauseVideoOnly();
      else this.recorder.resumeVideoOnly();
    });
  }

  async start(): Promise<void> {
    if (this.config) await this.recorder.startRecording(this.config);
  }

  finish(): void {
    this.closeQuestion();
    this.recorder.stopRecording();
  }

  setHovered(isWindowHovered: boolean): void {
    const state = this.view.getState();
    if (state.isPreviewing || state.isWindowHovered === isWindowHovered) return;
    this.view.setState({ isWindowHovered });
  }

  toggleCamera(): void {
    this.view.setState(({ isCameraHidden }) => ({ isCameraHidden: !isCameraHidden }));
  }

  // A window that leaves the pointer may get no event for it, so each change of state clears the hover.

  minimize(): void {
    this.view.setState({ isWindowHovered: false });
    desktop.minimizeRecordingWindow();
  }

  collapse(): void {
    if (this.recorder.view.getState().isStepLimitReached) return this.#ask({ kind: 'limit' });
    this.view.setState({ isCollapsed: true, isWindowHovered: false });
    desktop.collapseRecordingWindow();
  }

  expand(): void {
    if (!this.view.getState().isCollapsed) return;
    this.view.setState({ isCollapsed: false, isWindowHovered: false });
    desktop.expandFromCollapsedRecordingWindow();
  }

  /** Enlarges the window for the frame editor, and pauses the recording until `closeEditor`. */
  openEditor(): void {
    if (this.view.getState().isPreviewing) return;
    this.#wasPausedBeforeEditor = this.recorder.view.getState().isPaused;
    this.recorder.pause();
    this.view.setState({ isPreviewing: true, isWindowHovered: false });
    desktop.expandRecordingWindow();
  }

  closeEditor(): void {
    if (!this.view.getState().isPreviewing) return;
    this.view.setState({ isPreviewing: false });
    desktop.shrinkRecordingWindow();
    if (!this.#wasPausedBeforeEditor) this.recorder.resume();
  }

  /** Shows another step. An index outside the list is ignored. */
  browseTo(index: number): void {
    this.view.setState({ isNavigating: true });
    this.recorder.jumpToFrame(index);
  }

  handleDeleteClick(): void {
    const { shown } = this.recorder.view.getState();
    if (shown === null) return;
    if (storedDontAskDelete.get() === 'true') this.recorder.deleteCurrentFrame();
    else this.#ask({ kind: 'delete', index: shown });
  }

  setDontAskAgain(dontAskAgain: boolean): void {
    this.view.setState({ dontAskAgain });
  }

  handleConfirmDelete(index: number): void {
    if (this.view.getState().dontAskAgain) storedDontAskDelete.set('true');
    this.recorder.jumpToFrame(index);
    this.recorder.deleteCurrentFrame();
    this.closeQuestion();
  }

  askToDiscard(): void {
    this.#ask({ kind: 'discard' });
  }

  /** Deletes the recording first, since its page ends with the window. */
  async discard(): Promise<void> {
    this.closeQuestion();
    const message = 'The deletion takes too long';
    await withTimeout(Promise.resolve(this.delivery?.discard()), discardTimeoutMs, message).catch(
      (cause: unknown) => console.error('The discarded recording is still on disk', cause),
    );
    desktop.cancelRecording();
  }

  closeQuestion(): void {
    this.view.setState({ question: undefined });
  }

  #ask(question: Question): void {
    this.expand();
    this.view.setState({ question });
  }

  #handleRecorderChange(now: RecorderView, before: RecorderView): void {
    if (now.frames.length > before.frames.length) this.#showCapture();
    if (now.isStepLimitReached && !before.isStepLimitReached) this.#ask({ kind: 'limit' });
  }

  #showCapture(): void {
    this.view.setState(({ captureCount }) => ({
      captureCount: captureCount + 1,
      isNavigating: false,
      showCaptureFlash: true,
    }));
    clearTimeout(this.#flashTimer);
    this.#flashTimer = setTimeout(() => this.view.setState({ showCaptureFlash: false }), flashMs);
  }

  #showWriteFailure(isFailing: boolean): void {
    const warning = currentTranslation().t('recorder.diskFull');
    if (isFailing) {
      this.expand();
      desktop.restoreRecordingWindow();
    }
    this.recorder.view.setState(({ error }) => {
      if (isFailing) return { error: warning };
      return error === warning ? { error: null } : {};
    });
  }

  async #deliver(result: RecordingResult): Promise<void> {
    if (!this.delivery || (await this.delivery.handleRecordingComplete(result))) return;
    // A recording also ends when its source closes, and the window may then be collapsed or minimized.
    this.closeQuestion();
    this.expand();
    desktop.restoreRecordingWindow();
  }
}
