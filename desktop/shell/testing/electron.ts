// A minimal Electron mock for unit tests, which records the calls of the desktop process.
import { EventEmitter } from 'node:events';

/** An event that supports `preventDefault`. */
export class Preventable {
  prevented = false;
  preventDefault() {
    this.prevented = true;
  }
}

class App extends EventEmitter {
  readonly isPackaged = false;
  /**
   * Whether a quit went through. Once true it stays true, even if a later `quit` is prevented.
   */
  ended = false;

  quit() {
    const event = new Preventable();
    // Listeners run before `emit` returns, so the next line already sees whether one of them
    // prevented the quit.
    this.emit('before-quit', event);
    this.ended ||= !event.prevented;
  }
}
export const app = new App();

export class WebContents extends EventEmitter {
  url = 'app://main/index.html';
  /** Whether its messages come from a frame inside the page. */
  isFrame = false;
  /**
   * One array per `send`, holding its arguments in order.
   */
  readonly sent: unknown[][] = [];

  /** A hung page ignores reloads. */
  hangs = false;
  reloads = 0;
  reload() {
    if (!this.hangs) this.reloads++;
  }
  /** The event comes before the page can load again. */
  forcefullyCrashRenderer() {
    // Listeners run while `hangs` still has its old value, so a reload made directly in one is not
    // counted for a hung page.
    this.emit('render-process-gone', {}, { reason: 'crashed' });
    this.hangs = false;
  }
  send(...message: unknown[]) {
    this.sent.push(message);
  }
  /**
   * Holds the handler that the app sets, so that a test can call it as if the page had opened a
   * window.
   */
  openWindow: (details: { url: string }) => unknown = () => undefined;
  setWindowOpenHandler(handler: typeof this.openWindow) {
    this.openWindow = handler;
  }

  /** Sends a one-way message from the page, as the preload script does. */
  tell(channel: string, ...values: unknown[]) {
    ipcMain.emit(channel, this.event(), ...values);
  }
  /** Sends a request from the page and returns the response. */
  ask(channel: string, ...values: unknown[]) {
    // Gives undefined if no handler is registered for the channel, instead of failing as Electron
    // does.
    return ipcMain.handlers.get(channel)?.(this.event(), ...values);
  }
  /**
   * A top frame has the parent null; for a frame inside the page any object will do.
   */
  private event() {
    return { sender: this, senderFrame: { url: this.url, parent: this.isFrame ? {} : null } };
  }
  async executeJavaScript() {}
  /**
   * At a factor of 1, window pixels and CSS pixels are the same.
   */
  getZoomFactor() {
    return 1;
  }
  setZoomFactor() {}
}

export class BrowserWindow extends EventEmitter {
  /**
   * The windows that still exist. Membership is the only record of it: the constructor adds a
   * window, `destroy` removes it, and `isDestroyed` looks here. A window that a test leaves open
   * is still listed in the next one.
   */
  static readonly all = new Set<BrowserWindow>();
  static getAllWindows() {
    return [...BrowserWindow.all];
  }
  static fromWebContents(contents: WebContents) {
    return BrowserWindow.getAllWindows().find((window) => window.webContents === contents) ?? null;
  }
  readonly webContents = new WebContents();

  constructor() {
    super();
    BrowserWindow.all.add(this);
  }
  async loadURL() {}
  show() {}
  focus() {}
  isMinimized() {
    return false;
  }
  isVisible() {
    return true;
  }
  isDestroyed() {
    return !BrowserWindow.all.has(this);
  }
  /**
   * A listener can keep the window open by preventing the event; `destroy` does not ask.
   */
  close() {
    const event = new Preventable();
    this.emit('close', event);
    if (!event.prevented) this.destroy();
  }
  destroy() {
    // `delete` returns false the second time, so "closed" is emitted once however often this is
    // called.
    if (BrowserWindow.all.delete(this)) this.emit('closed');
  }
}

type Listener = (event: unknown, ...values: unknown[]) => unknown;
/**
 * One-way messages travel as events of the emitter, and requests through the map of handlers,
 * which holds one per channel.
 */
export const ipcMain = Object.assign(new EventEmitter(), {
  handlers: new Map<string, Listener>(),
  // A later handler replaces the earlier one, so a test may register again; Electron would throw.
  handle(channel: string, listener: Listener) {
    ipcMain.handlers.set(channel, listener);
  },
});

type Serve = (request: Request) => Response | Promise<Response>;
export const protocol = {
  serve: undefined as Serve | undefined,
  // Keeps the last handler whatever its scheme, for a test to call with a request of its own.
  handle(_scheme: string, serve: Serve) {
    protocol.serve = serve;
  },
};

export const shell = {
  opened: [] as string[],
  // Paths and web addresses go into the same list, in the order of the calls.
  async openPath(path: string) {
    shell.opened.push(path);
    return '';
  },
  async openExternal(address: string) {
    shell.opened.push(address);
  },
  // Succeeds but leaves the file where it is, so `takeName` finds the old name still in use and
  // returns the numbered path.
  async trashItem(_path: string) {},
};

/** The macOS access status per device; an error makes the request fail. */
export const systemPreferences = {
  access: new Map<string, 'granted' | 'denied' | Error>(),
  getMediaAccessStatus: () => 'not-determined',
  // A device without an entry is refused.
  async askForMediaAccess(device: string) {
    const answer = systemPreferences.access.get(device);
    if (answer instanceof Error) throw answer;
    return answer === 'granted';
  },
};

export const screen = {
  getPrimaryDisplay: () => ({ workArea: { x: 0, y: 0, width: 1920, height: 1080 } }),
};

interface MenuEntry {
  readonly label?: string;
  readonly click?: () => void;
}
/**
 * Returns the entries as they are, so that `Tray` can search them by label.
 */
export const Menu = { buildFromTemplate: (entries: readonly MenuEntry[]) => entries };

export class Tray {
  /**
   * Belongs to the class, so it holds the menu that was set last on any tray.
   */
  static entries: readonly MenuEntry[] = [];
  static choose(label: string) {
    Tray.entries.find((entry) => entry.label === label)?.click?.();
  }
  setToolTip() {}
  setContextMenu(entries: readonly MenuEntry[]) {
    Tray.entries = entries;
  }
}
export const clipboard = {};

interface Box {
  readonly message: string;
  readonly buttons: readonly string[];
  readonly signal?: AbortSignal;
}
/** Message boxes stay open until a test answers them or the app aborts them. */
export const dialog = {
  open: new Map<string, (button: string) => void>(),
  owner: undefined as BrowserWindow | undefined,
  showMessageBox(...args: [Box] | [BrowserWindow, Box]) {
    // The owner is optional and comes first; a single argument is the box itself.
    const [owner, { message, buttons, signal }] = args.length === 1 ? [undefined, ...args] : args;
    dialog.owner = owner;
    return new Promise<{ response: number }>((resolve) => {
      const answer = (button: string) => {
        // Removed before the promise resolves, so the code that waits for the answer no longer
        // finds the box open.
        dialog.open.delete(message);
        resolve({ response: buttons.indexOf(button) });
      };
      // The message is the key: a second box with the same text takes the place of the first in
      // the map.
      dialog.open.set(message, answer);
      // An abort counts as the first button, response 0. If the box was answered before, the
      // promise keeps that answer.
      signal?.addEventListener('abort', () => answer(buttons[0] ?? ''));
    });
  },
};
/**
 * `resize` returns the same image, so calls can be chained.
 */
const image = { resize: () => image, setTemplateImage() {} };
export const nativeImage = { createFromPath: () => image };
/**
 * Tests emit the session's events here and add the methods that they need.
 */
export const session = { defaultSession: new EventEmitter() };
