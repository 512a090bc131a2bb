import { dialog } from 'electron';
import type { RecorderConfig, RecordingMessage } from '#model/capture/records';
import { messageOf } from '#model/errors';
import { deliver, handle, isUndelivered, send } from '../shell/bridge';
import { log } from '../shell/log';
import { showMessageBox } from '../shell/message-box';
import { reveal } from '../windows/conceal';
import { createMainWindow, guardRecording, mainWindow } from '../windows/main-window';
import { updateTrayMenu } from '../windows/tray';
import { displayOf } from './displays';
import { type HookObstacle, hookObstacle } from './input-hook';
import { createRecordingWindow, loadRecorder } from './recording-window';
import { RecordingSession } from './session';

const obstacles: Readonly<Record<HookObstacle, string>> = {
  wayland: 'This desktop runs on Wayland. To capture steps, log in with an X11 ("Xorg") session.',
  accessibility:
    'To capture steps, allow VELDO in System Settings, Privacy & Security, Accessibility.',
};

let session: RecordingSession | undefined;

/** Answers every channel of a recording, from opening its window to handing it over. */
export function answerRecording(): void {
  handle('showRecorderWindow', open);
  handle('getRecorderConfig', async () => {
    if (!session) return null;
    // Recording a screen needs a click of the user, which this stands for: it was in the main window.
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
  handle('sendRecordingComplete', (recording) => handOver('onProcessRecording', recording));
  handle('sendIntermediateRecordingComplete', (recording) =>
    handOver('onProcessIntermediateRecording', recording),
  );
  handle('cancelRecording', end);
  guardRecording(
    () =>
      session !== undefined ||
      isUndelivered('onProcessRecording') ||
      isUndelivered('onProcessIntermediateRecording'),
  );
}

async function open(config: RecorderConfig): Promise<void> {
  if (session?.hasPictures) return bringForward();
  if (!(await acceptsNoClicks())) return;
  const previous = session;
  session = undefined;
  await previous?.end();
  // Another start may have come first meanwhile.
  if (session) return;

  mainWindow()?.hide();
  const { workArea } = displayOf(config.source.display_id);
  const window = createRecordingWindow(workArea, config.isTutorialActive);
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
    if (session === opened) end();
  });
  const fail = (reason: string) => {
    if (session !== opened) return;
    log(`The recording page failed: ${reason}`);
    end();
    dialog.showErrorBox('VELDO', 'The recording has ended unexpectedly. Please start it again.');
  };
  window.webContents.on('render-process-gone', (_event, { reason }) => fail(reason));
  loadRecorder(window).catch((error: unknown) => fail(messageOf(error)));
}

/** Where the program cannot see clicks, a recording is a video only: whoever starts it must know before. */
async function acceptsNoClicks(): Promise<boolean> {
  const obstacle = hookObstacle();
  if (!obstacle) return true;
  const { response } = await showMessageBox(mainWindow(), {
    type: 'warning',
    title: 'VELDO',
    message: 'Clicks cannot be captured',
    detail: `${obstacles[obstacle]} You can record the video without steps.`,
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
  window.show();
}

/** The main page gets the recording as soon as it listens, in a new window when there is none. */
function handOver(
  member: 'onProcessRecording' | 'onProcessIntermediateRecording',
  recording: RecordingMessage,
): void {
  deliver(member, recording);
  if (!mainWindow()) createMainWindow();
  end();
}

function end(): void {
  const ended = session;
  session = undefined;
  if (ended) log('Ending recording session.');
  void ended?.end();
  updateTrayMenu({ isRecording: false });
  mainWindow()?.show();
}
