// Runs in the page's main world before its scripts. Installs what the preload script exposes, and patches the
// browser APIs that Electron delegates to the app.
import type { Permission, Setup } from './protocol';
import { type Guarded, type ShellForPage, shellName } from './shell-for-page';
import { joinWorlds } from './worlds';

declare const setup: Setup;

/** Subframes get no microphone, screen or clipboard; otherwise a page could bypass the checks through one. */
const denyAll: Guarded = {
  mayUse: async () => false,
  chooseDisplay: async () => ({ name: 'NotAllowedError', message: 'Permission denied' }),
};

if (window !== top) guardPermissions(denyAll);
else
  joinWorlds(`${setup.events}-preload`, `${setup.events}-page`, (name, value) => {
    if (name === shellName) delegateToApp(value as ShellForPage);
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

function delegateToApp(shell: ShellForPage) {
  // Web pages open real popups so that opener and popup can communicate; the app is asked afterwards.
  if (location.hostname.endsWith('.localhost')) interceptWindowOpen(shell);
  window.alert = (text: unknown = '') => void shell.showBlockingDialog('alert', String(text));
  window.confirm = (text: unknown = '') => shell.showBlockingDialog('confirm', String(text));
  keepFieldOfDialog();
  guardPermissions(shell);
}

/**
 * A file dialog of the browser keeps its field alive, even one that was never in the document. The stand-in's own
 * dialog cannot, so the page does.
 */
function keepFieldOfDialog() {
  const kept: { field?: HTMLInputElement } = {};
  const { click, showPicker } = HTMLInputElement.prototype;
  const keepAnd = (open: () => void) =>
    function (this: HTMLInputElement) {
      if (this.type === 'file') kept.field = this;
      open.call(this);
    };
  Object.assign(HTMLInputElement.prototype, {
    click: keepAnd(click),
    showPicker: keepAnd(showPicker),
  });
}

function guardPermissions(shell: Guarded) {
  if (!isSecureContext) return;
  guardMedia(shell);
  guardClipboard(shell);
}

function interceptWindowOpen({ openWindow }: ShellForPage) {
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

function guardMedia({ mayUse, chooseDisplay }: Guarded) {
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
    // Chromium's auto-accepted picker is still on the screen.
    await new Promise((resolve) => setTimeout(resolve, 500));
    return stream;
  };
}

function guardClipboard({ mayUse }: Pick<ShellForPage, 'mayUse'>) {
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
