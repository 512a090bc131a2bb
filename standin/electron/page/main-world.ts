// Runs in the page's own world before its scripts: puts there what the preload script exposes, and makes those
// functions of the browser that Electron leaves to the program ask it.
import type { Permission, Setup } from './protocol';
import { type Guarded, type ShellForPage, shellName } from './shell-for-page';
import { joinWorlds } from './worlds';

declare const setup: Setup;

/** Inner frames get neither microphone nor screen nor clipboard, or a page could use theirs. */
const refuseAll: Guarded = {
  mayUse: async () => false,
  chooseDisplay: async () => ({ name: 'NotAllowedError', message: 'Permission denied' }),
};

if (window !== top) askBeforeUse(refuseAll);
else
  joinWorlds(`${setup.events}-preload`, `${setup.events}-page`, (name, value) => {
    if (name === shellName) askProgram(value as ShellForPage);
    else
      Object.defineProperty(window, name, {
        value: deepFreeze(value),
        writable: false,
        configurable: false,
        enumerable: true,
      });
  });

function deepFreeze(value: unknown): unknown {
  if (value === null || typeof value !== 'object') return value;
  Object.values(value).forEach(deepFreeze);
  return Object.freeze(value);
}

function askProgram(shell: ShellForPage) {
  // Pages from the web really open theirs, so that the two can talk; the program is asked then.
  if (location.hostname.endsWith('.localhost')) askBeforeWindows(shell);
  window.alert = (text: unknown = '') => void shell.askInBox('alert', String(text));
  window.confirm = (text: unknown = '') => shell.askInBox('confirm', String(text));
  askBeforeUse(shell);
}

function askBeforeUse(shell: Guarded) {
  if (!isSecureContext) return;
  askBeforeMedia(shell);
  askBeforeClipboard(shell);
}

function askBeforeWindows({ openWindow }: ShellForPage) {
  window.open = (url = 'about:blank') => {
    openWindow(String(new URL(url, location.href)));
    return null;
  };
  for (const type of ['click', 'auxclick'] as const)
    addEventListener(type, (event) => {
      const link = event.target instanceof Element && event.target.closest('a[href]');
      if (!(link instanceof HTMLAnchorElement) || link.download || event.defaultPrevented) return;
      const aside = event.button === 1 || event.ctrlKey || event.shiftKey;
      if (!aside && link.target !== '_blank') return;
      event.preventDefault();
      openWindow(link.href);
    });
}

function askBeforeMedia({ mayUse, chooseDisplay }: Guarded) {
  const devices = MediaDevices.prototype;
  const { getUserMedia, getDisplayMedia } = devices;

  devices.getUserMedia = async function (constraints = {}) {
    const types = (['audio', 'video'] as const).filter((type) => constraints[type]);
    if (types.length && !(await mayUse('media', types))) throw denied();
    return getUserMedia.call(this, constraints);
  };

  devices.getDisplayMedia = async function (options = {}) {
    const choice = await chooseDisplay();
    if (typeof choice === 'object') throw new DOMException(choice.message, choice.name);
    const video = typeof options.video === 'object' ? options.video : {};
    const forWindow = {
      video: { ...video, displaySurface: 'window' },
      monitorTypeSurfaces: 'exclude',
    };
    const stream = await getDisplayMedia.call(this, {
      ...options,
      ...(choice === 'window' ? forWindow : { video }),
    });
    // Chromium's own question, which it has answered itself, is still on the screen.
    await new Promise((resolve) => setTimeout(resolve, 500));
    return stream;
  };
}

function askBeforeClipboard({ mayUse }: Pick<ShellForPage, 'mayUse'>) {
  const guard = <A extends unknown[], R>(
    permission: Permission,
    use: (this: Clipboard, ...values: A) => Promise<R>,
  ) =>
    async function (this: Clipboard, ...values: A): Promise<R> {
      if (!(await mayUse(permission, []))) throw denied();
      return use.apply(this, values);
    };
  const { read, readText, write, writeText } = Clipboard.prototype;
  Object.assign(Clipboard.prototype, {
    read: guard('clipboard-read', read),
    readText: guard('clipboard-read', readText),
    write: guard('clipboard-sanitized-write', write),
    writeText: guard('clipboard-sanitized-write', writeText),
  });
}

const denied = () => new DOMException('Permission denied', 'NotAllowedError');
