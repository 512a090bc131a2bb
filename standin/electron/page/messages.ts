import { type Packed, fromBody, isSmall, pack, toBody, unpack } from '../wire';
import type { Envelope, Services, Setup, SmallMessage, ToPage } from './protocol';

declare const setup: Setup;

type Take = (...values: unknown[]) => void;

const global = globalThis as unknown as Record<string, unknown>;
const sendText = global[setup.sender] as (text: string) => void;
delete global[setup.sender];

const documentName = crypto.randomUUID?.() ?? String(Math.random());
let sent = 0;
let calls = 0;
const waiting = new Map<number, { resolve: Take; reject: (error: Error) => void }>();
let takeEvent: (channel: string, values: unknown[]) => void = () => {};

export const nextCall = () => ++calls;

export function onEvent(listener: typeof takeEvent) {
  takeEvent = listener;
}

/** Throws in the caller when a value cannot cross. */
export function post(kind: Envelope['kind'], channel: string, values: unknown[], call = 0) {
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
  const about = new URLSearchParams({ ...stringValues(envelope), key: setup.messageKey });
  void fetch(addressOf(about), { method: 'POST', body: new Blob(toBody(packed)) });
}

export function request(
  kind: 'invoke' | 'ask',
  channel: string,
  values: unknown[],
): Promise<unknown> {
  return new Promise((resolve, reject) => {
    const call = nextCall();
    waiting.set(call, { resolve, reject });
    try {
      post(kind, channel, values, call);
    } catch (error) {
      waiting.delete(call);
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

/** Shows a box, and holds the page until the person has answered. */
export function askInBox(kind: 'alert' | 'confirm', text: string): boolean {
  const about = { document: documentName, box: kind, key: setup.messageKey };
  const question = new XMLHttpRequest();
  question.open('POST', addressOf(new URLSearchParams(about)), false);
  question.send(text);
  return question.responseText === 'true';
}

/** Set while a big message is being fetched: those after it wait, so that none overtakes another. */
let queue: Promise<void> | undefined;

export function receive(message: ToPage) {
  if (!queue && !message.fetch) return take(message, contentOf(message));
  const mine = (queue ?? Promise.resolve())
    .then(async () =>
      take(message, message.fetch ? await fetchContent(message.fetch) : contentOf(message)),
    )
    .catch((error: unknown) => console.error('A message of the desktop process was lost', error))
    .finally(() => {
      if (queue === mine) queue = undefined;
    });
  queue = mine;
}

function take({ kind, channel = '', call = 0, error }: ToPage, content: Packed) {
  const values = unpack(content) as unknown[];
  if (kind === 'event') return takeEvent(channel, values);
  const caller = waiting.get(call);
  waiting.delete(call);
  if (error === undefined) caller?.resolve(values[0]);
  else caller?.reject(new Error(error));
}

async function fetchContent(name: string): Promise<Packed> {
  const about = new URLSearchParams({ fetch: name });
  const response = await fetch(addressOf(about));
  return fromBody(new Uint8Array(await response.arrayBuffer()));
}

/** The page's own origin where it can be, since a page's policy may allow no other. */
function addressOf(about: URLSearchParams): string {
  const own = location.hostname.endsWith('.localhost');
  return `${own ? location.origin : 'http://message.localhost'}${setup.messagePath}?${about}`;
}

const stringValues = (record: object) =>
  Object.fromEntries(Object.entries(record).map(([key, value]) => [key, String(value)]));

const contentOf = ({ json = '[]', bytes = [] }: ToPage): Packed => ({
  json,
  bytes: bytes.map(fromBase64),
});

// Newer than the types that this folder is checked with, since the other half of it runs on Node.
const toBase64 = (bytes: Uint8Array) => (bytes as Uint8Array & { toBase64(): string }).toBase64();
const fromBase64 = (text: string) =>
  (Uint8Array as unknown as { fromBase64(text: string): Uint8Array }).fromBase64(text);
