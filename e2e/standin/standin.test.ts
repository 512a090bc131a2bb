/*
 * Drives one running desktop program from outside, with clicks, keys and X tools, and checks what
 * its Electron calls, events and dialogs do. Functions given to desktop travel as source text
 * through the control window to the main process, while page.evaluate acts in the visible window.
 * Events come back as notes: page code and main-process code append to one list, and nextNote
 * takes the oldest entry first. The tests share that program with its windows, list and handlers,
 * so they depend on running in order and on taking the notes they cause.
 */
import { execFileSync } from 'node:child_process';
import { readFileSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { poll } from '#standin/electron/poll';
import { type ClickOptions, type Program, nextClick, startProgram } from '../support/driver';
import { describeOnFailure } from '../support/fixture';

/**
 * The argument that evaluated code receives: a spread of the electron module plus the live notes
 * array, so splicing it removes entries for later readers too.
 */
type Electron = typeof import('electron') & { readonly notes: unknown[] };

interface Shell {
  run(...values: unknown[]): Promise<unknown>;
  echo(value: unknown): Promise<unknown>;
  note(value: unknown): void;
  invoke(channel: string): Promise<unknown>;
  pathOf(file: File): string;
}

/**
 * The preload script exposes this object in the page. The declaration only makes callbacks for
 * page.evaluate type-check; shell does not exist in the test process itself.
 */
declare global {
  var shell: Shell;
}

/**
 * Assigned once in beforeAll. Tests count on getAllWindows listing the window of page at index 0
 * and that of control at 1, so index 2 is the first window a test adds.
 */
let program: Program;
let page: Page;
let control: Page;

// The flag gives Chromium a fake microphone, so getUserMedia can succeed on a machine without one.
beforeAll(async () => {
  program = await startProgram({
    script: 'e2e/standin/desktop.cjs',
    env: { STANDIN_FLAGS: '--use-fake-device-for-media-stream' },
  });
  page = await program.page('app://main/');
  control = await program.page('app://control/');
});
beforeEach(() => describeOnFailure(program));
afterAll(() => program.stop());

/** Runs a function in the desktop process. */
function desktop<T>(code: (electron: Electron, ...values: string[]) => T, ...values: string[]) {
  // Only the source text of the function is sent, and eval rebuilds it in the main process. It
  // therefore cannot use imports or variables of the test; whatever it needs must come in as a
  // string value. Its result crosses IPC and then evaluate, so it must be serialisable, and a
  // rejection there rejects this promise.
  return control.evaluate(([text, given]) => shell.run(text, ...given), [
    code.toString(),
    values,
  ] as const) as Promise<Awaited<T>>;
}

test('values cross the bridge as structured clones, in order', async () => {
  const result = await page.evaluate(async () => {
    // The values are compared by their string forms. A Map reads just "[object Map]" that way,
    // which is why nested looks inside it separately.
    const sent = [undefined, NaN, -0, 10n, new Date(5), new Map([[1, { x: new Set([2]) }]])];
    const back = (await shell.echo(sent)) as typeof sent;
    shell.note(1);
    // A large message between two small ones would show up out of order if its size made it arrive
    // later than the third.
    shell.note(new Uint8Array(3_000_000).fill(7));
    shell.note(3);
    return {
      same: back.every((value, at) => Object.is(String(value), String(sent[at]))),
      nested: (back[5] as Map<number, { x: Set<number> }>).get(1)?.x.has(2),
      refused: await shell.invoke('nobody').catch((error: Error) => error.message),
    };
  });
  expect(result).toEqual({
    same: true,
    nested: true,
    refused: "Error invoking remote method 'nobody': Error: No handler registered for 'nobody'",
  });
  const order = await desktop(async (electron) => {
    // A note is sent without a reply, so its arrival has to be awaited. The timer yields to the
    // event loop, without which no further message could be received. Emptying the list afterwards
    // keeps these notes from the next reader.
    while (electron.notes.length < 3) await new Promise((resolve) => setTimeout(resolve, 10));
    return electron.notes
      .splice(0)
      .map((v) => (v instanceof Uint8Array ? v.length + (v[9] ?? 0) : v));
  });
  // The array is reduced to its length plus one element: 3,000,000 + 7 = 3,000,007, which checks
  // size and content without sending the bytes back.
  expect(order).toEqual([1, 3_000_007, 3]);
});

/**
 * Returns the NUL-separated variables of a process, or an empty string that matches no search when
 * they cannot be read. Latin-1 maps each byte to a character, so no byte sequence fails to decode.
 */
function environmentOf(processId: string): string {
  try {
    return readFileSync(`/proc/${processId}/environ`, 'latin1');
  } catch {
    return ''; // It belonged to another journey, which has ended.
  }
}

test('a window opens although Chromium has shown it before the stand-in could conceal it', async () => {
  // pgrep exits with an error when it finds nothing, and execFileSync then throws. The check below
  // covers the other case, where managers run but none on this display.
  const managers = execFileSync('pgrep', ['openbox'], { encoding: 'utf8' }).trim().split('\n');
  // The closing NUL makes the match exact: without it, display :1 would also match a process on
  // :10.
  const manager = managers.find((id) => environmentOf(id).includes(`DISPLAY=${program.display}\0`));
  if (!manager) throw new Error('The display has no window manager');
  // While the window manager is stopped it handles no request to show a window. The timer that
  // resumes it is started before anything else can fail, so it fires even if the desktop call
  // rejects.
  process.kill(Number(manager), 'SIGSTOP');
  const resumed = sleep(3000).then(() => process.kill(Number(manager), 'SIGCONT'));
  const title = await desktop(async ({ BrowserWindow }) => {
    // Keeps the main process blocked for 250 ms at a time with gaps of a few milliseconds, so that
    // it reacts late to the new window. This ends after about 2.5 seconds, before the manager
    // resumes at 3.
    const busy = setInterval(() => {
      const end = Date.now() + 250;
      while (Date.now() < end);
    }, 5);
    setTimeout(() => clearInterval(busy), 2500);
    const window = new BrowserWindow({ width: 300, height: 200 });
    await window.loadURL('app://main/late');
    const shown = window.getTitle();
    window.destroy();
    return shown;
  });
  expect(title).toBe('late');
  // Without this wait the next test could begin with a window manager that is still stopped, and
  // an error from the resuming signal would not fail this test.
  await resumed;
});

/** Waits for the next event that the desktop process records. */
async function nextNote(): Promise<unknown> {
  // Removes one note per call and leaves the rest for later calls. The note stays wrapped in its
  // array until it is found, because undefined is a valid note: [undefined] has length 1 and ends
  // the polling, whereas an empty array continues it.
  const [note] = await poll('a note of the desktop process', async () => {
    const found = await desktop((electron) => electron.notes.splice(0, 1));
    return found.length ? found : undefined;
  });
  return note;
}

/** Puts a link or another element into the page and clicks on it. */
async function show(html: string) {
  // Replaces the whole body, so the first child that clickOn looks for is the new element and
  // nothing from an earlier test remains.
  await page.evaluate((text) => {
    document.body.innerHTML = text;
  }, html);
}

async function clickOn(html: string, options: ClickOptions = {}) {
  await show(html);
  await program.click(page.locator('body > *').first(), options);
}

test('under the default menu Ctrl+R reloads the page', async () => {
  await clickOn('<p>unsaved</p>');
  // The wait is set up before the key press, since a quick reload could otherwise finish
  // unnoticed. The served page has an empty body, so a paragraph count of 0 proves that the
  // document is new.
  const loaded = page.waitForEvent('load');
  await program.press('ctrl+r');
  await loaded;
  expect(await page.locator('p').count()).toBe(0);
});

test('a drag region takes the clicks of what lies over it, unless that is no-drag', async () => {
  // The 99 px header lies under all three buttons. Its rule is nested, and one class name needs an
  // escape: the doubled backslash leaves \& in the stylesheet, which matches the class a&b.
  await page.evaluate(() => {
    document.body.innerHTML = `<style>body { header { app-region: drag; height: 99px } } .a\\&b { app-region: no-drag }</style><header></header>
      <button style="position: fixed; top: 0" onclick="shell.note('covered')">covered</button>
      <button style="position: fixed; top: 50px; app-region: no-drag" onclick="shell.note('free')">free</button>
      <button style="position: fixed; top: 50px; left: 200px" class="a&b" onclick="shell.note('by class')">by class</button>`;
  });
  // This click should reach nobody. Had the button received it, "covered" would be the older note
  // and the next expectation would see it instead of "free".
  await program.click(page.getByText('covered'));
  await program.click(page.getByText('free'));
  expect(await nextNote()).toBe('free');
  await program.click(page.getByText('by class'));
  expect(await nextNote()).toBe('by class');
});

test('a close, a reload and a clicked link emit different events, and each can be prevented', async () => {
  await desktop(({ BrowserWindow, notes }) => {
    const [window] = BrowserWindow.getAllWindows();
    // Stays in force until the listeners are removed at the end of the test, so both calls of
    // closeWindow leave the window open.
    window?.on('close', (event) => {
      event.preventDefault();
      notes.push('close');
    });
    window?.webContents.on('will-navigate', (event) => {
      notes.push(event.url);
      if (event.url.includes('refused')) event.preventDefault();
    });
  });
  await program.closeWindow();
  expect(await nextNote()).toEqual('close');

  await clickOn('<a href="/refused">link</a>');
  expect(await nextNote()).toEqual('app://main/refused');
  // The timer lets evaluate return before the reload destroys the context it runs in. The address
  // noted next is the root page, which also shows that the refused link led nowhere.
  await page.evaluate(() => setTimeout(() => location.reload()));
  expect(await nextNote()).toEqual('app://main/');
  // The old document still holds the refused link, so this is true only in the reloaded one.
  // Without it, the next link could be put into a document that is about to vanish.
  await page.waitForFunction(() => document.readyState === 'complete' && !document.links.length);
  await clickOn('<a href="/other">link</a>');
  expect(await nextNote()).toEqual('app://main/other');
  await page.waitForURL('**/other');

  // New windows go through the open handler, and the browser's shortcuts do nothing.
  await desktop(({ BrowserWindow, Menu, notes }) => {
    // Ctrl+R worked through the default menu. Without a menu, the keys pressed below have no
    // accelerator left to trigger, and the menu stays off for the tests that follow.
    Menu.setApplicationMenu(null);
    const [window] = BrowserWindow.getAllWindows();
    window?.webContents.setWindowOpenHandler(({ url }) => {
      notes.push(['open', url]);
      return { action: 'deny' };
    });
  });
  await clickOn('<a href="https://example.com/" target="_blank">link</a>');
  expect(await nextNote()).toEqual(['open', 'https://example.com/']);
  await clickOn('<a href="https://example.com/aside">link</a>', { button: 'middle' });
  expect(await nextNote()).toEqual(['open', 'https://example.com/aside']);
  await program.press('F5', 'ctrl+r', 'ctrl+n', 'ctrl+t');
  await program.closeWindow();
  expect(await nextNote()).toEqual('close');
  await expect.poll(() => program.run('wmctrl', '-l')).not.toContain('New Tab');
  // The two pages are the visible and the control window; a tab or window opened by the shortcuts
  // would be a third.
  await expect.poll(() => page.context().pages().length).toBe(2);
  // Only the close listeners go. The navigation listener and the window open handler remain on
  // this window for later tests.
  await desktop(({ BrowserWindow }) => {
    BrowserWindow.getAllWindows()[0]?.removeAllListeners('close');
  });
});

test('a sign-in window reports navigations and redirects', async () => {
  await desktop(async ({ BrowserWindow, notes }) => {
    const window = new BrowserWindow({ show: false });
    // One handler serves both events and notes which one fired. Preventing the callback address
    // keeps the window on the consent page, which the last step checks.
    for (const name of ['will-navigate', 'will-redirect'] as const)
      window.webContents.on(name as 'will-redirect', (event, url) => {
        notes.push([name, url]);
        if (url.endsWith('/callback?code=1')) event.preventDefault();
      });
    // Registered before loading starts, because the title may change before loadURL resolves.
    const titled = new Promise((resolve) =>
      window.webContents.once('page-title-updated', (_event, title) => resolve(title)),
    );
    // The protocol handler answers this address with a 302 to /consent, whose page is titled after
    // its path. A load begun by the program gives no will-navigate, so the first note is the
    // redirect.
    await window.loadURL('app://main/?to=/consent', { userAgent: 'Somebody' });
    notes.push([await titled, await window.webContents.executeJavaScript('navigator.userAgent')]);
    // A navigation begun by the page gives both events: will-navigate with the encoded address,
    // then, once the handler has decoded "to" and answered 302, will-redirect to /callback?code=1.
    const script = `location.href = '/?to=' + encodeURIComponent('/callback?code=1')`;
    await window.webContents.executeJavaScript(script);
  });
  expect(await nextNote()).toEqual(['will-redirect', 'app://main/consent']);
  expect(await nextNote()).toEqual(['consent', 'Somebody']);
  const path = '/?to=%2Fcallback%3Fcode%3D1';
  expect(await nextNote()).toEqual(['will-navigate', `app://main${path}`]);
  expect(await nextNote()).toEqual(['will-redirect', 'app://main/callback?code=1']);
  await desktop(({ BrowserWindow }) => {
    // The sign-in window follows the two permanent ones. It is destroyed here so that index 2 is
    // free again for later tests.
    const window = BrowserWindow.getAllWindows()[2];
    if (window?.getTitle() !== 'consent') throw new Error('The window has left its page');
    window.destroy();
  });
});

test('a web page opens only allowed windows, and exchanges messages with them', async () => {
  const server = createServer((request, response) => {
    const opened = `<title>opened</title><script>opener.postMessage('hello', '*')</script>`;
    response.setHeader('content-type', 'text/html');
    response.end(request.url === '/allowed' ? opened : '<title>opener</title>');
  });
  // Port 0 lets the system choose a free port. The chosen number is read from the server
  // afterwards and passed to the desktop function as a string.
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  const received = await desktop(
    async ({ BrowserWindow }, port) => {
      const window = new BrowserWindow({ show: false });
      const { webContents } = window;
      const asked: string[] = [];
      webContents.setWindowOpenHandler(({ url }) => {
        asked.push(url.replace(/.*\//, ''));
        return { action: url.endsWith('allowed') ? 'allow' : 'deny' };
      });
      // The listener must exist before the script below opens a window, or the event could be
      // missed.
      const created = new Promise<Electron.BrowserWindow>((resolve) =>
        webContents.on('did-create-window', resolve),
      );
      await window.loadURL(`http://127.0.0.1:${port}/`);
      // The final true runs the script as a user gesture, so popup blocking does not stop open.
      // The message handler is set before the windows open, and the promise is awaited only after
      // the child is known, as it settles when the child posts.
      const message = webContents.executeJavaScript(
        `new Promise((resolve) => { onmessage = (event) => resolve(event.data); open('/refused'); open('/allowed'); })`,
        true,
      );
      const child = await created;
      const reply = await message;
      const closed = new Promise<void>((resolve) => child.once('closed', () => resolve()));
      // Waits for the child to be gone before its opener is destroyed, so that its end comes from
      // close itself.
      child.close();
      await closed;
      window.destroy();
      return [reply, ...asked];
    },
    String((server.address() as AddressInfo).port),
  );
  server.close();
  expect(received).toEqual(['hello', 'refused', 'allowed']);
  await expect.poll(() => program.run('wmctrl', '-l')).not.toMatch(/opened|refused/);
});

test('no click is lost while other windows are destroyed', async () => {
  await desktop(async ({ BrowserWindow }) => {
    for (let count = 0; count < 6; count++)
      await new BrowserWindow({ show: false }).loadURL('app://main/doomed');
  });
  await clickOn('<button onclick="this.value++" value="0">Count</button>');
  // The count must reach 100: one click from clickOn above and 99 from a single xdotool run.
  // Meanwhile the six extra windows vanish one by one, 150 ms apart; slice(2) spares the page and
  // control windows.
  await Promise.all([
    program.run(
      'xdotool',
      ...Array.from({ length: 99 }, () => [...nextClick, 'click', '1']).flat(),
    ),
    desktop(async ({ BrowserWindow }) => {
      for (const window of BrowserWindow.getAllWindows().slice(2)) {
        await new Promise((resolve) => setTimeout(resolve, 150));
        window.destroy();
      }
    }),
  ]);
  await expect.poll(() => page.getByRole('button').getAttribute('value')).toBe('100');
});

/**
 * Forces a collection through the DevTools protocol, so that an object kept alive by nothing is
 * gone at once instead of at some later time.
 */
async function collectGarbage() {
  const session = await page.context().newCDPSession(page);
  await session.send('HeapProfiler.collectGarbage');
  await session.detach();
}

test('chosen and dropped files have a path', async () => {
  const [first, second] = ['one.json', 'two.json'].map((name) => join(program.userData, name));
  writeFileSync(first ?? '', '{}');
  writeFileSync(second ?? '', '[1]');
  await clickOn(`<button onclick="
    const field = Object.assign(document.createElement('input'), { type: 'file', multiple: true });
    field.onchange = () => shell.note([...field.files].map((file) => shell.pathOf(file)));
    field.oncancel = () => shell.note('cancelled');
    field.click();">Choose</button>`);
  const dialog = await program.dialog();
  // Only the open dialog still needs the field, which was never in the document.
  await collectGarbage();
  await dialog.answer([first ?? '', second ?? '']);
  expect(await nextNote()).toEqual([first, second]);
  await program.click(page.getByRole('button'));
  const again = await program.dialog();
  await collectGarbage();
  await again.answer(null);
  expect(await nextNote()).toBe('cancelled');
  // A File built by script has no file on disk behind it, so its path is the empty string and not
  // an error.
  expect(await page.evaluate(() => shell.pathOf(new File(['made here'], 'made.txt')))).toBe('');

  await page.evaluate(() => {
    document.body.innerHTML = '<p>Drop here</p>';
    const zone = document.querySelector('p');
    // An element accepts a drop only if dragover is prevented; without this line the drop event
    // would not fire.
    zone?.addEventListener('dragover', (event) => event.preventDefault());
    zone?.addEventListener('drop', (event) => {
      event.preventDefault();
      shell.note([...(event.dataTransfer?.files ?? [])].map((file) => shell.pathOf(file)));
    });
  });
  await program.drop(page.locator('p'), second ?? '');
  expect(await nextNote()).toEqual([second]);
});

test('a page uses microphone, screen and clipboard only as the program allows', async () => {
  // Resolves to two lists, for the page and for an iframe in it, each in the order microphone,
  // clipboard, screen. Failures become error names, so one denied use does not hide the others.
  const attempts = async () => {
    // A click counts for five seconds, which a busy machine needs for one attempt.
    await clickOn('<button>Record</button>');
    return page.evaluate(async () => {
      const outcome = (use: Promise<unknown>) =>
        use.then(
          () => 'done',
          (error: Error) => error.name,
        );
      // An iframe must not give access to what the page is denied.
      const inner = document.body.appendChild(document.createElement('iframe')).contentWindow;
      const [own, framed] = [navigator, inner?.navigator ?? navigator].map(
        ({ mediaDevices, clipboard }) => [
          outcome(mediaDevices.getUserMedia({ audio: true })),
          outcome(clipboard.readText()),
          outcome(mediaDevices.getDisplayMedia()),
        ],
      );
      return [await Promise.all(own ?? []), await Promise.all(framed ?? [])];
    });
  };
  const none = Array(3).fill('NotAllowedError');

  await desktop(({ session: { defaultSession }, desktopCapturer }) => {
    defaultSession.setPermissionRequestHandler((_page, _permission, answer) => answer(false));
    // Stays registered after this test. It offers the first screen, without which the screen
    // attempt below could not succeed once permission is granted.
    defaultSession.setDisplayMediaRequestHandler(async (_request, answer) => {
      const [screen] = await desktopCapturer.getSources({ types: ['screen'] });
      answer({ video: screen });
    });
  });
  expect(await attempts()).toEqual([none, none]);
  await desktop(({ session }) => session.defaultSession.setPermissionRequestHandler(null));
  // With no request handler the page itself gets all three, but the iframe is still refused.
  expect(await attempts()).toEqual([['done', 'done', 'done'], none]);
  // A check that answers false denies the uses even though no request handler is set. It is reset
  // below because the next test needs screen capture.
  await desktop(({ session }) => session.defaultSession.setPermissionCheckHandler(() => false));
  expect(await attempts()).toEqual([none, none]);
  await desktop(({ session }) => session.defaultSession.setPermissionCheckHandler(null));
});

test('screen capture needs a user gesture, and works for the first display only', async () => {
  const record = () =>
    page.evaluate(() =>
      navigator.mediaDevices.getDisplayMedia().then(
        (stream) => stream.getVideoTracks()[0]?.getSettings().width,
        (error: Error) => error.message,
      ),
    );
  // A fresh document has no user activation left over from earlier clicks, so the first attempt
  // fails for want of a gesture.
  await desktop(({ BrowserWindow }) => {
    const contents = BrowserWindow.getAllWindows()[0]?.webContents;
    contents?.reload();
    return new Promise<void>((resolve) => contents?.once('did-finish-load', () => resolve()));
  });
  expect(await record()).toContain('requires transient activation');
  // A gesture counts for five seconds, which a busy machine needs for one attempt.
  const recordWithGesture = async () => {
    // The second argument makes the script count as a user gesture. The script itself does
    // nothing.
    await desktop(({ BrowserWindow }) =>
      BrowserWindow.getAllWindows()[0]?.webContents.executeJavaScript('0', true),
    );
    return record();
  };
  // No handler is set in this test yet: the one from the previous test still answers with the
  // first screen, which is 1920 pixels wide.
  expect(await recordWithGesture()).toBe(1920);

  await desktop(({ session: { defaultSession } }) =>
    defaultSession.setDisplayMediaRequestHandler((_request, answer) =>
      answer({ video: { id: 'window:1:0', name: 'closed meanwhile' } }),
    ),
  );
  expect(await recordWithGesture()).toContain('Could not start');

  // Splits the 1920 pixel screen into two logical monitors of 960 each, the right one starting at
  // x = 960, so that getSources has a second screen to offer.
  await program.run('xrandr', '--setmonitor', 'left', '960/1x1080/1+0+0', 'screen');
  await program.run('xrandr', '--setmonitor', 'right', '960/1x1080/1+960+0', 'none');
  await expect.poll(() => program.run('xrandr', '--listmonitors')).toContain('right');
  await desktop(({ session: { defaultSession }, desktopCapturer }) =>
    defaultSession.setDisplayMediaRequestHandler(async (_request, answer) => {
      const [, second] = await desktopCapturer.getSources({ types: ['screen'] });
      answer({ video: second });
    }),
  );
  expect(await recordWithGesture()).toContain('Only the first display');
  // Restores the single display for the tests that follow.
  for (const name of ['left', 'right']) await program.run('xrandr', '--delmonitor', name);
});

test('a download reports its window, and ends as completed, cancelled or interrupted', async () => {
  await desktop(({ session, BrowserWindow, notes }) => {
    session.defaultSession.on('will-download', (_event, item, contents) => {
      const name = item.getFilename();
      notes.push([name, contents === BrowserWindow.getAllWindows()[0]?.webContents]);
      // A preset path skips the save dialog. /dev/null is not a folder, so no file can be created
      // below it and the download ends as interrupted.
      if (name === 'nowhere.txt') item.setSavePath('/dev/null/file');
      item.on('done', (_done, state) => notes.push([state, item.getSavePath()]));
    });
  });
  const download = async (name: string) => {
    // The data address carries the name as its content, so saved.txt contains the text "saved.txt"
    // although it is saved under another name.
    await clickOn(`<a href="data:,${name}" download="${name}">link</a>`);
    expect(await nextNote()).toEqual([name, true]);
  };
  const file = join(program.userData, 'saved');
  await download('saved.txt');
  await (await program.dialog()).answer(file);
  expect(await nextNote()).toEqual(['completed', file]);
  expect(readFileSync(file, 'utf8')).toBe('saved.txt');
  await download('dropped.txt');
  await (await program.dialog()).answer(null);
  expect(await nextNote()).toEqual(['cancelled', '']);
  await download('nowhere.txt');
  expect(await nextNote()).toEqual(['interrupted', '/dev/null/file']);
});

test('a modal window blocks clicks on its parent until it closes', async () => {
  const open = () =>
    desktop(async ({ BrowserWindow }) => {
      const [parent] = BrowserWindow.getAllWindows();
      const child = new BrowserWindow({ parent, modal: true, width: 200, height: 100, x: 0, y: 0 });
      await child.loadURL('app://main/child');
    });
  const clicked = () => page.evaluate(() => document.title === 'clicked');
  const button = '<button onclick="document.title = \'clicked\'">Button</button>';
  await open();
  await show(button);
  // The position is taken once and clicked as plain coordinates, so the click goes to that spot
  // whether or not the parent accepts it.
  const { x, y } = await program.placeOf(page.getByRole('button'));
  await program.clickAt(x, y);
  await program.closeWindow('child');
  await expect.poll(() => program.windows()).toHaveLength(2);
  expect(await clicked()).toBe(false);
  await desktop(async ({ BrowserWindow }) => {
    const [parent] = BrowserWindow.getAllWindows();
    // Destroyed before it loads anything, this modal window must not leave its parent blocked; the
    // click below would then be lost.
    new BrowserWindow({ parent, modal: true }).destroy();
    // By the time this one has loaded, the other would have blocked its parent.
    const later = new BrowserWindow({ show: false });
    await later.loadURL('app://main/later');
    later.destroy();
  });
  await clickOn(button);
  await expect.poll(clicked).toBe(true);
});

test('a file dialog stays in front of its window when that is activated', async () => {
  await desktop(({ dialog, BrowserWindow }) => {
    const [window] = BrowserWindow.getAllWindows();
    // The promise stays pending until the dialog is answered, which happens further down. Awaiting
    // it here would make the desktop call hang.
    if (window) void dialog.showOpenDialog(window, {});
  });
  const box = await program.dialog();
  await program.waitForWindow('zenity');
  const topWindow = async () => {
    // The property lists windows from bottom to top, so the last id is the front one: "… # 0x1,
    // 0x2" splits into parts that end in 0x2.
    const stack = await program.run('xprop', '-root', '_NET_CLIENT_LIST_STACKING');
    return program.run('xprop', '-id', stack.trim().split(/[ ,]+/).at(-1) ?? '', 'WM_CLASS');
  };
  await expect.poll(topWindow).toContain('zenity');
  const [owner] = await program.windows();
  // The pause gives the window manager time to restack. A check at once could still see the order
  // from before the activation and prove nothing.
  const activateOwner = async () => {
    await program.run('wmctrl', '-i', '-a', `${owner?.xid}`);
    await sleep(500);
    return topWindow();
  };
  await expect.poll(activateOwner).toContain('zenity');
  await box.answer(null);
});

test('message boxes and alerts are real windows, which a user or a test can answer', async () => {
  // Returns while the box is still open; the index of the chosen button follows as a note. Discard
  // gives 1, and Escape gives the cancelId, 2. The message contains markup characters, which must
  // appear as plain text.
  const ask = () =>
    desktop(({ dialog, BrowserWindow, notes }) => {
      const [window] = BrowserWindow.getAllWindows();
      if (!window) return;
      const box = { message: 'Save <b> & go?', buttons: ['Save', 'Discard', 'Stay'], cancelId: 2 };
      void dialog.showMessageBox(window, box).then(({ response }) => notes.push(response));
    });
  await ask();
  const box = await program.dialog();
  expect(box.message).toBe('Save <b> & go?');
  await box.answer('Discard');
  expect(await nextNote()).toEqual(1);
  await ask();
  await program.waitForWindow('zenity');
  await program.press('Escape');
  expect(await nextNote()).toEqual(2);

  await clickOn('<input value="">');
  // oxlint-disable-next-line no-alert -- the native dialog is what is tested
  await page.evaluate(() => setTimeout(() => shell.note(alert('Look'))));
  const alerted = await program.dialog();
  expect(alerted.message).toBe('Look');
  await program.waitForWindow('zenity');
  await program.press('Return');
  // The alert blocks the script of the page, and the note with its undefined result follows only
  // once it is closed. Typing after that, with no new click, shows that the input has kept the
  // focus.
  await nextNote();
  await program.type('typed');
  expect(await page.locator('input').inputValue()).toBe('typed');
});

test('a window that ignores the mouse takes it again once it has been shown or moved', async () => {
  await show(`<p onclick="shell.note('below')">Below</p>`);
  const { x, y } = await program.placeOf(page.locator('p'));
  const clickThere = async () => {
    await program.clickAt(x, y);
    return nextNote();
  };
  await desktop(
    async ({ BrowserWindow, notes }, ...place) => {
      // Puts the 99 pixel window around the clicked point: for x = 200 it spans 150 to 248. The
      // coordinates arrive as strings, hence the conversion.
      const [left = 0, top = 0] = place.map((value) => Number(value) - 50);
      const bounds = { x: left, y: top, width: 99, height: 99 };
      const window = new BrowserWindow({ ...bounds, show: false, alwaysOnTop: true });
      await window.loadURL('app://main/above');
      await window.webContents.executeJavaScript(`onclick = () => { document.title += '!'; }`);
      window.on('page-title-updated', (_event, title) => title.endsWith('!') && notes.push(title));
      // Set while the window is hidden, this no longer holds once it has been shown, so the first
      // click lands on the window and not on the page below.
      window.setIgnoreMouseEvents(true);
      const shown = new Promise<void>((resolve) => window.once('show', () => resolve()));
      window.showInactive();
      await shown;
    },
    String(x),
    String(y),
  );
  expect(await clickThere()).toBe('above!');
  await desktop(({ BrowserWindow }) =>
    BrowserWindow.getAllWindows()[2]?.setIgnoreMouseEvents(true),
  );
  expect(await clickThere()).toBe('below');
  await desktop(({ BrowserWindow }) => {
    const window = BrowserWindow.getAllWindows()[2];
    const [left = 0, top = 0] = window?.getPosition() ?? [];
    const moved = new Promise<void>((resolve) => window?.once('move', () => resolve()));
    // After a shift of 9 pixels the point still lies inside the window. The move makes it take the
    // mouse again, and the second click adds a second exclamation mark.
    window?.setPosition(left + 9, top);
    return moved;
  });
  expect(await clickThere()).toBe('above!!');
  await desktop(({ BrowserWindow }) => BrowserWindow.getAllWindows()[2]?.destroy());
});

test('windows emit an event for each change of state', async () => {
  const events = [
    'move',
    'resize',
    'maximize',
    'unmaximize',
    'minimize',
    'restore',
    'hide',
    'show',
  ];
  const seen = await desktop(async ({ BrowserWindow }, names) => {
    const window = new BrowserWindow({ show: false, frame: false, transparent: true });
    const happened: string[] = [];
    for (const name of names?.split(' ') ?? [])
      window.on(name as 'move', () => happened.push(name));
    await window.loadURL('app://main/window');
    // Listens before making the change and waits for its event, so that each change is finished
    // before the next one begins.
    const after = (name: string, change: () => void) =>
      new Promise<void>((resolve) => {
        window.once(name as 'move', () => resolve());
        change();
      });
    await after('show', () => window.show());
    await after('move', () => window.setPosition(40, 50));
    await after('resize', () => window.setSize(300, 200));
    await after('maximize', () => window.maximize());
    await after('unmaximize', () => window.unmaximize());
    await after('minimize', () => window.minimize());
    await after('restore', () => window.restore());
    await after('hide', () => window.hide());
    window.setOpacity(0);
    const state = { bounds: window.getBounds(), opacity: window.getOpacity() };
    window.destroy();
    return { ...state, happened };
  }, events.join(' '));
  // The position and size set earlier must survive maximizing and minimizing. Opacity stays 1
  // because setOpacity has no effect on Linux.
  expect(seen).toMatchObject({ bounds: { x: 40, y: 50, width: 300, height: 200 }, opacity: 1 });
  // An event may fire more than once, so repeats are dropped and the sorted names compared: each
  // must occur, in whatever order.
  expect([...new Set(seen.happened)].toSorted()).toEqual(events.toSorted());
});

test('a page that crashes is reported, and a reload brings it back', async () => {
  await desktop(({ BrowserWindow, notes }) => {
    const contents = BrowserWindow.getAllWindows()[0]?.webContents;
    contents?.once('render-process-gone', (_event, { reason }) => notes.push(reason));
    // Unlike the crash listener, this one stays, so it reports both reloads.
    contents?.on('did-finish-load', () => notes.push('loaded'));
    // This load cannot succeed; the empty catch keeps its rejection from going unhandled.
    void contents?.loadURL('chrome://crash').catch(() => {});
  });
  expect(await nextNote()).toEqual('crashed');
  const reload = () =>
    desktop(({ BrowserWindow }) => BrowserWindow.getAllWindows()[0]?.webContents.reload());
  await reload();
  expect(await nextNote()).toEqual('loaded');

  await desktop(({ BrowserWindow, notes }) => {
    const contents = BrowserWindow.getAllWindows()[0]?.webContents;
    contents?.once('render-process-gone', (_event, { reason }) => notes.push(reason));
    contents?.executeJavaScript('for (;;);').catch(() => {});
    // The delay lets the endless loop start, so the renderer is killed while it is busy.
    setTimeout(() => contents?.forcefullyCrashRenderer(), 200);
  });
  expect(await nextNote()).toEqual('crashed');
  await reload();
  expect(await nextNote()).toEqual('loaded');
});

test('after its end a window answers nothing but that', async () => {
  const answers = await desktop(({ BrowserWindow }) => {
    const window = new BrowserWindow({ show: false });
    window.destroy();
    const uses = [() => window.isMinimized(), () => window.webContents, () => window.show()];
    // A use that did not throw would add its return value, and the Set would then hold more than
    // the one shared message.
    const errors = uses.map((use) => {
      try {
        return use();
      } catch (error) {
        return String(error);
      }
    });
    return [window.isDestroyed(), ...new Set(errors)];
  });
  expect(answers).toEqual([true, 'TypeError: Object has been destroyed']);
});

test('a window whose page never responds can be destroyed', async () => {
  await desktop(async ({ BrowserWindow }) => {
    const window = new BrowserWindow();
    await window.loadURL('app://main/hangs');
    // The script never finishes by itself, so it is not awaited, and destroy has to work without
    // any answer from the page.
    window.webContents.executeJavaScript('for (;;);').catch(() => {});
    window.destroy();
  });
  await expect.poll(() => program.run('wmctrl', '-l')).not.toContain('hangs');
});

test.each(['relative', '/no/such/folder'])('no path can be set to %s', async (path) => {
  const set = desktop(({ app }, to = '') => app.setPath('temp', to), path);
  // The two paths fail with different messages, and the error gains a prefix on its way through
  // IPC, so a pattern is matched instead of the full text.
  await expect(set).rejects.toThrow(/Path must be absolute|Failed to set path/);
});

test('single instance: a second start is reported, and a killed instance leaves no lock', async () => {
  await program.startSecondCopy(['guide.veld'], tmpdir());
  // The script notes the last argument and the working folder of the second start.
  expect(await nextNote()).toEqual(['guide.veld', tmpdir()]);
  // A lock left by the killed instance would send the new one into the branch that quits without
  // opening a window. page and control are not assigned again, so a later test would hold pages
  // from before the restart.
  await program.killAndRestart();
  expect(await program.windows()).toHaveLength(2);
});
