/*
 * Builds the object that a page gets as `desktopApi`, from the local members and those entries of
 * the channel table that list its kind of page. The kind of channel decides the form of a member:
 * a request awaits a reply, a one-way call only sends, and an event becomes a subscription that
 * returns its own remover.
 */
import { type IpcRendererEvent, contextBridge, ipcRenderer, webFrame, webUtils } from 'electron';
import { type PageKind, type Reply, cancelRequest, pageListens, pageLoaded } from '#bridge/channel';
import { type LocalApi, channels } from '#bridge/channels';

type Callback = (...values: unknown[]) => void;

/** Members that need no channel. */
const localMembers: LocalApi = {
  cancelRequest: (id) => ipcRenderer.send(cancelRequest, id),
  setZoomFactor: (factor) => webFrame.setZoomFactor(factor),
  getZoomFactor: () => webFrame.getZoomFactor(),
  getFilePath(file) {
    if (!(file instanceof File)) {
      console.log('[getFilePath] not a file');
      return null;
    }
    // The path is empty for a `File` that a script made, whereas null above means that the value
    // was no `File`.
    const path = webUtils.getPathForFile(file);
    console.log(`[getFilePath] ${file.name}: ${path || 'not on disk'}`);
    return path;
  },
};

/** Installs `desktopApi` with the members that this kind of page may use. */
export function exposeDesktopApi(kind: PageKind): void {
  // Pages show this as their 100 %.
  webFrame.setZoomFactor(0.9);
  ipcRenderer.send(pageLoaded);
  const api: Record<string, unknown> = { ...localMembers };
  for (const [member, channel] of Object.entries(channels)) {
    if (!channel.pages.includes(kind)) continue;
    if (channel.kind === 'request' || channel.kind === 'long-request') {
      api[member] = request(channel.name);
    }
    if (channel.kind === 'one-way') {
      api[member] = (...values: unknown[]) => ipcRenderer.send(channel.name, ...values);
    }
    if (channel.kind === 'event') api[member] = subscription(member, channel.name);
  }
  contextBridge.exposeInMainWorld('desktopApi', api);
}

function request(channel: string) {
  return async (...values: unknown[]) => {
    const reply = (await ipcRenderer.invoke(channel, ...values)) as Reply;
    // Failures arrive as data and are thrown here, since Electron would put its own words before
    // the message of an error thrown in a handler.
    if ('failure' in reply) throw new Error(reply.failure);
    return reply.value;
  };
}

function subscription(member: string, channel: string) {
  const listeners = new Set<object>();
  return (callback: Callback) => {
    // Each call makes its own wrapper, so a callback subscribed twice runs twice per event, and
    // each remover takes away just one.
    const listener = (_event: IpcRendererEvent, ...values: unknown[]) => callback(...values);
    ipcRenderer.on(channel, listener);
    listeners.add(listener);
    // The main process hears only of the first listener and of the last one's removal: with two
    // listeners, removing one sends nothing.
    if (listeners.size === 1) ipcRenderer.send(pageListens, member, true);
    return () => {
      // A second call of the same remover stops here, or it could report the end of listening
      // twice.
      if (!listeners.delete(listener)) return;
      ipcRenderer.removeListener(channel, listener);
      if (listeners.size === 0) ipcRenderer.send(pageListens, member, false);
    };
  };
}
