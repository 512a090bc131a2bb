/**
 * Runs the built program in real windows, on its own virtual display and with an empty user-data folder, so that
 * test files can run in parallel. Most journeys start it through `fixture.ts`.
 *
 *   const program = await startProgram();
 *   const page = await program.page();
 *   await program.click(page.getByRole('button', { name: 'Export' }));
 *   await (await program.dialog()).answer('/tmp/guide.pdf');
 *   await program.stop();
 *
 * Clicks, keys and close requests come from outside the program, through the X server. Use Playwright's pages only
 * to inspect: its own clicks would reach a button that is covered. Native dialogs, the tray and what the program
 * opens externally are controlled here too.
 */
import { execFile } from 'node:child_process';
import { once } from 'node:events';
import { mkdirSync, mkdtempSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { promisify } from 'node:util';
import { type Browser, type Locator, type Page, chromium } from 'playwright-core';
import type { Point } from '#model/geometry';
import { spawnBound, startVirtualDisplay } from '#scripts/display.mjs';
import {
  type Control,
  type Remote,
  type ShownWindow,
  connectControl,
} from '#standin/electron/control';
import { poll } from '#standin/electron/poll';

const run = promisify(execFile);

export interface ProgramOptions {
  /** Command-line arguments, such as a guide file. */
  readonly args?: readonly string[];
  readonly env?: NodeJS.ProcessEnv;
  /** The display's size, such as "3840x2160". */
  readonly screen?: string;
  /** Repoints the program's desktop script, for tests of the shell. */
  readonly script?: string;
}

export interface NativeDialog {
  readonly kind: string;
  readonly title: string;
  readonly message: string;
  readonly buttons: readonly string[];
  /** A file dialog's default path. */
  readonly path: string;
  /** The label of a button, or the paths of files; null cancels. */
  answer(answer: string | readonly string[] | null): Promise<void>;
}

export interface ClickOptions {
  readonly button?: 'left' | 'middle' | 'right';
  readonly times?: number;
  /** How long the button stays down, in milliseconds. */
  readonly hold?: number;
}

const buttons = { left: '1', middle: '2', right: '3' };

/**
 * Commands for `xdotool` between two clicks. Chromium takes two presses with the same timestamp for one. The X server
 * stamps them when it gets to them, so it has to answer in between.
 */
export const nextClick = ['getmouselocation', 'sleep', '0.01'];

export async function startProgram(options: ProgramOptions = {}): Promise<Program> {
  const display = await startVirtualDisplay(options.screen);
  const folder = mkdtempSync(join(tmpdir(), 'veldo-'));
  const program = new Program(options, folder, display);
  try {
    await program.start();
    return program;
  } catch (cause) {
    await program.stop();
    throw new Error(`The program did not start. Its output:\n${program.output}`, { cause });
  }
}

export class Program {
  /** Everything that the program has printed. */
  output = '';
  /** Survives a restart. */
  readonly userData: string;
  readonly display: string;

  #process: ReturnType<typeof spawnBound> | undefined;
  #control: Remote<Control> | undefined;
  #browser: Browser | undefined;

  constructor(
    private readonly options: ProgramOptions,
    private readonly folder: string,
    private readonly screen: { readonly name: string; readonly stop: () => void },
  ) {
    this.userData = join(folder, 'data');
    this.display = screen.name;
  }

  /** Starts the program and waits until a window is visible. */
  async start(): Promise<void> {
    const socket = join(this.folder, 'control');
    const child = this.#spawn(this.options.args ?? [], { STANDIN_CONTROL: socket });
    this.#process = child;
    for (const stream of [child.stdout, child.stderr])
      stream?.on('data', (text) => {
        this.output += String(text);
      });
    this.#control = await poll('the program', () => {
      const end = child.exitCode ?? child.signalCode;
      if (end !== null) throw new Error(`It exited with ${end}`);
      return connectControl(socket).catch(() => undefined);
    });
    await poll('a window', async () => (await this.windows()).find((window) => window.visible));
  }

  #spawn(args: readonly string[], env: NodeJS.ProcessEnv, cwd?: string) {
    const { script = 'out/desktop/main.js' } = this.options;
    const root = process.cwd();
    const command = ['-r', join(root, 'out/standin/register.js'), join(root, script), ...args];
    return spawnBound(process.execPath, command, {
      stdio: ['ignore', 'pipe', 'pipe'],
      cwd,
      env: {
        ...process.env,
        ...this.options.env,
        DISPLAY: this.display,
        VELDO_USER_DATA: this.userData,
        // Its trash is there, not in the developer's own.
        XDG_DATA_HOME: this.userData,
        ...env,
      },
    });
  }

  /** The id of the desktop process. */
  get pid(): number | undefined {
    return this.#process?.pid;
  }

  get control(): Remote<Control> {
    if (!this.#control) throw new Error('The program is not running');
    return this.#control;
  }

  // Inspection

  /** The oldest window first, which is the main window. */
  windows(): Promise<ShownWindow[]> {
    return this.control.windows();
  }

  /** The page of the oldest window whose URL contains a text; waits for one. For inspection only. */
  async page(address = ''): Promise<Page> {
    this.#browser ??= await this.#attach();
    const [context] = this.#browser.contexts();
    return poll(`a page "${address}"`, async () => {
      const shown = await this.control.windows();
      const wanted = shown.find(({ url }) => url && url.includes(address));
      for (const page of wanted ? (context?.pages() ?? []) : [])
        if ((await targetOf(page)) === wanted?.target) return page;
      return undefined;
    });
  }

  /** Needed after a page has crashed: for Playwright it stays dead when the program reloads it. */
  async reattach(): Promise<void> {
    await this.#browser?.close();
    this.#browser = undefined;
  }

  async #attach(): Promise<Browser> {
    const browser = await chromium.connectOverCDP(await this.control.debuggingAddress(), {
      // Playwright would intercept the program's downloads, among other things.
      noDefaults: true,
    });
    // Without a listener Playwright dismisses every dialog of a page, including beforeunload.
    for (const context of browser.contexts()) context.on('dialog', () => {});
    return browser;
  }

  /** Saves a picture of one window, or of the whole screen. */
  async screenshot(file: string, window?: ShownWindow): Promise<void> {
    mkdirSync(dirname(file), { recursive: true });
    await this.run('import', '-window', String(window?.xid ?? 'root'), file);
  }

  // User input

  /**
   * Clicks an element's centre, once it has stopped moving and nothing covers it. Like a person, it presses only
   * when the pointer has arrived: the page cannot know that its window is not yet shown, or lies under another.
   */
  async click(target: Locator, options: ClickOptions = {}): Promise<void> {
    // One process moves and presses: on a busy machine, a button can move away while a second one starts.
    const pointer = run('xdotool', ['-'], { env: { ...process.env, DISPLAY: this.display } });
    const { stdin, stdout } = pointer.child;
    try {
      const place = await poll(`the pointer to reach ${target}`, async () => {
        const { x, y } = await this.placeOf(target);
        // A move to where the pointer already is would send no event.
        stdin?.write(`mousemove ${x + 1} ${y} mousemove ${x} ${y} getmouselocation\n`);
        await Promise.race([stdout && once(stdout, 'data'), pointer]);
        return (await target.evaluate(isUnderPointer)) ? { x, y } : undefined;
      });
      stdin?.write(`${clickCommands(place, options).join(' ')}\n`);
    } finally {
      stdin?.end();
    }
    await pointer;
  }

  async clickAt(x: number, y: number, options: ClickOptions = {}): Promise<void> {
    await this.run('xdotool', ...clickCommands({ x, y }, options));
  }

  /** Presses at the first point, moves through the others and releases at the last. */
  async drag(...points: readonly { readonly x: number; readonly y: number }[]): Promise<void> {
    const moves = points.map(({ x, y }) => ['mousemove', String(x), String(y), 'sleep', '0.05']);
    const [first = [], ...others] = moves;
    await this.run('xdotool', ...first, 'mousedown', '1', ...others.flat(), 'mouseup', '1');
  }

  /** Drops files on an element, as from a file manager. No tool can do that from outside, so the browser does. */
  async drop(target: Locator, ...files: readonly string[]): Promise<void> {
    const page = target.page();
    const point = await this.#restingPoint(target);
    // DevTools takes CSS pixels.
    const zoom = await page.evaluate(() => devicePixelRatio);
    const [x, y] = [point.x / zoom, point.y / zoom];
    const session = await page.context().newCDPSession(page);
    const data = { items: [], files: [...files], dragOperationsMask: 1 };
    for (const type of ['dragEnter', 'dragOver', 'drop'] as const)
      await session.send('Input.dispatchDragEvent', { type, x, y, data });
    await session.detach();
  }

  /** Types into the focused element. */
  async type(text: string): Promise<void> {
    await this.run('xdotool', 'type', '--delay', '8', '--', text);
  }

  /** Presses keys by their X11 names, such as "ctrl+s", "Return" or "Escape". */
  async press(...keys: readonly string[]): Promise<void> {
    await this.run('xdotool', 'key', '--delay', '20', ...keys);
  }

  /** The screen position of an element's centre. */
  async placeOf(target: Locator): Promise<{ x: number; y: number }> {
    const page = target.page();
    const targetId = await targetOf(page);
    const window = (await this.control.windows()).find((shown) => shown.target === targetId);
    if (!window) throw new Error('The window of this element has closed');
    const inPage = await this.#pointInPage(target);
    const { x, y } = window.bounds;
    return { x: Math.round(x + inPage.x), y: Math.round(y + inPage.y) };
  }

  /** Waits until the element no longer moves, since the editor scrolls to a new step. */
  async #restingPoint(target: Locator): Promise<{ x: number; y: number }> {
    let last = await this.#pointInPage(target);
    return poll(`${target} to rest`, async () => {
      await sleep(100);
      const point = await this.#pointInPage(target);
      const isResting = point.x === last.x && point.y === last.y;
      last = point;
      return isResting ? point : undefined;
    });
  }

  #pointInPage(target: Locator): Promise<{ x: number; y: number }> {
    return poll(
      `a clickable point: ${target}`,
      async () =>
        (await target.evaluate(clickablePoint, undefined, { timeout: 10_000 })) ?? undefined,
    );
  }

  /** Asks a window to close, as the window manager or the task bar does. */
  async closeWindow(address = ''): Promise<void> {
    const window = (await this.windows()).find(({ url }) => url.includes(address));
    if (!window) throw new Error(`No window "${address}" is open`);
    await this.run('wmctrl', '-i', '-c', String(window.xid));
  }

  // Native UI

  /** Waits for a message box, an alert, or a file dialog, including that of a file input. */
  async dialog(): Promise<NativeDialog> {
    const open = await poll('a dialog', async () => (await this.control.openDialogs())[0]);
    const answer: NativeDialog['answer'] = (given) => {
      if (given === null) return this.control.answerDialog(open.id, null);
      if (typeof given !== 'string') return this.control.answerDialog(open.id, given);
      if (!open.buttons.length) return this.control.answerDialog(open.id, [given]);
      const button = open.buttons.indexOf(given);
      if (button < 0) throw new Error(`No button "${given}" among: ${open.buttons.join(', ')}`);
      return this.control.answerDialog(open.id, button);
    };
    return { ...open, answer };
  }

  trayLabels(): Promise<string[]> {
    return this.control.trayLabels();
  }

  /** Chooses an entry of the tray's menu. */
  chooseInTray(...labels: readonly string[]): Promise<void> {
    return this.control.chooseInTray(labels);
  }

  /** Chooses an entry of the program's menu bar, such as "File", "Quit". */
  chooseInMenu(...labels: readonly string[]): Promise<void> {
    return this.control.chooseInMenu(labels);
  }

  /** URLs, files and folders that the program asked the OS to open. */
  async opened(): Promise<string[]> {
    return (await this.control.handedOver()).map(({ target }) => target);
  }

  /** Waits for a window of any program by its title or class, such as "zenity". */
  async waitForWindow(name: string): Promise<void> {
    // The search fails if any window closes in the meantime.
    const search = () =>
      this.run('xdotool', 'search', '--sync', '--onlyvisible', name).catch(() => undefined);
    await poll(`a window "${name}"`, search);
  }

  // Lifecycle

  /** Starts a second instance and waits until it exits. */
  async startSecondCopy(args: readonly string[] = [], cwd?: string): Promise<void> {
    const copy = this.#spawn(args, {}, cwd);
    let output = '';
    copy.stderr?.on('data', (text) => {
      output += String(text);
    });
    const code = await new Promise((resolve) => copy.once('exit', resolve));
    if (code !== 0) throw new Error(`The second instance exited with code ${code}:\n${output}`);
  }

  /** Kills the program and restarts it on the same data, as after a power cut. */
  async killAndRestart(): Promise<void> {
    await this.#kill();
    await this.start();
  }

  /** Waits until the program exits, and returns its exit code. */
  async ended(): Promise<number | null> {
    return poll('the program to exit', () =>
      this.#process?.exitCode === null ? undefined : (this.#process?.exitCode ?? null),
    );
  }

  async stop(): Promise<void> {
    await this.#kill();
    this.screen.stop();
    // The browser outlives the program for a moment, and may still be writing.
    await poll('the folder of the program to be removed', () =>
      rm(this.folder, { recursive: true, force: true }).then(
        () => true,
        () => undefined,
      ),
    );
  }

  async #kill(): Promise<void> {
    const child = this.#process;
    // The connection is already lost if the program has exited.
    await this.#browser?.close().catch(() => undefined);
    this.#browser = undefined;
    this.#control = undefined;
    if (!child || child.exitCode !== null || child.signalCode !== null) return;
    const exited = new Promise((resolve) => child.once('exit', resolve));
    child.kill('SIGKILL');
    await exited;
  }

  /** Runs a command such as xrandr or xclip on the program's display, and returns its output. */
  async run(command: string, ...values: readonly string[]): Promise<string> {
    const env = { ...process.env, DISPLAY: this.display };
    return (await run(command, values, { env })).stdout;
  }
}

function clickCommands(
  { x, y }: Point,
  { button = 'left', times = 1, hold = 0 }: ClickOptions,
): string[] {
  const press = ['mousedown', buttons[button], 'sleep', String(hold / 1000)];
  const click = [...press, 'mouseup', buttons[button]];
  const again = [...nextClick, ...click];
  const clicks = [...click, ...Array.from({ length: times - 1 }, () => again).flat()];
  return ['mousemove', String(x), String(y), ...clicks];
}

async function targetOf(page: Page): Promise<string> {
  const session = await page.context().newCDPSession(page);
  const { targetInfo } = await session.send('Target.getTargetInfo');
  await session.detach();
  return targetInfo.targetId;
}

/** Runs in the page: an element's centre in screen pixels, or null while a click would miss it. */
async function clickablePoint(element: Element): Promise<{ x: number; y: number } | null> {
  element.scrollIntoView({ block: 'nearest', inline: 'nearest' });
  const before = element.getBoundingClientRect();
  await new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)));
  const now = element.getBoundingClientRect();
  if (before.x !== now.x || before.y !== now.y || !now.width || !now.height) return null;
  const x = now.x + now.width / 2;
  const y = now.y + now.height / 2;
  const hit = element.ownerDocument.elementFromPoint(x, y);
  const label = hit?.closest('label');
  if (!element.contains(hit) && label?.control !== element) return null;
  return { x: x * devicePixelRatio, y: y * devicePixelRatio };
}

/** Runs in the page, which handles a move of the pointer with its next frame. */
async function isUnderPointer(element: Element): Promise<boolean> {
  await new Promise((resolve) => requestAnimationFrame(resolve));
  // In a page without a doctype, a bare `:hover` matches only links.
  return element.matches(':is(:hover)');
}
