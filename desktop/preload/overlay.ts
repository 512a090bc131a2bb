/*
 * Gives the overlay page three calls: `getPicture` returns a promise of the main process's answer,
 * while `show` and `finish` send and expect none.
 */
import { contextBridge, ipcRenderer } from 'electron';
import { captureChannels as channels } from '#bridge/capture';

contextBridge.exposeInMainWorld('regionOverlay', {
  getPicture: (displayId: unknown) => ipcRenderer.invoke(channels.getRegionPicture.name, displayId),
  show: (displayId: unknown) => ipcRenderer.send(channels.showRegionOverlay.name, displayId),
  finish: (result: unknown) => ipcRenderer.send(channels.sendRegionResult.name, result),
});
