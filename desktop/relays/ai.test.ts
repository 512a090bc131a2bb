/*
 * Tests the AI relay against a scripted HTTP service, first by calling `callProxy` directly, then
 * through the bridge as a page would. A test scripts the service's behaviour, makes its call, and
 * checks the result, the requests that arrived or the events that the window was sent. The
 * service, the log spy and `window` are shared, so `beforeEach` resets them and opens a new
 * window.
 */
import { afterAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { cancelRequest } from '#bridge/channel';
import { WEB_PAGE_ANSWER } from '#model/ai/protocol';
import { startScriptedAi, type Behaviour } from '#standin/ai/service';
import { admitPage, openBridge } from '../shell/bridge';
import { BrowserWindow } from '../shell/testing/electron';
import { registerAiHandlers } from './ai';
import { callProxy, selectAiService } from './ai-proxy';

// Vitest lifts this above the imports, so the relay gets the mock as well. Its `fetch` is the
// global one, so requests really travel to the scripted service.
vi.mock('electron', async () => ({
  ...(await import('../shell/testing/electron')),
  net: { fetch },
}));
// `window` is read at the time of the call, so the relay finds the window that was opened last.
vi.mock('../windows/main-window', () => ({ mainWindow: () => window }));

const TOKEN = 'secret-token';
const ai = await startScriptedAi();
const logged = vi.spyOn(console, 'log').mockImplementation(() => undefined);
let window: BrowserWindow;

function openMainWindow() {
  window = new BrowserWindow();
  admitPage(window.webContents as never, 'main', window.webContents.url);
}

openBridge();
registerAiHandlers();
afterAll(ai.close);
beforeEach(() => {
  ai.reset();
  ai.requests.length = 0;
  logged.mockClear();
  // Needed before each test, since one of them selects no service and the choice is kept in the
  // module.
  selectAiService(ai.url);
  openMainWindow();
});

describe('an operation', () => {
  const call = (token = TOKEN) => callProxy('askAIForRichText', token, { prompt: 'private words' });

  // Only an object with a `text` member is unwrapped, and a null text becomes an empty string.
  // Arrays, other objects and null come back whole.
  test.each([
    ['{"text":"abc"}', 'abc'],
    ['{"text":null}', ''],
    ['["a",1]', ['a', 1]],
    ['{"audioContent":"x"}', { audioContent: 'x' }],
    ['null', null],
  ])('answered with %s returns %j', async (body, expected) => {
    ai.script({ body });
    expect(await call()).toEqual(expected);
  });

  // A 404 counts as the answer of a mere web server only if it comes as HTML; with a JSON body it
  // keeps its own reason. An `error` that is no string, such as `{"a":1}`, gives the general
  // message.
  test.each<[Behaviour, string | RegExp]>([
    [{ body: '"abc"' }, 'bare string'],
    [{ body: '7' }, 'bare number'],
    ['web-page', WEB_PAGE_ANSWER],
    [404, WEB_PAGE_ANSWER],
    [405, WEB_PAGE_ANSWER],
    [{ status: 404, body: '{"error":"No such guide"}' }, 'Proxy Error (404): No such guide'],
    [413, 'Proxy Error (413): Payload too large'],
    [500, 'Proxy Error (500): Internal Server Error'],
    [{ status: 500, body: '{}' }, 'Proxy Error (500): An unexpected error occurred.'],
    [
      { status: 429, body: '{"error":{"a":1}}' },
      'Proxy Error (429): An unexpected error occurred.',
    ],
    ['drop', 'fetch failed'],
  ])('answered with %j fails once, and logs neither token nor payload', async (how, message) => {
    ai.script(how);
    await expect(call()).rejects.toThrow(message);
    // Exactly one request shows that a failed call is not repeated, not even after a dropped
    // connection.
    expect(ai.requests).toHaveLength(1);
    const log = logged.mock.calls.join('\n');
    expect(log).toContain('[Proxy Call Failure] Action: askAIForRichText');
    expect(log).not.toMatch(/secret-token|private words/);
  });

  test('without a token is not sent', async () => {
    await expect(call('')).rejects.toThrow('Authentication token is required for all API calls.');
    expect(ai.requests).toEqual([]);
  });

  test('without any service fails as after a 501', async () => {
    selectAiService(undefined);
    await expect(call()).rejects.toThrow('Proxy Error (501): ');
  });
});

test.each(['generateEmbedding', 'startAIStream'])('cancelling %s aborts it', async (action) => {
  ai.script('slow');
  const payload = { text: 'a', query: 'a', guides: [] };
  // The stream's handler takes an id for its events after the payload, the other operation does
  // not. The last value, "request", is the id that the cancellation names.
  const values = action === 'startAIStream' ? [payload, 'stream'] : [payload];
  const reply = window.webContents.ask(`gemini:${action}`, TOKEN, ...values, 'request');
  // The request must have reached the service first, or there would be no connection whose abort
  // it could notice.
  await expect.poll(() => ai.requests).toHaveLength(1);
  window.webContents.tell(cancelRequest, 'request');
  await reply;
  await expect.poll(() => ai.requests[0]?.isAborted).toBe(true);
});

describe('the stream', () => {
  const question = { query: 'why', guides: [], currentGuide: null };
  const start = (token = TOKEN) =>
    window.webContents.ask('gemini:startAIStream', token, question, 'id', 'request');
  const end = ['ai-stream-end', 'id'];
  const error = (message: unknown) => ['ai-stream-error', { message }, 'id'];

  // In the "cut-character" case the decoder holds back the bytes of the unfinished character, so
  // the text stops before the quotation mark and the stream still ends normally. A 204 is a
  // success without a body, which the relay reports as an error.
  test.each<[Behaviour, string, unknown[]]>([
    ['normal', 'AI answer to “why”: **open the menu**.', end],
    ['cut-character', 'AI answer to ', end],
    ['empty', '', end],
    ['drop', 'AI answer to ', error(expect.any(String))],
    ['web-page', '', error(WEB_PAGE_ANSWER)],
    [405, '', error(WEB_PAGE_ANSWER)],
    [403, '', error('Proxy Error (403): Forbidden')],
    [204, '', error('Proxy Error (204): No Content')],
  ])('answered with %j gives %j and one last event', async (behaviour, text, last) => {
    ai.script(behaviour);
    await start();
    // The network decides how many pieces there are, so the test checks the form of each and
    // compares only the joined text.
    const chunks = window.webContents.sent.slice(0, -1);
    for (const chunk of chunks)
      expect(chunk).toEqual(['ai-stream-chunk', expect.any(String), 'id']);
    expect(chunks.map(([, piece]) => piece).join('')).toBe(text);
    expect(window.webContents.sent.at(-1)).toEqual(last);
  });

  test('without a token is not sent', async () => {
    await start('');
    expect(window.webContents.sent).toEqual([error('Authentication token missing.')]);
    expect(ai.requests).toEqual([]);
  });

  test('of a closed window reaches no other window', async () => {
    ai.script('slow');
    const asker = window;
    const reply = start();
    // The first piece must have arrived, so that the window closes in the middle of the stream.
    await expect.poll(() => asker.webContents.sent).toHaveLength(1);
    asker.destroy();
    openMainWindow();
    ai.release();
    await reply;
    // Still one event: the closed window got neither the rest nor an end, and the new one got
    // nothing.
    expect(asker.webContents.sent).toHaveLength(1);
    expect(window.webContents.sent).toEqual([]);
  });
});
