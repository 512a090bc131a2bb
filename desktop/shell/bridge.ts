import { ipcMain, type BrowserWindow, type WebContents, type WebFrameMain } from 'electron';
import {
  type Channel,
  type PageKind,
  type Reply,
  cancelRequest,
  pageListens,
  pageLoaded,
} from '#bridge/channel';
import {
  type EventMember,
  type HandledMember,
  type HandlerOf,
  type ValuesOf,
  channels,
} from '#bridge/channels';
import { messageOf } from '#model/errors';
import { samePage } from './links';
import { log } from './log';

/** What is known of a window's page. */
interface Page {
  readonly kind: PageKind;
  readonly address: string;
  /** What the page listens to now. */
  readonly listening: Set<string>;
  /** What it has listened to at any time since it was loaded. */
  readonly heard: Set<string>;
  /** Its long requests that are still running, by request id. */
  readonly requests: Map<unknown, AbortController>;
}

type Handler = (...values: unknown[]) => unknown;

const pages = new Map<WebContents, Page>();
const handlers = new Map<string, Handler>();
/** Events that are queued until a page subscribes. */
let held: { readonly member: EventMember; readonly values: readonly unknown[] }[] = [];

/** Lets a window's page use the members of its kind, as long as it shows this address. */
export function admitPage(contents: WebContents, kind: PageKind, address: string): void {
  const page: Page = { kind, address, listening: new Set(), heard: new Set(), requests: new Map() };
  pages.set(contents, page);
  contents.on('render-process-gone', () => forget(page));
  contents.once('destroyed', () => {
    forget(page);
    pages.delete(contents);
  });
}

/** The kind of page that a window shows, or undefined when it is none of the program's own. */
export function pageKindOf(contents: WebContents): PageKind | undefined {
  return pages.get(contents)?.kind;
}

/** Registers the handler for a member of `desktopApi`. What the handler throws reaches the page as its message. */
export function handle<M extends HandledMember>(member: M, handler: HandlerOf<M>): void {
  handlers.set(member, handler as Handler);
}

/** Sends an event to a window's page, which misses it unless it listens. */
export function send<M extends EventMember>(
  member: M,
  window: BrowserWindow | undefined,
  ...values: ValuesOf<M>
): void {
  if (window && !window.isDestroyed()) window.webContents.send(channels[member].name, ...values);
}

/** Sends an event to the page that listens to it, now or as soon as there is one. */
export function deliver<M extends EventMember>(member: M, ...values: ValuesOf<M>): void {
  held.push({ member, values });
  for (const [contents, page] of pages) deliverHeld(contents, page);
}

/** Drops the events of a kind that are still waiting for a listener. */
export function discardHeld(member: EventMember): void {
  held = held.filter((event) => event.member !== member);
}

/** Whether a window's page has listened to an event since it was loaded. */
export function hasListened(window: BrowserWindow, member: EventMember): boolean {
  return pages.get(window.webContents)?.heard.has(member) ?? false;
}

/** Opens every channel. A member without a handler fails with a clear message. */
export function openBridge(): void {
  for (const [member, channel] of Object.entries(channels)) {
    if (channel.kind === 'request' || channel.kind === 'long-request') {
      ipcMain.handle(channel.name, (event, ...values: unknown[]) =>
        reply(member, channel, event, values),
      );
    }
    if (channel.kind === 'one-way') {
      ipcMain.on(channel.name, async (event, ...values: unknown[]) => {
        const result = await reply(member, channel, event, values);
        if ('failure' in result) log(`${channel.name}: ${result.failure}`);
      });
    }
  }
  ipcMain.on(cancelRequest, ({ sender }, id: unknown) =>
    pages.get(sender)?.requests.get(id)?.abort(),
  );
  ipcMain.on(pageLoaded, ({ sender }) => forget(pages.get(sender)));
  ipcMain.on(pageListens, ({ sender }, member: string, listens: boolean) => {
    const page = pages.get(sender);
    if (!page) return;
    if (!listens) return void page.listening.delete(member);
    page.listening.add(member);
    page.heard.add(member);
    deliverHeld(sender, page);
  });
}

interface Sender {
  readonly sender: WebContents;
  readonly senderFrame: WebFrameMain | null;
}

async function reply(
  member: string,
  channel: Channel,
  { sender, senderFrame }: Sender,
  values: unknown[],
): Promise<Reply> {
  try {
    const page = pages.get(sender);
    const allowed =
      page &&
      senderFrame &&
      !senderFrame.parent &&
      channel.pages.includes(page.kind) &&
      samePage(senderFrame.url, page.address);
    if (!allowed) throw new Error(`This page may not use "${member}".`);
    const handler = handlers.get(member);
    if (!handler) throw new Error(`"${member}" has no handler: its start-up step failed.`);
    const isLong = channel.kind === 'long-request';
    return { value: await (isLong ? runCancellable(page, handler, values) : handler(...values)) };
  } catch (error) {
    return { failure: messageOf(error) };
  }
}

/** The last value of a long request is its id. The handler gets a signal in its place. */
async function runCancellable(page: Page, handler: Handler, values: unknown[]): Promise<unknown> {
  const id = values.at(-1);
  const controller = new AbortController();
  page.requests.set(id, controller);
  try {
    return await handler(...values.slice(0, -1), controller.signal);
  } finally {
    page.requests.delete(id);
  }
}

/** The page has reloaded, crashed or closed: its subscriptions are gone, and nobody awaits its requests. */
function forget(page: Page | undefined): void {
  if (!page) return;
  page.listening.clear();
  page.heard.clear();
  for (const request of page.requests.values()) request.abort();
}

function deliverHeld(contents: WebContents, page: Page): void {
  held = held.filter(({ member, values }) => {
    const channel = channels[member];
    if (!page.listening.has(member) || !channel.pages.includes(page.kind)) return true;
    contents.send(channel.name, ...values);
    return false;
  });
}
