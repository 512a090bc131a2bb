/*
 * Hands each countdown number from the main process to the page's callback, without Electron's
 * event object.
 */
import { contextBridge, ipcRenderer } from 'electron';
import { captureChannels } from '#bridge/capture';

contextBridge.exposeInMainWorld('onUpdateCountdown', (callback: (count: number) => void) => {
  ipcRenderer.on(captureChannels.onUpdateCountdown.name, (_event, count: number) =>
    callback(count),
  );
});
