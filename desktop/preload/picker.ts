/** The picker's page runs remote scripts, so it gets this one member and nothing else of the bridge. */
import { contextBridge, ipcRenderer } from 'electron';
import { connectionChannels } from '#bridge/connections';

contextBridge.exposeInMainWorld('desktopApi', {
  sendPickerResult: (result: unknown) =>
    ipcRenderer.send(connectionChannels.sendPickerResult.name, result),
});
