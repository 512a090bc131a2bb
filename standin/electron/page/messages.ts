/*
 * Carries messages between this document and the desktop process. Outgoing ones pass through post,
 * which sends small ones as text over an injected binding and larger ones as the body of an HTTP
 * request. A request also gets a call number and leaves its promise in a shared map until an
 * answer with that number arrives. Incoming messages are dispatched at once, or wait in a queue
 * behind one that is still being fetched. Blocking dialogs bypass all this with a synchronous
 * request.
 */
import { type Packed, fromBody, isSmall, pack, toBody, unpack } from '../chromium/wire';
import type { Envelope, Services, Setup, SmallMessage, ToPage } from './protocol';

declare const setup: Setup;

type Resolver = (...values: unknown[]) => void;

const global = globalThis as unknown as Record<string, unknown>;
/**
 * Taken once and then deleted from the global object, so scripts that run later in this world
 * cannot look it up by name.
 */
const sendText = global[setup.sender] as (text: string) => void;
delete global[setup.sender];

/**
 * Browsers offer randomUUID only in secure contexts, so a page on plain http falls back to a
 * random number.
 */
const documentName = crypto.randomUUID?.() ?? String(Math.random());
let sent = 0;
let calls = 0;
const pending = new Map<number, { resolve: Resolver; reject: (error: Error) => void }>();
let eventListener: (channel: string, values: unknown[]) => void = () => {};

export const nextCall = () => ++calls;

export function onEvent(listener: typeof eventListener) {
  eventListener = listener;
}

/** Throws synchronously if a value cannot be serialized. */
export function post(kind: Envelope['kind'], channel: string, values: unknown[], call = 0) {
  // Packing comes before the order number is taken: a value that cannot be serialized throws
  // without leaving a gap in the sequence.
  const packed = pack(values);
  const envelope: Envelope = { document: documentName, order: sent++, kind, channel, call };
  if (isSmall(packed)) {
    const message: SmallMessage = {
      ...envelope,
      json: packed.json,
      bytes: packed.bytes.map(toBase64),
    };
    sendText(JSON.stringify(message));
    return;
  }
  const params = new URLSearchParams({ ...stringValues(envelope), key: setup.messageKey });
  void fetch(messageUrl(params), { method: 'POST', body: new Blob(toBody(packed)) });
}

export function request(
  kind: 'invoke' | 'ask',
  channel: string,
  values: unknown[],
): Promise<unknown> {
  return new Promise((resolve, reject) => {
    const call = nextCall();
    // Registered before posting, so that the entry exists whenever the answer comes.
    pending.set(call, { resolve, reject });
    try {
      post(kind, channel, values, call);
    } catch (error) {
      // Nothing was sent, so no answer would ever remove the entry. The caller gets a rejected
      // promise instead of a synchronous exception.
      pending.delete(call);
      reject(error as Error);
    }
  });
}

export function ask<S extends keyof Services>(
  service: S,
  ...values: Parameters<Services[S]>
): Promise<Awaited<ReturnType<Services[S]>>> {
  return request('ask', service, values) as Promise<Awaited<ReturnType<Services[S]>>>;
}

/** Shows a dialog and blocks the page until the user answers. */
export function showBlockingDialog(kind: 'alert' | 'confirm', text: string): boolean {
  const params = { document: documentName, box: kind, key: setup.messageKey };
  const xhr = new XMLHttpRequest();
  // The false makes the request synchronous: send returns only once the response is there, which
  // is what blocks the page.
  xhr.open('POST', messageUrl(new URLSearchParams(params)), false);
  xhr.send(text);
  return xhr.responseText === 'true';
}

/** Set while a large message is being fetched. Later messages wait for it, to preserve order. */
let queue: Promise<void> | undefined;

export function receive(message: ToPage) {
  // A small message also waits if a queue exists. If large A is followed by small B, B has its
  // content already but is chained behind A's fetch.
  if (!queue && !message.fetch) return dispatch(message, contentOf(message));
  const mine = (queue ?? Promise.resolve())
    .then(async () =>
      dispatch(message, message.fetch ? await fetchContent(message.fetch) : contentOf(message)),
    )
    .catch((error: unknown) => console.error('A message of the desktop process was lost', error))
    .finally(() => {
      // Only the last link clears the queue. When A finishes while B is chained behind it, the
      // queue is already B's promise and must stay.
      if (queue === mine) queue = undefined;
    });
  queue = mine;
}

function dispatch({ kind, channel = '', call = 0, error }: ToPage, content: Packed) {
  const values = unpack(content) as unknown[];
  if (kind === 'event') return eventListener(channel, values);
  // Call numbers start at 1, so the default 0 matches no caller, and an answer without a caller is
  // ignored.
  const caller = pending.get(call);
  pending.delete(call);
  if (error === undefined) caller?.resolve(values[0]);
  else caller?.reject(new Error(error));
}

async function fetchContent(name: string): Promise<Packed> {
  const params = new URLSearchParams({ fetch: name });
  const response = await fetch(messageUrl(params));
  return fromBody(new Uint8Array(await response.arrayBuffer()));
}

/** Uses the page's own origin where possible, since its CSP may allow no other. */
function messageUrl(params: URLSearchParams): string {
  const own = location.hostname.endsWith('.localhost');
  return `${own ? location.origin : 'http://message.localhost'}${setup.messagePath}?${params}`;
}

const stringValues = (record: object) =>
  Object.fromEntries(Object.entries(record).map(([key, value]) => [key, String(value)]));

const contentOf = ({ json = '[]', bytes = [] }: ToPage): Packed => ({
  json,
  bytes: bytes.map(fromBase64),
});

// Not in the lib types of this folder, which is shared with code that runs on Node.
const toBase64 = (bytes: Uint8Array) => (bytes as Uint8Array & { toBase64(): string }).toBase64();
const fromBase64 = (text: string) =>
  (Uint8Array as unknown as { fromBase64(text: string): Uint8Array }).fromBase64(text);
