import { contextBridge, ipcRenderer } from 'electron';
import { captureChannels } from '#bridge/capture';

contextBridge.exposeInMainWorld('sendRegionResult', (result: unknown) =>
  ipcRenderer.send(captureChannels.sendRegionResult.name, result),
);
