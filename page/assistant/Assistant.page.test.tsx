/*
 * Runs the assistant in a real browser against answers that the tests control by hand. Each
 * request to the mocked service adds a stream to a list, and a test then sends pieces, resolves or
 * rejects it when it likes. Before each test the list, the user state, the view and the window
 * size are set afresh, since the stores live in modules and would carry over.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { openAssistant } from '#page/hub/assistant';
import { changeHub } from '#page/hub/store';
import { streamAssistantAnswer } from '#page/outside/ai';
import { resetUserState } from '#page/session/user-store';
import { ModalHost } from '#page/ui/overlays/ModalHost';
import { Assistant } from './Assistant';
import { submitQuestion, useConversation } from './conversation';
import '#page/ui/theme.css';

// With `spy` the module keeps its real exports, wrapped so that single ones can be given another
// implementation.
vi.mock('#page/outside/ai/assistant', { spy: true });

interface Stream extends PromiseWithResolvers<void> {
  readonly send: (piece: string) => void;
  readonly signal: AbortSignal | undefined;
}

let streams: Stream[] = [];

beforeEach(async () => {
  streams = [];
  vi.mocked(streamAssistantAnswer).mockImplementation((_, send, signal) => {
    const stream = { ...Promise.withResolvers<void>(), send, signal };
    // Makes the fake end as an aborted request would; otherwise code that waits for the answer
    // would hang.
    signal?.addEventListener('abort', stream.reject);
    streams.push(stream);
    return stream.promise;
  });
  resetUserState();
  changeHub({ view: 'library' });
  await page.viewport(1000, 800);
  await render(
    <>
      <Assistant />
      <ModalHost />
    </>,
  );
});

/**
 * The exact match is needed to tell "Clear" in the dialog from "Clear Chat" in the panel.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
const log = page.getByRole('log');
const texts = () => useConversation.getState().messages.map(({ text }) => text);

test("the opening's question is asked once, and its answer goes on while the panel is closed", async () => {
  openAssistant('Where?');
  await expect.poll(() => streams).toHaveLength(1);
  await userEvent.keyboard('{Escape}');
  await expect.element(log).not.toBeInTheDocument();
  // Sent while the panel is closed: the request must outlive the panel's components.
  streams[0]?.send('**Here** [GUIDE:unknown]');
  streams[0]?.resolve();
  await button('AI Assistant').click();
  // The bold marks are gone, and the text of the copy icon follows "Here" directly, so the unknown
  // guide has left no button. One "Where?" shows up between greeting and answer.
  await expect.element(log).toHaveTextContent(/^Hello!.*Where\?Here content_copy/);
  await expect.element(page.getByRole('textbox')).toHaveFocus();
  // Opening the panel again has not asked the question a second time.
  expect(streams).toHaveLength(1);
});

test('Stop, Clear and signing out each end the request', async () => {
  openAssistant('One');
  // The panel slides in. On a busy machine it can seem to rest between two frames, and a click then misses.
  const panel = page.getByRole('dialog');
  await expect.poll(() => panel.query()?.getBoundingClientRect().right).toBeCloseTo(innerWidth);
  await button('Stop').click();
  await expect.element(log).toHaveTextContent(/Onecancelled$/);

  await page.getByRole('textbox').fill('Two');
  await button('Send').click();
  // This stream is never settled by the test, so only clearing can end it.
  streams[1]?.send('Half');
  await button('Clear Chat').click();
  await button('Clear').click();
  await expect.poll(texts).toEqual([expect.stringContaining('Hello!')]);

  const third = submitQuestion('Three');
  // Comes while the third answer is pending. Awaiting it afterwards shows that the abort settles
  // it, and the empty list that the late end adds no message.
  resetUserState();
  await third;
  expect(streams.map(({ signal }) => signal?.aborted)).toEqual([true, true, true]);
  expect(texts()).toEqual([]);
});

test.each([
  ['Proxy Error (403): Forbidden', expect.stringContaining('Session expired')],
  ['Proxy Error (500): order 14035', 'Proxy Error (500): order 14035'],
  ['', 'An unknown error has occurred.'],
])('the failure %j replaces the pending answer', async (message, shown) => {
  const answered = submitQuestion(' Why? ');
  // Returns without waiting for a stream, since the first question is still open; the texts below
  // show that it was not added.
  await submitQuestion('Ignored meanwhile');
  streams[0]?.reject(new Error(message));
  await answered;
  expect(texts()).toEqual([' Why? ', shown]);
});

test('an answer without any text does not stay pending', async () => {
  const answered = submitQuestion('Why?');
  streams[0]?.resolve();
  await answered;
  expect(texts()).toEqual(['Why?', 'I cannot answer that question.']);
});

// The positions follow from the window height of 800 and the button's 56 px, starting at 800 - 100
// = 700.
test('the button is dragged within the window below its title bar, and only a press within 5 px is a click', async () => {
  const titleBar = document.createElement('header');
  titleBar.className = 'titlebar';
  document.body.append(titleBar);
  onTestFinished(() => titleBar.remove());
  const element = button('AI Assistant').element() as HTMLElement;
  // Events made by a script belong to no active pointer, and the real method would throw for them.
  vi.spyOn(element, 'setPointerCapture').mockReturnValue();
  async function drag(...offsets: number[]) {
    const events = [['down', 0], ...offsets.map((y) => ['move', y] as const), ['up', 0]] as const;
    for (const [type, clientY] of events) {
      element.dispatchEvent(new PointerEvent(`pointer${type}`, { clientY, bubbles: true }));
      // Leaves time for a render between events, as the button's handlers read the press from the
      // last render.
      await new Promise(requestAnimationFrame);
    }
    return element.style.top;
  }
  // 6 px is past the threshold, so going back to the start still counts as a drag.
  expect(await drag(6, 0)).toBe('700px');
  // 700 - 900 is above the window, so the button stops at the title bar's lower edge; the next
  // drag stops at 800 - 56 = 744.
  expect(await drag(-900)).toBe('32px');
  expect(await drag(900)).toBe('744px');
  await page.viewport(1000, 600);
  // The smaller window pulls the button up to 600 - 60 = 540.
  await expect.poll(() => element.style.top).toBe('540px');
  // No greeting yet, so none of the drags so far has opened the panel.
  expect(texts()).toEqual([]);
  // Exactly 5 px still counts as a click: the button moves along and the panel opens.
  expect(await drag(-5)).toBe('535px');
  await expect.element(log).toBeVisible();
});
