/**
 * Starts the built program for a journey, as a person has it: in real windows on a screen of its own, with an
 * empty user-data folder, so that test files run side by side.
 *
 *   const program = await startProgram();
 *   const page = await program.page();
 *   await program.click(page.getByRole('button', { name: 'Export' }));
 *   await (await program.dialog()).answer('/tmp/guide.pdf');
 *   await program.stop();
 *
 * Clicks, keys and the closing of windows come from outside of the program, through the X server. The pages of
 * Playwright are for looking only: a click of its own would reach a button that lies under something else.
 * Native dialogs, the tray and what goes to other programs are answered, chosen and read here.
 */
import { execFile } from 'node:child_process';
import { mkdirSync, mkdtempSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { promisify } from 'node:util';
import { type Browser, type Locator, type Page, chromium } from 'playwright-core';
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
  /** Arguments of the program, such as a guide file. */
  readonly args?: readonly string[];
  readonly env?: NodeJS.ProcessEnv;
  /** Of the screen, such as "3840x2160". */
  readonly screen?: string;
  /** Another desktop script than that of the program; for tests of what the program stands on. */
  readonly script?: string;
}

export interface NativeDialog {
  readonly kind: string;
  readonly title: string;
  readonly message: string;
  readonly buttons: readonly string[];
  /** What a file dialog begins with. */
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

export async function startProgram(options: ProgramOptions = {}): Promise<Program> {
  const display = await startVirtualDisplay(options.screen);
  const folder = mkdtempSync(join(tmpdir(), 'veldo-'));
  const program = new Program(options, folder, display);
  try {
    await program.start();
    return program;
  } catch (cause) {
    await program.stop();
    throw new Error(`The program did not start. It said:\n${program.output}`, { cause });
  }
}

export class Program {
  /** Everything that the program has printed. */
  output = '';
  /** Kept when the program is started again. */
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

  /** Starts the program and waits until a window is there. */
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
      if (end !== null) throw new Error(`It ended with ${end}`);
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
        ...env,
      },
    });
  }

  get control(): Remote<Control> {
    if (!this.#control) throw new Error('The program is not running');
    return this.#control;
  }

  // Looking

  /** The oldest window first, which is the main window. */
  windows(): Promise<ShownWindow[]> {
    return this.control.windows();
  }

  /** The page of the oldest window whose address holds a text, once there is one. For looking only. */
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

  async #attach(): Promise<Browser> {
    const browser = await chromium.connectOverCDP(await this.control.debuggingAddress(), {
      // Playwright would take the program's downloads, among other things.
      noDefaults: true,
    });
    // Without a listener it answers every question of a page, also whether its window may close.
    for (const context of browser.contexts()) context.on('dialog', () => {});
    return browser;
  }

  /** Saves a picture of one window, or of the whole screen. */
  async screenshot(file: string, window?: ShownWindow): Promise<void> {
    mkdirSync(dirname(file), { recursive: true });
    await this.run('import', '-window', String(window?.xid ?? 'root'), file);
  }

  // What a person does

  /** Clicks in the middle of an element, after it has come to rest and nothing covers it any more. */
  async click(target: Locator, options: ClickOptions = {}): Promise<void> {
    const { x, y } = await this.placeOf(target);
    await this.clickAt(x, y, options);
  }

  async clickAt(x: number, y: number, options: ClickOptions = {}): Promise<void> {
    const { button = 'left', times = 1, hold = 0 } = options;
    const press = ['mousedown', buttons[button], 'sleep', String(hold / 1000)];
    const click = [...press, 'mouseup', buttons[button]];
    const clicks = Array.from({ length: times }, () => click).flat();
    await this.run('xdotool', 'mousemove', String(x), String(y), ...clicks);
  }

  /** Presses on one place, moves on to the others and lets go at the last. */
  async drag(...places: readonly { readonly x: number; readonly y: number }[]): Promise<void> {
    const moves = places.map(({ x, y }) => ['mousemove', String(x), String(y), 'sleep', '0.05']);
    const [first = [], ...others] = moves;
    await this.run('xdotool', ...first, 'mousedown', '1', ...others.flat(), 'mouseup', '1');
  }

  /** Drops files on an element, as from a file manager. No tool can do that from outside, so the browser does. */
  async drop(target: Locator, ...files: readonly string[]): Promise<void> {
    const page = target.page();
    const { x, y } = await this.#placeInPage(target);
    const session = await page.context().newCDPSession(page);
    const data = { items: [], files: [...files], dragOperationsMask: 1 };
    for (const type of ['dragEnter', 'dragOver', 'drop'] as const)
      await session.send('Input.dispatchDragEvent', { type, x, y, data });
    await session.detach();
  }

  /** Types into what has the focus. */
  async type(text: string): Promise<void> {
    await this.run('xdotool', 'type', '--delay', '8', '--', text);
  }

  /** Presses keys by their X11 names, such as "ctrl+s", "Return" or "Escape". */
  async press(...keys: readonly string[]): Promise<void> {
    await this.run('xdotool', 'key', '--delay', '20', ...keys);
  }

  /** Where the middle of an element lies on the screen. */
  async placeOf(target: Locator): Promise<{ x: number; y: number }> {
    const page = target.page();
    const targetId = await targetOf(page);
    const window = (await this.control.windows()).find((shown) => shown.target === targetId);
    if (!window) throw new Error('The window of this element has gone');
    const inPage = await this.#placeInPage(target);
    const { x, y } = window.bounds;
    return { x: Math.round(x + inPage.x), y: Math.round(y + inPage.y) };
  }

  #placeInPage(target: Locator): Promise<{ x: number; y: number }> {
    return poll(
      `a place to click on: ${target}`,
      async () => (await target.evaluate(freePlace, undefined, { timeout: 10_000 })) ?? undefined,
    );
  }

  /** Asks a window to close, as the window manager or the task bar does. */
  async closeWindow(address = ''): Promise<void> {
    const window = (await this.windows()).find(({ url }) => url.includes(address));
    if (!window) throw new Error(`No window "${address}" is open`);
    await this.run('wmctrl', '-i', '-c', String(window.xid));
  }

  // What lies outside of the pages

  /** Waits for a message box, an alert, or a dialog for files, also that of a page's own field. */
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

  /** Addresses, files and folders that the program gave to the system to open. */
  async opened(): Promise<string[]> {
    return (await this.control.handedOver()).map(({ target }) => target);
  }

  /** Waits for a window of whatever program by its title or class, such as "zenity". */
  async waitForWindow(name: string): Promise<void> {
    await this.run('xdotool', 'search', '--sync', '--onlyvisible', name);
  }

  // Starting and ending

  /** Starts the program once more while it runs, and waits until that second copy has ended. */
  async startSecondCopy(args: readonly string[] = [], cwd?: string): Promise<void> {
    const copy = this.#spawn(args, {}, cwd);
    let output = '';
    copy.stderr?.on('data', (text) => {
      output += String(text);
    });
    const code = await new Promise((resolve) => copy.once('exit', resolve));
    if (code !== 0) throw new Error(`The second copy ended with code ${code}:\n${output}`);
  }

  /** Kills the program without a warning and starts it again on the same data, as after a power cut. */
  async killAndRestart(): Promise<void> {
    await this.#kill();
    await this.start();
  }

  /** Waits until the program ends by itself, and gives its exit code. */
  async ended(): Promise<number | null> {
    return poll('the program to end', () =>
      this.#process?.exitCode === null ? undefined : (this.#process?.exitCode ?? null),
    );
  }

  async stop(): Promise<void> {
    await this.#kill();
    this.screen.stop();
    // The browser dies a moment later than the program, and still writes.
    await poll('the folder of the program to be removed', () =>
      rm(this.folder, { recursive: true, force: true }).then(
        () => true,
        () => undefined,
      ),
    );
  }

  async #kill(): Promise<void> {
    const child = this.#process;
    await this.#browser?.close().catch(() => {});
    this.#browser = undefined;
    this.#control = undefined;
    if (!child || child.exitCode !== null || child.signalCode !== null) return;
    const gone = new Promise((resolve) => child.once('exit', resolve));
    child.kill('SIGKILL');
    await gone;
  }

  /** Runs a tool of the desktop on the screen of the program, such as xrandr or xclip, and gives its output. */
  async run(command: string, ...values: readonly string[]): Promise<string> {
    const env = { ...process.env, DISPLAY: this.display };
    return (await run(command, values, { env })).stdout;
  }
}

async function targetOf(page: Page): Promise<string> {
  const session = await page.context().newCDPSession(page);
  const { targetInfo } = await session.send('Target.getTargetInfo');
  await session.detach();
  return targetInfo.targetId;
}

/** Runs in the page: the middle of an element in pixels of the screen, or null while a click would miss it. */
async function freePlace(element: Element): Promise<{ x: number; y: number } | null> {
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
