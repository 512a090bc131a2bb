/*
 * Stands in for Electron's app object and steers the program from start to exit. Starting runs
 * once behind a shared promise: it launches Chromium, prepares foreign pages and downloads, and
 * then emits "ready". Ending goes through stages that listeners can stop, "before-quit" and
 * "will-quit", with the closing of the windows between them; after that, exit can't be called off.
 * Closing the last window leads to the same path unless a listener for "window-all-closed" decides
 * otherwise.
 */
import { EventEmitter } from 'node:events';
import { existsSync, mkdirSync } from 'node:fs';
import { homedir, tmpdir } from 'node:os';
import { isAbsolute, join } from 'node:path';
import { appendSwitch } from './chromium/chromium';
import { trackDownloads } from './chromium/downloads';
import { handleForeignPages } from './chromium/foreign-pages';
import { startControl } from './control-server';
import { programFolder, programName, programVersion } from './program';
import { isStarted, runtime, startRuntime } from './runtime';
import { shellEvent } from './shell-event';
import { acquireInstanceLock } from './system/single-instance';
import { BrowserWindow, windowEvents } from './windows/browser-window';

class App extends EventEmitter {
  readonly isPackaged = false;
  readonly commandLine = {
    appendSwitch,
    appendArgument: () => {},
    hasSwitch: (name: string) =>
      process.argv.some((value) => value === `--${name}` || value.startsWith(`--${name}=`)),
    // For "lang", the 3 added to the length covers the two dashes and the equals sign, so
    // "--lang=de" gives "de". A switch without a value gives an empty string, like a missing one.
    getSwitchValue: (name: string) =>
      process.argv.find((value) => value.startsWith(`--${name}=`))?.slice(name.length + 3) ?? '',
  };

  #name = programName;
  readonly #paths = new Map([
    ['home', homedir()],
    ['appData', process.env.XDG_CONFIG_HOME ?? join(homedir(), '.config')],
    ['temp', tmpdir()],
    ['exe', process.execPath],
    ...['Desktop', 'Documents', 'Downloads', 'Music', 'Pictures', 'Videos'].map(
      (name) => [name.toLowerCase(), join(homedir(), name)] as const,
    ),
  ]);
  #starting: Promise<void> | undefined;
  #hasLock = false;
  /**
   * Can go back to false when a window or a listener stops the quit, while `#exiting` is final.
   */
  #quitting = false;
  #exiting = false;

  constructor() {
    super();
    windowEvents.on('closed', () => this.#windowClosed());
    // Deferred, so that code running right after the import can still set the name or paths before
    // `#start` reads them.
    setImmediate(() => {
      if (!this.#exiting)
        this.whenReady().catch((error: unknown) => {
          console.error('The stand-in for Electron could not start:', error);
          process.exit(1);
        });
    });
    for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const)
      process.on(signal, () => (this.#quitting ? this.exit(1) : this.quit()));
  }

  getName() {
    return this.#name;
  }

  setName(name: string) {
    this.#name = name;
  }

  get name() {
    return this.#name;
  }

  getVersion() {
    return programVersion;
  }

  getAppPath() {
    return programFolder;
  }

  getLocale() {
    // "de_DE.UTF-8" becomes "de-DE"; "C" doesn't match and gives "en-US".
    return /^[a-z]{2}(_[A-Z]{2})?/.exec(process.env.LANG ?? '')?.[0].replace('_', '-') ?? 'en-US';
  }

  getPreferredSystemLanguages() {
    const { LANGUAGE, LC_ALL, LC_MESSAGES, LANG = '' } = process.env;
    // An empty variable counts as unset, hence no `??`. "de_AT:en" gives "de-AT" and "en"; names
    // that don't match are dropped, so the list can be empty.
    const names = (LANGUAGE || LC_ALL || LC_MESSAGES || LANG).split(':');
    return names.flatMap(
      (name) => /^[a-z]{2,3}(_[A-Z]{2})?/.exec(name)?.[0].replace('_', '-') ?? [],
    );
  }

  getPath(name: string): string {
    const path = this.#paths.get(name);
    if (path) return path;
    // Worked out on each call, so it follows `setName` until `setPath` stores a fixed path.
    if (name === 'userData' || name === 'sessionData')
      return join(this.getPath('appData'), this.#name);
    throw new Error(`Failed to get '${name}' path`);
  }

  setPath(name: string, path: string) {
    if (!isAbsolute(path)) throw new Error('Path must be absolute');
    if (!existsSync(path)) throw new Error('Failed to set path');
    this.#paths.set(name, path);
  }

  whenReady(): Promise<void> {
    this.#starting ??= this.#start();
    return this.#starting;
  }

  isReady() {
    return isStarted();
  }

  async #start() {
    const userData = this.getPath('userData');
    mkdirSync(userData, { recursive: true });
    const control = process.env.STANDIN_CONTROL;
    const { process: chromium } = await startRuntime(userData, control !== undefined);
    chromium.once('exit', () => {
      if (!this.#exiting) {
        console.error('Chromium has ended, and the program with it');
        process.exit(1);
      }
    });
    handleForeignPages();
    await trackDownloads(join(userData, 'incoming'));
    if (control) await startControl(control, userData);
    // Emitted a turn later, so whoever awaits `whenReady` goes on first, and an error in a
    // listener doesn't reject the start.
    setImmediate(() => this.emit('ready', shellEvent({}), {}));
  }

  requestSingleInstanceLock(additionalData?: Record<PropertyKey, unknown>): boolean {
    const userData = this.getPath('userData');
    mkdirSync(userData, { recursive: true });
    this.#hasLock ||= acquireInstanceLock(userData, additionalData ?? null, (launch) => {
      const { argv, workingDirectory } = launch;
      this.emit('second-instance', shellEvent({}), argv, workingDirectory, launch.additionalData);
    });
    return this.#hasLock;
  }

  hasSingleInstanceLock() {
    return this.#hasLock;
  }

  /** Tries to close every window. If one prevents it, the quit is cancelled. */
  quit() {
    if (this.#exiting) return;
    const event = shellEvent({});
    this.emit('before-quit', event);
    if (event.defaultPrevented) return;
    // Set before the loop, so that the last window's closing doesn't make `#windowClosed` begin a
    // second quit.
    this.#quitting = true;
    for (const window of BrowserWindow.getAllWindows()) window.close();
    if (BrowserWindow.getAllWindows().length) this.#quitting = false;
    else this.#finish();
  }

  #windowClosed() {
    if (this.#quitting || this.#exiting || BrowserWindow.getAllWindows().length) return;
    if (this.listenerCount('window-all-closed')) this.emit('window-all-closed');
    else this.quit();
  }

  #finish() {
    const event = shellEvent({});
    this.emit('will-quit', event);
    if (event.defaultPrevented) this.#quitting = false;
    else this.exit(0);
  }

  exit(code = 0) {
    if (this.#exiting) return;
    // Set first: the listener in `#start` then takes Chromium's end as expected, and a repeated
    // call returns at once.
    this.#exiting = true;
    this.emit('quit', shellEvent({}), code);
    if (!isStarted()) process.exit(code);
    const { process: chromium, devTools } = runtime();
    // Chromium flushes page storage before it exits.
    chromium.once('exit', () => process.exit(code));
    devTools.send('Browser.close').catch(() => {});
    // Ends the program even if Chromium hasn't exited after three seconds.
    setTimeout(() => process.exit(code), 3000);
  }

  relaunch() {
    throw new Error('The stand-in cannot start the program again');
  }

  focus() {
    BrowserWindow.getAllWindows()[0]?.focus();
  }
}

export const app = new App();
