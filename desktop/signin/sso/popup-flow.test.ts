/*
 * Tests the pop-up sign-in with a fake window and no real browser. `start` begins a sign-in and
 * returns handles to finish a page load, change the title or emit window events, which are the
 * signals that the flow listens to. The tests check which of these settle the result, which
 * pop-ups may open, and what the injected script does when it is run in a separate context.
 */
import { EventEmitter } from 'node:events';
import { runInNewContext } from 'node:vm';
import { expect, test, vi } from 'vitest';
import { signInThroughPopup } from './popup-flow';

type OpenHandler = (details: { url: string }) => { action: string };

const opened = vi.hoisted((): object[] => []);

vi.mock('../../windows/main-window', () => ({ mainWindow: () => undefined }));
vi.mock('../../shell/folders', () => ({ programFolder: process.cwd(), assetsFolder: () => '' }));
vi.mock('../../shell/log', () => ({ log: () => undefined }));
vi.mock('electron', () => ({
  // A function called with `new` may return another object in place of the new one, so the code
  // under test receives the fake that `start` pushed last. An arrow function could not be called
  // with `new`.
  BrowserWindow: function BrowserWindow() {
    return opened.at(-1);
  },
}));

const origin = 'https://auth.example';
const project = { apiKey: 'key', authDomain: 'auth.example', projectId: 'project' };

function start(providerId = 'saml.firm') {
  let url = '';
  const webContents = Object.assign(new EventEmitter(), {
    getURL: () => url,
    setWindowOpenHandler: vi.fn<(handler: OpenHandler) => void>(),
    executeJavaScript: vi.fn<(source: string) => Promise<void>>(async () => undefined),
  });
  const window = Object.assign(new EventEmitter(), {
    webContents,
    loadURL: async () => undefined,
    isDestroyed: () => false,
    destroy: vi.fn<() => void>(),
  });
  opened.push(window);
  const preventDefault = vi.fn<() => void>();
  return {
    result: signInThroughPopup(origin, project, providerId),
    window,
    preventDefault,
    setTitle: (title: string) => window.emit('page-title-updated', { preventDefault }, title),
    // The address is set before the event, because the flow asks `getURL` whether it is on the
    // cloud's page.
    load: (address: string) => {
      url = address;
      webContents.emit('did-finish-load');
    },
  };
}

test("only the first outcome on the cloud's own page counts, and no title is shown", async () => {
  const { result, window, load, setTitle, preventDefault } = start();
  // This host only begins like the cloud's, so the forged title is ignored. On the real origin the
  // first title settles the result, and the late error and the closing change nothing.
  load('https://auth.example.evil.test/auth.example');
  setTitle('SSO_SUCCESS:forged');
  load(`${origin}/`);
  setTitle('SSO_SUCCESS:token');
  setTitle('SSO_ERROR:late');
  window.emit('closed');
  expect(await result).toEqual({ success: true, idToken: 'token' });
  // Once for each title, the ignored ones included, since any of them could hold a token.
  expect(preventDefault).toHaveBeenCalledTimes(3);
  await expect.poll(() => window.destroy).toHaveBeenCalled();
});

// Whole origins are compared. In the fourth address the text before `@` is a user name and the
// host is `evil.test`; the last one differs only in its scheme.
test.each([
  ['https://auth.example/__/auth/handler', 'allow'],
  ['https://login.microsoftonline.com/tenant', 'allow'],
  ['https://auth.example.evil.test/', 'deny'],
  ['https://auth.example@evil.test/?login.microsoftonline.com', 'deny'],
  ['http://auth.example/', 'deny'],
])('a pop-up of %s: %s', (url, action) => {
  const handler = start().window.webContents.setWindowOpenHandler.mock.lastCall?.[0];
  expect(handler?.({ url }).action).toBe(action);
});

test('the provider id reaches the SDK unchanged; an error without a message is unknown', async () => {
  // Quotes, a backslash, a backtick and closing brackets would end a string or call early if the
  // id were pasted into the script unescaped.
  const providerId = `saml.'"\\\`}); throw 1; //`;
  const { result, window, load, setTitle } = start(providerId);
  const scripts = window.webContents.executeJavaScript.mock.calls;
  load(`${origin}/`);
  // The two SDK files run first and are read from disk, so the sign-in script is the third call
  // and comes with a delay.
  await expect.poll(() => scripts.length).toBe(3);
  const SAMLAuthProvider = vi.fn<(id: string) => void>();
  const auth = { setPersistence() {}, signInWithPopup: () => Promise.reject(new Error()) };
  const firebase = { initializeApp: () => ({ auth: () => auth }), auth: { SAMLAuthProvider } };
  // Passes the script's title on to the window, as a browser would. The rejected sign-in has an
  // empty message, so the script writes `Unknown error` after the prefix.
  const document = Object.defineProperty({}, 'title', { set: setTitle });
  runInNewContext(scripts[2]?.[0] ?? '', { firebase, document, console: { error() {} } });
  expect(await result).toEqual({ success: false, error: 'Unknown error' });
  expect(SAMLAuthProvider).toHaveBeenCalledExactlyOnceWith(providerId);
});

test('a failing script, a failed load and a closed window each end the sign-in', async () => {
  // Each call takes its own window at once, so the three sign-ins can run side by side.
  const [failing, offline, closed] = [start(), start(), start()];
  failing.window.webContents.executeJavaScript.mockRejectedValue(new Error('Blocked'));
  failing.load(`${origin}/`);
  offline.window.webContents.emit('did-fail-load', {}, -105, 'ERR_NAME_NOT_RESOLVED', origin, true);
  closed.window.emit('closed');
  expect(await Promise.all([failing.result, offline.result, closed.result])).toMatchObject([
    { error: 'Blocked' },
    { error: expect.stringContaining('ERR_NAME_NOT_RESOLVED') },
    { error: 'Window closed by user' },
  ]);
});
