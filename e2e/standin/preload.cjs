const { contextBridge, ipcRenderer, webUtils } = require('electron');

contextBridge.exposeInMainWorld('shell', {
  /** @type {(...values: unknown[]) => Promise<unknown>} */
  run: (...values) => ipcRenderer.invoke('run', ...values),
  /** @type {(value: unknown) => Promise<unknown>} */
  echo: (value) => ipcRenderer.invoke('echo', value),
  /** @type {(value: unknown) => void} */
  note: (value) => ipcRenderer.send('note', value),
  /** @type {(channel: string) => Promise<unknown>} */
  invoke: (channel) => ipcRenderer.invoke(channel),
  /** @type {(file: File) => string} */
  pathOf: (file) => webUtils.getPathForFile(file),
});
