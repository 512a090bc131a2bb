/**
 * The contract between the pages and the desktop process: every member of `desktopApi`, the channel it uses,
 * its arguments and its answer. Types and one table; nothing runs here.
 */

import type {
  Cleared,
  GlobalClick,
  RecorderConfig,
  RecordingMessage,
  ScreenSource,
} from '#model/capture/records';

/** The kinds of windows that load a preload script. */
export type PageKind = 'main' | 'recorder' | 'picker' | 'overlay';

/** A record that is typed together with the feature that builds its handler. */
export type Later = unknown;

/** Removes exactly the registration that returned it. */
export type Unsubscribe = () => void;

type On<Values extends unknown[]> = (callback: (...values: Values) => void) => Unsubscribe;
type AiRequest = (token: string, payload: Later) => Promise<Later>;

/** How a download ended; exports and backups claim success only after "completed". */
export interface DownloadEnd {
  /** What the page downloaded: the address that it gave the link. */
  readonly address: string;
  readonly fileName: string;
  readonly state: 'completed' | 'cancelled' | 'interrupted';
  /** Where the file was saved; absent unless completed. */
  readonly path?: string;
}

export interface SpellcheckData {
  readonly misspelledWord: string;
  readonly suggestions: readonly string[];
  readonly x: number;
  readonly y: number;
}

/** In the system's own words, such as "granted" and "not-determined". */
export interface MediaPermissions {
  readonly microphone: string;
  readonly camera: string;
}

export type TrayAction = 'open' | 'new';

export interface DesktopApi {
  // Window and application
  setZoomFactor(factor: number): void;
  getZoomFactor(): number;
  minimizeWindow(): void;
  maximizeWindow(): Promise<boolean>;
  closeWindow(): void;
  onWindowMaximizedStateChanged: On<[maximized: boolean]>;
  onWindowCloseRequest: On<[]>;
  forceWindowClose(): void;
  getVersion(): Promise<string>;
  openExternal(url: string): void;
  onOpenFile: On<[path: string]>;
  readFileContent(filePath: string): Promise<string | null>;
  updateUserStatus(isLoggedIn: boolean): void;
  onTrayAction: On<[action: TrayAction]>;

  // Files, clipboard, downloads and assets
  getFilePath(file: unknown): string | null;
  readImageFromClipboard(): Promise<string | null>;
  writeImageToClipboard(dataURL: string): Promise<void>;
  setAutoOpenDownload(shouldOpen: boolean): void;
  selectExportDirectory(): Promise<string | null>;
  setDefaultExportDirectory(directory: string | null): void;
  onDownloadEnded: On<[end: DownloadEnd]>;
  readAssetAudio(relativePath: string): Promise<string | null>;
  getAssetPath(fileName: string): Promise<string | null>;

  // Spell checking
  setSpellCheckLanguage(langCode: string): void;
  onSpellcheckData: On<[data: SpellcheckData]>;
  addWordToDictionary(word: string): void;

  // Accounts and connections
  googleOauth2(): Promise<Later>;
  googleRefreshToken(): Promise<Later>;
  googleSignOut(): void;
  youtubeOauth2(): Promise<Later>;
  youtubeRefreshToken(): Promise<Later>;
  youtubeSignOut(): void;
  sharepointLogin(config: Later): Promise<Later>;
  sharepointRefreshToken(config: Later): Promise<Later>;
  sharepointLogout(): Promise<void>;
  ssoLogin(args: Later): Promise<Later>;
  showPicker(args: Later): Promise<Later>;
  sendPickerResult(result: Later): void;

  // AI operations
  generateGuideChunk: AiRequest;
  generateVideoChunk: AiRequest;
  improveTranscription: AiRequest;
  translateGuide: AiRequest;
  changeGuideStyle: AiRequest;
  askAIForRichText: AiRequest;
  askAIToModifyText: AiRequest;
  generateStepsFromPrompt: AiRequest;
  generateGuideDescription: AiRequest;
  summarizeText: AiRequest;
  generateGuideTitle: AiRequest;
  generateTagsForGuide: AiRequest;
  generateImageFromPrompt: AiRequest;
  generateGuideFromWebpage: AiRequest;
  generateGuideFromPdf: AiRequest;
  generateGuideFromImages: AiRequest;
  askAIAboutImage: AiRequest;
  generateEmbedding: AiRequest;
  synthesizeSpeech: AiRequest;
  startAIStream(token: string, args: Later): void;
  onAIStreamChunk: On<[text: string]>;
  onAIStreamEnd: On<[]>;
  onAIStreamError: On<[error: { readonly message: string }]>;

  // Publishing relays and page reading
  youtubeUploadVideoFromFilePath(args: Later): Promise<Later>;
  publishViaFtp(args: Later): Promise<Later>;
  confluenceApiRequest(args: Later): Promise<Later>;
  confluenceUploadAttachment(args: Later): Promise<Later>;
  processUrl(url: string): Promise<Later>;

  // Screen capture and recording
  getMediaPermissions(): Promise<MediaPermissions>;
  requestMediaPermission(mediaType: 'microphone' | 'camera'): Promise<boolean>;
  getScreenSources(): Promise<readonly ScreenSource[]>;
  /** Names the source that the page's next request for a desktop stream shall give. */
  chooseCaptureSource(sourceId: string): Promise<void>;
  showRecorderWindow(config: RecorderConfig): void;
  getRecorderConfig(): Promise<RecorderConfig | null>;
  startTrackingWindow(target: ScreenSource): void;
  stopTrackingWindow(): void;
  onGlobalClick: On<[click: GlobalClick, cleared: Cleared]>;
  onPrepareCapture: On<[cleared: Cleared]>;
  onShiftStateChanged: On<[held: boolean]>;
  restoreRecordingWindow(): void;
  sendCaptureComplete(): void;
  setPauseState(isPaused: boolean): void;
  sendRecordingComplete(recording: RecordingMessage): void;
  sendIntermediateRecordingComplete(recording: RecordingMessage): void;
  cancelRecording(): void;
  onProcessRecording: On<[recording: RecordingMessage]>;
  onProcessIntermediateRecording: On<[recording: RecordingMessage]>;
  expandRecordingWindow(): void;
  shrinkRecordingWindow(): void;
  collapseRecordingWindow(): void;
  expandFromCollapsedRecordingWindow(): void;
  minimizeRecordingWindow(): void;
  prepareForCapture(): void;
  captureFinished(): void;
  startCountdown(displayId: string, count: number): void;
  updateCountdown(count: number): void;
  stopCountdown(): void;
  getSourceById(sourceId: string): Promise<ScreenSource | null>;
  captureRegion(displayId: string): Promise<string | null>;

  // Media jobs
  saveTempVideo(token: string, file: Later): Promise<Later>;
  transcribeAudio(token: string, args: Later): Promise<Later>;
  videoAddIntroAndConvertToMp4(payload: Later): Promise<Later>;
  videoTrim(payload: Later): Promise<Later>;
  videoConcatenateWithTransitions(payload: Later): Promise<Later>;
  videoConvertToWebm(payload: Later): Promise<Later>;
  videoSaveFileTo(sourcePath: string, defaultFileName: string): Promise<Later>;
  saveMusicPreference(settings: Later): Promise<Later>;
  getMusicPreference(): Promise<Later>;
  getYoutubeVideoInfo(url: string): Promise<Later>;
  processYoutubeVideo(token: string, url: string, language: string): Promise<Later>;
}

type Member = keyof DesktopApi;
/** Members that the preload script answers itself. */
export type LocalMember = 'setZoomFactor' | 'getZoomFactor' | 'getFilePath';

/** Members that register a callback for what the desktop process sends. */
export type EventMember = Extract<Member, `on${string}`>;
/** Members whose answer the page awaits. */
export type RequestMember = {
  [M in Member]: ReturnType<DesktopApi[M]> extends Promise<unknown> ? M : never;
}[Member];
/** Members that only tell the desktop process something. */
export type OneWayMember = Exclude<Member, EventMember | RequestMember | LocalMember>;

/** What an event's callback receives. */
export type EventValues<M extends EventMember> = Parameters<Parameters<DesktopApi[M]>[0]>;
/** What the handler of a request answers; that of a one-way member answers nothing. */
export type Answer<M extends RequestMember | OneWayMember> = Awaited<ReturnType<DesktopApi[M]>>;

export interface Channel<Kind extends 'request' | 'one-way' | 'event'> {
  readonly kind: Kind;
  readonly name: string;
  /** The pages that may use it; everybody else is refused. */
  readonly pages: readonly PageKind[];
}

/** What a request gets back: a failure travels as its message, so that the page sees nothing else of it. */
export type Reply = { readonly value: unknown } | { readonly failure: string };

/** Channels by which a preload script tells that its page was loaded anew, and what the page listens to. */
export const pageLoaded = 'page-loaded';
export const pageListens = 'page-listens';

const request = (name: string, ...pages: PageKind[]) => channel('request', name, pages);
const oneWay = (name: string, ...pages: PageKind[]) => channel('one-way', name, pages);
const event = (name: string, ...pages: PageKind[]) => channel('event', name, pages);

function channel<Kind extends 'request' | 'one-way' | 'event'>(
  kind: Kind,
  name: string,
  pages: PageKind[],
): Channel<Kind> {
  return { kind, name, pages: pages.length ? pages : ['main'] };
}

export const channels: {
  readonly [M in RequestMember]: Channel<'request'>;
} & { readonly [M in OneWayMember]: Channel<'one-way'> } & {
  readonly [M in EventMember]: Channel<'event'>;
} = {
  minimizeWindow: oneWay('minimize-window'),
  maximizeWindow: request('maximize-window'),
  closeWindow: oneWay('close-window'),
  onWindowMaximizedStateChanged: event('window-maximized-state-changed'),
  onWindowCloseRequest: event('on-window-close-request', 'main', 'recorder'),
  forceWindowClose: oneWay('force-window-close'),
  getVersion: request('get-version', 'main', 'recorder'),
  openExternal: oneWay('open-external-url', 'main', 'recorder'),
  onOpenFile: event('open-file'),
  readFileContent: request('read-file-content'),
  updateUserStatus: oneWay('update-user-status'),
  onTrayAction: event('tray-action'),

  readImageFromClipboard: request('clipboard:read-image', 'main', 'recorder'),
  writeImageToClipboard: request('clipboard:write-image', 'main', 'recorder'),
  setAutoOpenDownload: oneWay('set-auto-open-download'),
  selectExportDirectory: request('select-export-directory'),
  setDefaultExportDirectory: oneWay('set-default-export-directory'),
  onDownloadEnded: event('download-ended', 'main', 'recorder'),
  readAssetAudio: request('read-asset-audio', 'main', 'recorder'),
  getAssetPath: request('get-asset-path', 'main', 'recorder'),

  setSpellCheckLanguage: oneWay('set-spellcheck-language', 'main', 'recorder'),
  onSpellcheckData: event('spellcheck-context-data', 'main', 'recorder'),
  addWordToDictionary: oneWay('spellcheck:addToDictionary', 'main', 'recorder'),

  googleOauth2: request('google:oauth2'),
  googleRefreshToken: request('google:refreshToken'),
  googleSignOut: oneWay('google:signOut'),
  youtubeOauth2: request('youtube:oauth2'),
  youtubeRefreshToken: request('youtube:refreshToken'),
  youtubeSignOut: oneWay('youtube:signOut'),
  sharepointLogin: request('sharepoint:login'),
  sharepointRefreshToken: request('sharepoint:refreshToken'),
  sharepointLogout: request('sharepoint:logout'),
  ssoLogin: request('sso:login'),
  showPicker: request('google:showPicker'),
  sendPickerResult: oneWay('google:pickerResult', 'picker'),

  generateGuideChunk: request('gemini:generateGuideChunk'),
  generateVideoChunk: request('gemini:generateVideoChunk'),
  improveTranscription: request('gemini:improveTranscription'),
  translateGuide: request('gemini:translateGuide'),
  changeGuideStyle: request('gemini:changeGuideStyle'),
  askAIForRichText: request('gemini:askAIForRichText', 'main', 'recorder'),
  askAIToModifyText: request('gemini:askAIToModifyText', 'main', 'recorder'),
  generateStepsFromPrompt: request('gemini:generateStepsFromPrompt'),
  generateGuideDescription: request('gemini:generateGuideDescription'),
  summarizeText: request('gemini:summarizeText'),
  generateGuideTitle: request('gemini:generateGuideTitle'),
  generateTagsForGuide: request('gemini:generateTagsForGuide'),
  generateImageFromPrompt: request('gemini:generateImageFromPrompt', 'main', 'recorder'),
  generateGuideFromWebpage: request('gemini:generateGuideFromWebpage'),
  generateGuideFromPdf: request('gemini:generateGuideFromPdf'),
  generateGuideFromImages: request('gemini:generateGuideFromImages'),
  askAIAboutImage: request('gemini:askAIAboutImage'),
  generateEmbedding: request('gemini:generateEmbedding'),
  synthesizeSpeech: request('gemini:synthesizeSpeech'),
  startAIStream: oneWay('gemini:startAIStream'),
  onAIStreamChunk: event('ai-stream-chunk'),
  onAIStreamEnd: event('ai-stream-end'),
  onAIStreamError: event('ai-stream-error'),

  youtubeUploadVideoFromFilePath: request('youtube:uploadVideoFromFilePath'),
  publishViaFtp: request('ftp:publish'),
  confluenceApiRequest: request('confluence:apiRequest'),
  confluenceUploadAttachment: request('confluence:uploadAttachment'),
  processUrl: request('processUrl'),

  getMediaPermissions: request('get-media-permissions', 'main', 'recorder'),
  requestMediaPermission: request('request-media-permission', 'main', 'recorder'),
  getScreenSources: request('get-screen-sources', 'main', 'recorder'),
  chooseCaptureSource: request('choose-capture-source', 'main', 'recorder'),
  showRecorderWindow: oneWay('show-recorder-window'),
  getRecorderConfig: request('get-recorder-config', 'recorder'),
  startTrackingWindow: oneWay('start-tracking-window', 'recorder'),
  stopTrackingWindow: oneWay('stop-tracking-window', 'recorder'),
  onGlobalClick: event('global-click', 'recorder'),
  onPrepareCapture: event('prepare-capture', 'recorder'),
  onShiftStateChanged: event('shift-state-changed', 'recorder'),
  restoreRecordingWindow: oneWay('restore-recording-window', 'recorder'),
  sendCaptureComplete: oneWay('capture-complete', 'recorder'),
  setPauseState: oneWay('set-pause-state', 'recorder'),
  sendRecordingComplete: oneWay('recording-complete', 'recorder'),
  sendIntermediateRecordingComplete: oneWay('intermediate-recording-complete', 'recorder'),
  cancelRecording: oneWay('cancel-recording', 'recorder'),
  onProcessRecording: event('process-recording'),
  onProcessIntermediateRecording: event('process-intermediate-recording'),
  expandRecordingWindow: oneWay('expand-recording-window', 'recorder'),
  shrinkRecordingWindow: oneWay('shrink-recording-window', 'recorder'),
  collapseRecordingWindow: oneWay('collapse-recording-window', 'recorder'),
  expandFromCollapsedRecordingWindow: oneWay('expand-from-collapsed-recording-window', 'recorder'),
  minimizeRecordingWindow: oneWay('minimize-recording-window', 'recorder'),
  prepareForCapture: oneWay('prepare-for-capture', 'main', 'recorder'),
  captureFinished: oneWay('capture-finished', 'main', 'recorder'),
  startCountdown: oneWay('countdown:start', 'main', 'recorder'),
  updateCountdown: oneWay('countdown:update', 'main', 'recorder'),
  stopCountdown: oneWay('countdown:stop', 'main', 'recorder'),
  getSourceById: request('get-source-by-id', 'main', 'recorder'),
  captureRegion: request('capture-region', 'main', 'recorder'),

  saveTempVideo: request('video:saveTemp'),
  transcribeAudio: request('gemini:transcribeAudio'),
  videoAddIntroAndConvertToMp4: request('video:addIntroAndConvertToMp4'),
  videoTrim: request('video:trim'),
  videoConcatenateWithTransitions: request('video:concatenateWithTransitions'),
  videoConvertToWebm: request('video:convert-to-webm'),
  videoSaveFileTo: request('video:saveFileTo'),
  saveMusicPreference: request('music:savePreference'),
  getMusicPreference: request('music:getPreference'),
  getYoutubeVideoInfo: request('youtube:getInfo'),
  processYoutubeVideo: request('youtube:process'),
};
