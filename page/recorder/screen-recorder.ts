/*
 * Turns a desktop stream and the presses reported by the desktop process into one video and an
 * ordered list of pictures. `startRecording` opens the stream and gives its picture track to a
 * grabber, which feeds the video recorder and finds the frame for each press. A press takes its
 * frame at once, while cutting and encoding wait in a queue that keeps the order. When the video
 * ends, `#deliver` frees the sources, waits for that queue and hands over the result. What a
 * window shows is kept in the `view` store.
 */
import { createStore } from 'zustand/vanilla';
import { cutOf } from '#model/capture/cut';
import {
  addFrame,
  changeFrame,
  deleteShownFrame,
  moveFrame,
  noFrames,
  showFrame,
  type FrameList,
} from '#model/capture/frames';
import { fromEpochTime } from '#model/capture/moment';
import {
  maxSteps,
  type ClickFrame,
  type GlobalClick,
  type PressMoment,
  type RecorderConfig,
  type RecordingResult,
} from '#model/capture/records';
import type { Size } from '#model/geometry';
import { desktop } from '#page/outside/desktop';
import { openDesktopStream } from '#page/outside/desktop-stream';
import { FrameGrabber } from './frame-grabber';
import { makeLabelStrip, type UncoveredStrip } from './label-strip';
import { measureLevel } from './level-meter';
import { openMicrophone } from './microphone';
import { PictureMaker } from './picture';
import { VideoRecorder, type VideoStore } from './video-recorder';

/** What the recording window shows. */
export interface RecorderView extends FrameList {
  readonly recorderState: 'idle' | 'recording' | 'stopped' | 'error';
  readonly error: string | null;
  readonly isPaused: boolean;
  readonly hasMicrophone: boolean;
  readonly isMuted: boolean;
  /** A click came while the list was full. The recording stays paused until a picture is deleted. */
  readonly isStepLimitReached: boolean;
  /** Of the microphone, 0 to 100. */
  readonly audioLevel: number;
}

/** The desktop process accepts or refuses a press within this time. */
const earlyGrabLifetimeMs = 2000;

/**
 * The moment is converted once, when the press is announced, and kept with its frame. Acceptance
 * then does not depend on what the clock says by that time.
 */
interface EarlyGrab {
  readonly moment: PressMoment;
  readonly frame: Promise<VideoFrame | undefined>;
}

type StartOptions = Pick<RecorderConfig, 'source' | 'withAudio' | 'withCamera' | 'audioDeviceId'>;

/** Records one screen or window into a video, and takes a picture from it for every accepted press. */
export class ScreenRecorder {
  readonly view = createStore<RecorderView>(() => ({
    ...noFrames,
    recorderState: 'idle',
    error: null,
    isPaused: false,
    hasMicrophone: false,
    isMuted: false,
    isStepLimitReached: false,
    audioLevel: 0,
  }));
  readonly #pictures = new PictureMaker();
  /** Resolves when every accepted press has its picture in the list. Keeps the pictures in order. */
  #queue = Promise.resolve();
  /**
   * Accepted presses whose pictures are not settled yet. They count towards the limit, so with 99
   * pictures listed and one queued, a limit of 100 is reached.
   */
  #queueLength = 0;
  #video: VideoRecorder | undefined;
  #stream: MediaStream | undefined;
  #grabber: FrameGrabber | undefined;
  /** Grabs that were started for a press before the desktop process accepted it. The keys are `pressedAt` as it was sent. */
  readonly #earlyGrabs = new Map<number, EarlyGrab>();
  #previousPressAt: number | undefined;
  #stopMeter: (() => void) | undefined;
  /**
   * A fallback until the stream reports its size. The first picture in the list then replaces it.
   */
  #dimensions: Size = { width: 1920, height: 1080 };
  #withCamera = false;
  /**
   * Kept apart from `isPaused`, so that ending one kind of pause does not end the other.
   */
  #isVideoHeld = false;

  /**
   * @param onRecordingComplete called once, when the recording has stopped
   * @param videoStore where the video goes; by default it stays in memory
   */
  constructor(
    private readonly onRecordingComplete: (result: RecordingResult) => void,
    private readonly videoStore?: VideoStore,
  ) {
    // Subscribed from the start and not only while recording, since a press has to be acknowledged
    // in any state.
    desktop.onGlobalClick((click, moment) => void this.#capture(click, moment));
    desktop.onPrepareCapture((moment) => this.#grabEarly(moment));
    desktop.setPauseState(false);
  }

  async startRecording(options: StartOptions): Promise<void> {
    const { source, withAudio, withCamera, audioDeviceId } = options;
    this.#withCamera = withCamera;
    desktop.startTrackingWindow(source);
    try {
      const stream = await openDesktopStream(source.id);
      this.#stream = stream;
      const [video] = stream.getVideoTracks();
      if (!video) throw new Error('The stream has no picture.');
      const { width = 1920, height = 1080 } = video.getSettings();
      this.#dimensions = { width, height };
      if (withAudio) await this.#addMicrophone(stream, audioDeviceId);
      // A microphone can take seconds to open.
      if (video.readyState === 'ended') throw new Error('The source has closed.');
      // Nothing is awaited between the check above and this listener, so the source cannot close
      // unnoticed in between.
      video.addEventListener('ended', () => this.stopRecording());
      this.#record(video, stream.getAudioTracks());
      this.view.setState({ recorderState: 'recording' });
    } catch (error) {
      const reason = error instanceof Error ? `(${error.name}) ${error.message}` : String(error);
      this.view.setState({
        recorderState: 'error',
        error: `Failed to start recording: ${reason}`,
      });
      // The stream may already be open when a later step fails, so its tracks have to be stopped
      // here.
      this.#release();
      desktop.stopTrackingWindow();
    }
  }

  /** `onRecordingComplete` is called once the video is complete. */
  stopRecording(): void {
    // Without a video there was no recording, and a state such as "error" stays visible.
    if (this.#video) this.view.setState({ recorderState: 'stopped' });
    // The grabber closes before the video is finished, so no further frame is added. `#deliver`
    // goes on when the result of the video arrives.
    this.#release();
    void this.#video?.finish();
    desktop.stopTrackingWindow();
  }

  pause(): void {
    this.#setPaused(true);
  }

  resume(): void {
    if (this.view.getState().isStepLimitReached) return;
    this.#setPaused(false);
  }

  togglePause(): void {
    if (this.view.getState().isPaused) this.resume();
    else this.pause();
  }

  /** Leaves out a stretch of the video while clicks still count. */
  pauseVideoOnly(): void {
    this.#isVideoHeld = true;
    this.#syncVideo();
  }

  resumeVideoOnly(): void {
    this.#isVideoHeld = false;
    this.#syncVideo();
  }

  toggleMute(): void {
    const tracks = this.#stream?.getAudioTracks() ?? [];
    if (!tracks.length) return;
    const isMuted = !this.view.getState().isMuted;
    // A disabled track delivers silence but stays live, so it can be switched on again.
    for (const track of tracks) track.enabled = !isMuted;
    this.view.setState({ isMuted });
  }

  jumpToFrame(index: number): void {
    this.view.setState((list) => showFrame(list, index));
  }

  deleteCurrentFrame(): void {
    this.view.setState((list) => deleteShownFrame(list));
    // The recording stays paused here; the user resumes it.
    if (!this.#isFull()) this.resetStepLimitReached();
  }

  updateFrame(index: number, change: Partial<ClickFrame>): void {
    this.view.setState((list) => changeFrame(list, index, change));
  }

  reorderFrames(from: number, to: number): void {
    this.view.setState((list) => moveFrame(list, from, to));
  }

  resetStepLimitReached(): void {
    this.view.setState({ isStepLimitReached: false });
  }

  /**
   * Does not reject if the microphone fails: the recording then goes on without sound.
   */
  async #addMicrophone(stream: MediaStream, deviceId: string | undefined): Promise<void> {
    try {
      const microphone = await openMicrophone(deviceId);
      const [track] = microphone.getAudioTracks();
      // As part of the stream, the track is found by `startRecording` and `toggleMute`, and
      // stopped by `#release`.
      if (track) stream.addTrack(track);
      this.view.setState({ hasMicrophone: track !== undefined });
      this.#startLevelMeter(microphone);
    } catch (error) {
      logError('The microphone could not be opened', error);
      this.view.setState({
        error: 'Could not access microphone. Recording will continue without audio.',
      });
    }
  }

  #startLevelMeter(microphone: MediaStream): void {
    try {
      this.#stopMeter = measureLevel(microphone, (audioLevel) =>
        this.view.setState({ audioLevel }),
      );
    } catch (error) {
      logError('The level of the microphone is not shown', error);
    }
  }

  #record(track: MediaStreamTrack, sound: readonly MediaStreamTrack[]): void {
    const onError = (event: Event) => {
      logError('The video recorder failed', event);
      this.view.setState({ error: 'An error occurred during recording.' });
    };
    const video = new VideoRecorder(sound, onError, this.videoStore);
    this.#video = video;
    this.#grabber = new FrameGrabber(track, (frame, isRepeated) => video.add(frame, isRepeated));
    // Not awaited, because it lasts as long as the recording.
    void this.#deliver(video, sound.length > 0);
    // A pause may have been requested while the stream was still opening, when there was no video
    // to pause.
    this.#syncVideo();
  }

  async #deliver(video: VideoRecorder, hasSound: boolean): Promise<void> {
    const file = await video.result;
    // Needed when the video ends by itself, as after a failure. It also makes `#isCapturing`
    // false, so no press can extend the queue that is awaited next.
    this.#release();
    await this.#queue;
    const { frames } = this.view.getState();
    this.view.setState({ recorderState: 'stopped' });
    this.onRecordingComplete({
      file,
      transcript: '',
      clickFrames: frames,
      clickCount: frames.length,
      videoDimensions: this.#dimensions,
      withCamera: this.#withCamera,
      hasAudio: hasSound && file !== undefined,
    });
  }

  /**
   * Can run more than once, since each field is cleared after use. The video is left alone,
   * because it may still be finishing.
   */
  #release(): void {
    this.#stopMeter?.();
    this.#stopMeter = undefined;
    this.#grabber?.close();
    this.#grabber = undefined;
    this.#dropEarlyGrabs(Infinity);
    for (const track of this.#stream?.getTracks() ?? []) track.stop();
    this.#stream = undefined;
  }

  /** Always sends "capture complete", which lets the desktop process show the recording window again. */
  async #capture(click: GlobalClick, sent: PressMoment): Promise<void> {
    if (this.#isFull()) {
      this.pause();
      this.view.setState({ isStepLimitReached: true });
      desktop.restoreRecordingWindow();
    } else if (this.#isCapturing()) {
      // Looked up by the time as it was sent, since the converted moment can differ from it.
      const early = this.#earlyGrabs.get(sent.pressedAt);
      const moment = early?.moment ?? fromEpochTime(sent);
      const frame = early?.frame ?? this.#grab(moment);
      // Removed without closing the frame, which now belongs to `#addPicture`.
      this.#earlyGrabs.delete(sent.pressedAt);
      // Set only after the grab has started, because `#grab` passes the time of the press before
      // this one.
      this.#previousPressAt = moment.pressedAt;
      this.#queueLength++;
      // Searched now and not in the queue, as the grabber may have dropped the older frames or be
      // closed by then.
      const uncovered = this.#findUncovered(click, moment);
      // `#addPicture` catches its own errors, so one lost picture does not break the chain for
      // those after it.
      this.#queue = this.#queue.then(() => this.#addPicture(click, frame, uncovered));
      // Waits for the frame but not for its encoding. Once the frame is taken, a window that
      // reappears can no longer get into the picture.
      await frame;
    }
    desktop.sendCaptureComplete();
  }

  async #addPicture(
    click: GlobalClick,
    grab: Promise<VideoFrame | undefined>,
    uncovered: UncoveredStrip | undefined,
  ): Promise<void> {
    try {
      const frame = await grab;
      if (!frame) return;
      const cut = cutOf(click, { width: frame.displayWidth, height: frame.displayHeight });
      // Nothing to cut out means no picture. The frame has to be closed here, as it does not reach
      // the worker.
      if (!cut) return frame.close();
      const { width, height } = cut.crop;
      // Cloned before `make` transfers the frame away. A failure here costs only the label, and
      // the picture is still added.
      const strip = uncovered && makeLabelStrip(uncovered, frame.clone()).catch(logLostLabel);
      const picture = await this.#pictures.make(frame, cut.crop);
      const labelStrip = await strip;
      // With a first picture of 200 by 100, the result reports these as the dimensions of the
      // video.
      if (!this.view.getState().frames.length) this.#dimensions = { width, height };
      const press = {
        ...(!click.clickPoint && ({ isEnterPress: true } as const)),
        ...(click.isRightClick && { isRightClick: click.isRightClick }),
      };
      this.view.setState((list) =>
        addFrame(list, {
          frame: picture,
          width,
          height,
          clickPoint: cut.clickPoint,
          labelStrip,
          ...press,
        }),
      );
    } catch (error) {
      logError('A picture was lost', error);
    } finally {
      // Lowered after the picture is in the list, so `#isFull` never counts too few. A lost
      // picture gives its place back too.
      this.#queueLength--;
    }
  }

  #findUncovered(click: GlobalClick, moment: PressMoment): UncoveredStrip | undefined {
    try {
      return this.#grabber?.findUncovered(click, moment);
    } catch (error) {
      return logLostLabel(error);
    }
  }

  /** The frame before a press may be evicted by the time the desktop process has accepted the press. */
  #grabEarly(sent: PressMoment): void {
    const moment = fromEpochTime(sent);
    // A press at 5000 ms drops the grabs of presses before 3000 ms; one at exactly 3000 ms stays.
    this.#dropEarlyGrabs(moment.pressedAt - earlyGrabLifetimeMs);
    if (this.#isCapturing())
      this.#earlyGrabs.set(sent.pressedAt, { moment, frame: this.#grab(moment) });
  }

  /** Frees the frames of presses that were never accepted. */
  #dropEarlyGrabs(before: number): void {
    for (const [sentTime, { moment, frame }] of this.#earlyGrabs) {
      if (moment.pressedAt >= before) continue;
      this.#earlyGrabs.delete(sentTime);
      // The grab may still be running, so its frame is closed when it arrives. `#grab` turns
      // errors into undefined, so this promise does not reject.
      void frame.then((unused) => unused?.close());
    }
  }

  /**
   * Resolves to undefined without a grabber or after an error; the press is then acknowledged but
   * gets no picture.
   */
  async #grab(moment: PressMoment): Promise<VideoFrame | undefined> {
    try {
      return await this.#grabber?.grab(moment, this.#previousPressAt);
    } catch (error) {
      logError('No picture was taken', error);
      return undefined;
    }
  }

  #isCapturing(): boolean {
    const { recorderState, isPaused } = this.view.getState();
    return this.#grabber !== undefined && recorderState === 'recording' && !isPaused;
  }

  #isFull(): boolean {
    return this.view.getState().frames.length + this.#queueLength >= maxSteps;
  }

  #setPaused(isPaused: boolean): void {
    this.view.setState({ isPaused });
    desktop.setPauseState(isPaused);
    this.#syncVideo();
  }

  /** The video runs only while nothing asks for a pause, in whatever order the reasons came and went. */
  #syncVideo(): void {
    const shouldPause = this.#isVideoHeld || this.view.getState().isPaused;
    if (shouldPause) this.#video?.pause();
    else this.#video?.resume();
  }
}

/**
 * Returns undefined so that it can serve as a catch handler whose step simply has no strip.
 */
function logLostLabel(cause: unknown): undefined {
  logError('A step keeps no picture of its label', cause);
}

function logError(what: string, cause: unknown): void {
  console.error(`[ScreenRecorder] ${new Date().toISOString()}: ${what}`, cause);
}
