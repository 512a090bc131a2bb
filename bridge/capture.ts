/** Screen sources, the recording and its window, and screenshots. */
import type {
  GlobalClick,
  PressMoment,
  RecorderConfig,
  ScreenSource,
} from '#model/capture/records';
import type { RegionPicture, RegionResult } from '#model/capture/region';
import { event, longRequest, oneWay, request } from './channel';

/** In the operating system's terms, such as "granted" and "not-determined". */
export interface MediaPermissions {
  readonly microphone: string;
  readonly camera: string;
}

export interface CaptureRules {
  /** Wayland: call `getScreenSources` only when the user asks, never on focus or by a timer. */
  readonly listingOpensDialog: boolean;
  /** macOS: a message about a missing right must add `permissions.terminalHint`. */
  readonly terminalHoldsRights: boolean;
  /** macOS: the user has not allowed screen recording, so listing the sources fails. */
  readonly isScreenAccessMissing: boolean;
}

const both = ['main', 'recorder'] as const;

export const captureChannels = {
  getMediaPermissions: request<[], MediaPermissions>('get-media-permissions', ...both),
  requestMediaPermission: request<[mediaType: 'microphone' | 'camera'], boolean>(
    'request-media-permission',
    ...both,
  ),
  getCaptureRules: request<[], CaptureRules>('get-capture-rules', ...both),
  getScreenSources: request<[], readonly ScreenSource[]>('get-screen-sources', ...both),
  /** Looks in the latest listing, since on Wayland a new one would open the system's dialog. */
  getSourceById: request<[sourceId: string], ScreenSource | null>('get-source-by-id', ...both),
  /** Selects the source for the page's next request for a desktop stream. */
  chooseCaptureSource: request<[sourceId: string], void>('choose-capture-source', ...both),

  showRecorderWindow: oneWay<[config: RecorderConfig]>('show-recorder-window'),
  /** Whether a recording window is open. */
  isRecording: request<[], boolean>('is-recording'),
  getRecorderConfig: request<[], RecorderConfig | null>('get-recorder-config', 'recorder'),
  startTrackingWindow: oneWay<[target: ScreenSource]>('start-tracking-window', 'recorder'),
  stopTrackingWindow: oneWay('stop-tracking-window', 'recorder'),
  onGlobalClick: event<[click: GlobalClick, moment: PressMoment]>('global-click', 'recorder'),
  onPrepareCapture: event<[moment: PressMoment]>('prepare-capture', 'recorder'),
  onShiftStateChanged: event<[held: boolean]>('shift-state-changed', 'recorder'),
  restoreRecordingWindow: oneWay('restore-recording-window', 'recorder'),
  sendCaptureComplete: oneWay('capture-complete', 'recorder'),
  setPauseState: oneWay<[isPaused: boolean]>('set-pause-state', 'recorder'),
  cancelRecording: oneWay('cancel-recording', ...both),

  /** Hands over a finished recording, which is on disk, by its id. */
  sendRecordingComplete: oneWay<[id: string]>('recording-complete', 'recorder'),
  onProcessRecording: event<[id: string]>('process-recording'),
  /** The recording page has died. What it had recorded is on disk. */
  onRecordingLost: event<[]>('recording-lost'),

  expandRecordingWindow: oneWay('expand-recording-window', 'recorder'),
  shrinkRecordingWindow: oneWay('shrink-recording-window', 'recorder'),
  collapseRecordingWindow: oneWay('collapse-recording-window', 'recorder'),
  expandFromCollapsedRecordingWindow: oneWay('expand-from-collapsed-recording-window', 'recorder'),
  minimizeRecordingWindow: oneWay('minimize-recording-window', 'recorder'),

  prepareForCapture: oneWay('prepare-for-capture'),
  captureFinished: oneWay('capture-finished'),
  startCountdown: oneWay<[displayId: string, count: number]>('countdown:start'),
  updateCountdown: oneWay<[count: number]>('countdown:update'),
  stopCountdown: oneWay('countdown:stop'),
  onUpdateCountdown: event<[count: number]>('update-countdown', 'countdown'),
  /** Resolves with a PNG of the region that the user marks, or with null after a cancel. */
  captureRegion: longRequest<[], Uint8Array<ArrayBuffer> | null>('capture-region'),
  getRegionPicture: request<[displayId: number], RegionPicture>('get-region-picture', 'overlay'),
  /** The overlay has its picture and can be seen. */
  showRegionOverlay: oneWay<[displayId: number]>('show-region-overlay', 'overlay'),
  sendRegionResult: oneWay<[result: RegionResult]>('region-capture-result', 'overlay'),
};
