// Runs in the isolated world before the preload script, and provides the modules that it may require.
import type { IpcRenderer, IpcRendererEvent } from 'electron';
import { getPathForFile, heldFiles, knowFiles, watchFiles } from './file-paths';
import { ask, showBlockingDialog, onEvent, post, receive, request } from './messages';
import type { KnownFile, Setup, ToPage } from './protocol';
import { type ShellForPage, shellName } from './shell-for-page';
import { emulateElectronWindow } from './window-behaviour';
import { joinWorlds } from './worlds';

declare const setup: Setup;

type Listener = (event: IpcRendererEvent, ...values: unknown[]) => void;

/**
 * The main world joins with the same two names in reverse, so what one side sends is what the
 * other listens for. It exposes nothing in this direction, hence the empty callback.
 */
const page = joinWorlds(`${setup.events}-page`, `${setup.events}-preload`, () => {});
/**
 * The arrays are replaced, not changed in place. If the second of three listeners removes itself
 * during an event, the loop goes on over the old array and still reaches the third.
 */
const listeners = new Map<string, readonly Listener[]>();

const ipcRenderer = {
  send: (channel: string, ...values: unknown[]) => post('send', channel, values),
  invoke: (channel: string, ...values: unknown[]) => request('invoke', channel, values),
  on(channel: string, listener: Listener) {
    listeners.set(channel, [...(listeners.get(channel) ?? []), listener]);
    return ipcRenderer;
  },
  once(channel: string, listener: Listener) {
    const once: Listener = (...values) => {
      ipcRenderer.removeListener(channel, once);
      listener(...values);
    };
    return ipcRenderer.on(channel, once);
  },
  removeListener(channel: string, listener: Listener) {
    const present = listeners.get(channel) ?? [];
    // A listener added twice loses only its latest registration. For an unknown one the index is
    // -1, and the filter keeps everything.
    const at = present.lastIndexOf(listener);
    listeners.set(
      channel,
      present.filter((_, index) => index !== at),
    );
    return ipcRenderer;
  },
  off: (channel: string, listener: Listener) => ipcRenderer.removeListener(channel, listener),
  removeAllListeners(channel: string) {
    listeners.delete(channel);
    return ipcRenderer;
  },
};

onEvent((channel, values) => {
  const event = { sender: ipcRenderer as unknown as IpcRenderer, ports: [] } as unknown;
  for (const listener of listeners.get(channel) ?? [])
    listener(event as IpcRendererEvent, ...values);
});

/**
 * Kept here because getZoomFactor must answer synchronously, without asking the desktop process.
 */
let { zoom } = setup;
const webFrame = {
  getZoomFactor: () => zoom,
  setZoomFactor(factor: number) {
    zoom = factor;
    void ask('setZoom', factor);
  },
};

const contextBridge = {
  exposeInMainWorld: (name: string, api: unknown) => page.expose(name, api),
};

const modules: Readonly<Record<string, unknown>> = {
  electron: { ipcRenderer, webFrame, contextBridge, webUtils: { getPathForFile } },
};

/** Chromium's transient activation lasts 5 seconds after a click or key press. */
const gestureDurationMs = 5000;
/**
 * Before the first gesture the elapsed time is infinite, so screen capture is refused.
 */
let lastGesture = -Infinity;
const noteGesture = () => {
  lastGesture = performance.now();
};
for (const type of ['mousedown', 'pointerup', 'keydown', 'touchend'])
  addEventListener(type, (event) => event.isTrusted && noteGesture(), true);

const shell: ShellForPage = {
  openWindow: (url) => void ask('openWindow', url),
  showBlockingDialog,
  mayUse: (permission, mediaTypes) => ask('mayUse', permission, mediaTypes),
  async chooseDisplay() {
    // After a gesture at 1000 ms, a call at 5900 ms passes and one at 6000 ms does not. The error
    // is returned as a plain object because a rejection would cross between the worlds with its
    // message only, losing the name that the page's DOMException needs.
    if (performance.now() - lastGesture < gestureDurationMs) return ask('chooseDisplay');
    const message = 'getDisplayMedia() requires transient activation (user gesture).';
    return { name: 'InvalidStateError', message };
  },
};
// The main world must have joined by now, since an event without a listener is lost.
page.expose(shellName, shell);

/** Called by the desktop process in this world; `require` is for the preload script. */
const forDesktop = {
  heldFiles,
  noteGesture,
  knowFiles: (text: string) => knowFiles(JSON.parse(text) as KnownFile[]),
  receive: (text: string) => receive(JSON.parse(text) as ToPage),
  require(name: string) {
    if (name in modules) return modules[name];
    throw new Error(`module not found: ${name}`);
  },
};
Object.assign(globalThis, { forDesktop });

void ask('begin', location.href);
// Registered before the preload script runs, so these capturing listeners come ahead of that
// script's own and can hold back a file event until its paths are known.
watchFiles();
emulateElectronWindow();
