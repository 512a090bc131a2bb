/*
 * Times the word list of past questions inside this process, then the chat in the running program.
 * For the chat, a local HTTP server takes the place of the AI and passes each posted question on
 * as its own `question` event, with the response still open. The benchmark awaits that event to
 * time the request, then writes the answer in pieces on the same response while a watcher in the
 * page records pauses.
 */
import { once } from 'node:events';
import { createServer, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { text as readText } from 'node:stream/consumers';
import { setTimeout as sleep } from 'node:timers/promises';
import { defaultRange, inRange } from '#model/assistant/query-log';
import { mostUsedWords } from '#model/assistant/words';
import { startScriptedAi } from '#standin/ai/service';
import { launchSignedIn } from '../../e2e/support/signed-in';
import { loopbackMedian } from '../support/bare-work';
import { median, report } from '../support/report';

const PIECES = 2000;

export default async function assistant(): Promise<void> {
  measureWordList();
  await measureChat();
}

function measureWordList(): void {
  // The number after `factura-` repeats every 3,000 queries while the customer number is new in
  // each, so the text holds both recurring and unique words. The timestamps reach back 50,000
  // seconds, nearly 14 hours.
  const queries = Array.from({ length: 50_000 }, (_, index) => ({
    id: String(index),
    query: `¿Cómo puedo cambiar la factura-${index % 3000} del cliente ${index}, por favor?`,
    resolved: true,
    timestamp: new Date(Date.now() - index * 1000).toISOString(),
  }));
  const times = Array.from({ length: 5 }, () => {
    const start = performance.now();
    mostUsedWords(inRange(queries, defaultRange(new Date())));
    return performance.now() - start;
  });
  report('word list of 50,000 queries', median(times), { limit: 200 });
}

async function measureChat(): Promise<void> {
  const server = createServer((request, response) => {
    if (request.method !== 'POST') return void response.writeHead(204).end();
    void readText(request).then((body) => server.emit('question', response, body));
  });
  await once(server.listen(0, '127.0.0.1'), 'listening');
  const { port } = server.address() as AddressInfo;
  // Only its settings file is used: the scripted answer has just two pieces.
  const ai = await startScriptedAi({ PROXY_URL: `http://127.0.0.1:${port}/` });
  const guides = Array.from({ length: 1000 }, (_, guide) => ({
    title: `Guide ${guide}`,
    steps: Array.from({ length: 15 }, (_unused, step) => ({
      title: `Step ${step}`,
      description: `<p>Click <b>button ${guide}-${step}</b> in the top right corner, and wait.</p>`,
    })),
  }));
  const { page, stop } = await launchSignedIn({ env: ai.env, guides });
  try {
    await page.getByRole('button', { name: 'AI Assistant' }).click();
    const input = page.getByPlaceholder('Type your question');
    await input.fill('How?');
    // The listener has to exist before Enter is pressed, as `once` misses an event emitted
    // earlier.
    const received = once(server, 'question');
    const start = performance.now();
    await input.press('Enter');
    const [response, body] = await received;
    // Arguments are evaluated in order, so the elapsed time is fixed before the loopback requests
    // run.
    report('Enter to request, 1,000 guides of 15 steps', performance.now() - start, {
      yardstick: await loopbackMedian(Buffer.byteLength(body), 5),
    });

    const pauses = await page.evaluateHandle(watchPauses);
    await sendAnswer(response);
    await page.locator('[role=log][aria-busy=false]').waitFor();
    const pause = await pauses.evaluate(({ longest }) => longest);
    report('longest pause while 50 kB arrive in 2,000 pieces', pause, { limit: 50 });
  } finally {
    await stop();
    await ai.close();
    server.close();
  }
}

async function sendAnswer(response: ServerResponse): Promise<void> {
  const pieces = [
    '\nOpen the **menu** first, ',
    'then choose the settings.',
    '\n* Press **Save** to end',
    ', and wait for a moment. ',
  ];
  // The four pieces hold 100 bytes together, so 2,000 pieces make 500 rounds, or 50 kB. The sleeps
  // spread them over at least 4 seconds.
  for (let index = 0; index < PIECES; index++) {
    response.write(pieces[index % pieces.length]);
    await sleep(2);
  }
  response.end();
}

/** Runs in the page. */
function watchPauses(): { readonly longest: number } {
  const pauses = { longest: 0 };
  let lastTick = performance.now();
  // A busy page delays the tick: ticks at 10 ms and 75 ms give a pause of 65. The object is
  // changed in place, so a handle to it reads the latest value.
  setInterval(() => {
    pauses.longest = Math.max(pauses.longest, performance.now() - lastTick);
    lastTick = performance.now();
  });
  return pauses;
}
