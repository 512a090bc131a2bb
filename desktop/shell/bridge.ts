import { ipcMain, type BrowserWindow, type WebContents, type WebFrameMain } from 'electron';
import {
  type Answer,
  type Channel,
  type DesktopApi,
  type EventMember,
  type EventValues,
  type OneWayMember,
  type PageKind,
  type Reply,
  type RequestMember,
  channels,
  pageListens,
  pageLoaded,
} from '#bridge/channels';
import { log, messageOf } from './log';
import { samePage } from './links';

/** What is known of a window's page. */
interface Page {
  readonly kind: PageKind;
  readonly address: string;
  /** What the page listens to now. */
  readonly listening: Set<string>;
  /** What it has listened to at any time since it was loaded. */
  readonly heard: Set<string>;
}

type Handler = (...values: unknown[]) => unknown;

const pages = new Map<WebContents, Page>();
const handlers = new Map<string, Handler>();
/** Events that wait for a page that listens. */
let held: { readonly member: EventMember; readonly values: readonly unknown[] }[] = [];

/** Lets a window's page use the members of its kind, as long as it shows this address. */
export function admitPage(contents: WebContents, kind: PageKind, address: string): void {
  const page: Page = { kind, address, listening: new Set(), heard: new Set() };
  pages.set(contents, page);
  contents.on('render-process-gone', () => forget(page));
  contents.once('destroyed', () => pages.delete(contents));
}

/** The kind of page that a window shows, or undefined when it is none of the program's own. */
export function pageKindOf(contents: WebContents): PageKind | undefined {
  return pages.get(contents)?.kind;
}

/** Answers a member of `desktopApi`. What the handler throws reaches the page as its message. */
export function handle<M extends RequestMember | OneWayMember>(
  member: M,
  handler: (...values: Parameters<DesktopApi[M]>) => Answer<M> | Promise<Answer<M>>,
): void {
  handlers.set(member, handler as Handler);
}

/** Sends an event to a window's page, which misses it unless it listens. */
export function send<M extends EventMember>(
  member: M,
  window: BrowserWindow | undefined,
  ...values: EventValues<M>
): void {
  if (window && !window.isDestroyed()) window.webContents.send(channels[member].name, ...values);
}

/** Sends an event to the page that listens to it, now or as soon as there is one. */
export function deliver<M extends EventMember>(member: M, ...values: EventValues<M>): void {
  held.push({ member, values });
  for (const [contents, page] of pages) deliverHeld(contents, page);
}

/** Whether a window's page has listened to an event since it was loaded. */
export function hasListened(window: BrowserWindow, member: EventMember): boolean {
  return pages.get(window.webContents)?.heard.has(member) ?? false;
}

/** Opens every channel. A member without a handler says so. */
export function openBridge(): void {
  for (const [member, channel] of Object.entries(channels)) {
    if (channel.kind === 'request') {
      ipcMain.handle(channel.name, (event, ...values: unknown[]) =>
        reply(member, channel, event, values),
      );
    }
    if (channel.kind === 'one-way') {
      ipcMain.on(channel.name, async (event, ...values: unknown[]) => {
        const answer = await reply(member, channel, event, values);
        if ('failure' in answer) log(`${channel.name}: ${answer.failure}`);
      });
    }
  }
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
  channel: Channel<'request' | 'one-way'>,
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
    if (!handler) throw new Error(`"${member}" is not available in this version.`);
    return { value: await handler(...values) };
  } catch (error) {
    return { failure: messageOf(error) };
  }
}

function forget(page: Page | undefined): void {
  page?.listening.clear();
  page?.heard.clear();
}

function deliverHeld(contents: WebContents, page: Page): void {
  held = held.filter(({ member, values }) => {
    const channel = channels[member];
    if (!page.listening.has(member) || !channel.pages.includes(page.kind)) return true;
    contents.send(channel.name, ...values);
    return false;
  });
}
