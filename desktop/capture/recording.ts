import { app, dialog, systemPreferences } from 'electron';
import { kindOf, type RecorderConfig } from '#model/capture/records';
import { messageOf } from '#model/errors';
import { deliver, handle, send } from '../shell/bridge';
import { log } from '../shell/log';
import { showMessageBox } from '../shell/message-box';
import { reveal } from '../windows/conceal';
import { createMainWindow, mainWindow } from '../windows/main-window';
import { updateTrayMenu } from '../windows/tray';
import { canFindActiveWindow } from './active-window';
import { displayOf } from './displays';
import { type HookObstacle, hookObstacle } from './input-hook';
import { terminalHoldsRights } from './platform-rules';
import { createRecordingWindow, loadRecorder } from './recording-window';
import { RecordingSession } from './session';

function adviceOn(obstacle: HookObstacle): string {
  if (obstacle === 'wayland')
    return 'This desktop runs on Wayland. To capture steps, log in to an X11 ("Xorg") session: Xfce, Cinnamon and MATE have one, GNOME no longer does.';
  const holder = terminalHoldsRights(process.platform, app.isPackaged)
    ? 'the terminal that started VELDO'
    : 'VELDO';
  return `To capture steps, allow ${holder} in System Settings, Privacy & Security, Accessibility.`;
}

let session: RecordingSession | undefined;
/** Windows of one origin share their zoom, which the recording window resets. The main window gets its own back. */
let mainZoom: number | undefined;

/** Handles the channels of a recording, from opening its window to delivering the result. */
export function registerRecordingHandlers(): void {
  handle('showRecorderWindow', open);
  handle('isRecording', () => session !== undefined);
  handle('getRecorderConfig', async () => {
    if (!session) return null;
    // Screen capture requires a user gesture. The user clicked in the main window, so simulate one here.
    await session.window.webContents.executeJavaScript('0', true);
    return session.config;
  });
  handle('startTrackingWindow', (source) => session?.track(source));
  handle('stopTrackingWindow', () => session?.stopTracking());
  handle('setPauseState', (paused) => {
    if (session) session.paused = paused;
  });
  handle('sendCaptureComplete', () => session?.captureComplete());
  handle('restoreRecordingWindow', bringForward);
  handle('minimizeRecordingWindow', () => session?.window.minimize());
  handle('expandRecordingWindow', () => session?.windowStates.expandToEditor());
  handle('shrinkRecordingWindow', () => session?.windowStates.shrinkFromEditor());
  handle('collapseRecordingWindow', () => session?.windowStates.collapseToTag());
  handle('expandFromCollapsedRecordingWindow', () => session?.windowStates.expandFromTag());
  handle('sendRecordingComplete', deliverRecording);
  handle('cancelRecording', end);
  // On macOS, a click on the Dock icon restores no window by itself.
  app.on('activate', () => {
    if (session?.window.isMinimized()) bringForward();
  });
  handle('cancelWindowClose', () => {
    // It was shown for the question. While it is visible, clicks within its bounds are ignored.
    if (session) mainWindow()?.hide();
  });
}

async function open(config: RecorderConfig): Promise<void> {
  if (session?.hasPictures) return bringForward();
  if (!(await confirmVideoOnly(config))) return;
  const previous = session;
  session = undefined;
  await previous?.end();
  if (previous) send('onRecordingLost', mainWindow());
  // Another recording may have started in the meantime.
  if (session) return;

  mainZoom ??= mainWindow()?.webContents.getZoomFactor();
  mainWindow()?.hide();
  const { workArea } = displayOf(config.source.display_id);
  const window = createRecordingWindow(workArea, config);
  const opened = new RecordingSession(config, window);
  session = opened;
  updateTrayMenu({ isRecording: true });
  window.on('close', (event) => {
    if (!opened.hasPictures) return;
    event.preventDefault();
    bringForward();
    send('onWindowCloseRequest', window);
  });
  window.on('closed', () => {
    if (session === opened) lose();
  });
  const fail = (reason: string) => {
    if (session !== opened) return;
    log(`The recording page failed: ${reason}`);
    lose();
    dialog.showErrorBox('VELDO', 'The recording has ended unexpectedly.');
  };
  window.webContents.on('render-process-gone', (_event, { reason }) => fail(reason));
  loadRecorder(window).catch((error: unknown) => fail(messageOf(error)));
}

/** If no pictures can be taken, asks whether to record just the video. Returns whether to go ahead. */
async function confirmVideoOnly(config: RecorderConfig): Promise<boolean> {
  // With `true`, macOS asks the user for the right if it is missing.
  const askForTrust = () => systemPreferences.isTrustedAccessibilityClient(true);
  const obstacle = hookObstacle(process.platform, process.env, askForTrust);
  if (obstacle) return askForVideoOnly('Clicks cannot be captured', adviceOn(obstacle));
  const isScreen = kindOf(config.source) === 'screen';
  if (isScreen && !config.captureActiveWindow) return true;
  // Each press is checked against the window in front, which now is the main window. The first query can be slow.
  if ((await canFindActiveWindow()) || isScreen) return true;
  return askForVideoOnly(
    'No pictures can be taken of a single window',
    'VELDO cannot find out which window is in front. To capture steps, record the entire screen.',
  );
}

async function askForVideoOnly(message: string, advice: string): Promise<boolean> {
  const { response } = await showMessageBox(mainWindow(), {
    type: 'warning',
    title: 'VELDO',
    message,
    detail: `${advice} You can record the video without steps.`,
    buttons: ['Cancel', 'Record the video'],
    cancelId: 0,
  });
  return response === 1;
}

function bringForward(): void {
  if (!session) return;
  const { window } = session;
  if (window.isMinimized()) window.restore();
  reveal(window);
  session.windowStates.stayOnTop();
  window.show();
}

/** Delivers the recording once the main page subscribes, creating the main window if needed. */
function deliverRecording(id: string): void {
  deliver('onProcessRecording', id);
  if (!mainWindow()) createMainWindow();
  end();
}

/** Ends a recording that the user has neither finished nor discarded. */
function lose(): void {
  end();
  send('onRecordingLost', mainWindow());
}

function end(): void {
  const ended = session;
  session = undefined;
  if (ended) log('Ending recording session.');
  void ended?.end();
  updateTrayMenu({ isRecording: false });
  if (mainZoom) mainWindow()?.webContents.setZoomFactor(mainZoom);
  mainZoom = undefined;
  mainWindow()?.show();
  // A click on the panel does not activate the program, and macOS may then leave the window behind others.
  if (process.platform === 'darwin') mainWindow()?.showInactive();
}
