/** How a channel between a page and the desktop process is declared. */

/** The kinds of windows that load a preload script. */
export type PageKind = 'main' | 'recorder' | 'picker' | 'overlay' | 'countdown';

export type ChannelKind = 'request' | 'long-request' | 'one-way' | 'event';

export interface Channel<
  Kind extends ChannelKind = ChannelKind,
  Values extends unknown[] = unknown[],
  Result = unknown,
> {
  readonly kind: Kind;
  readonly name: string;
  /** The pages that may use it; all others are refused. */
  readonly pages: readonly PageKind[];
  /** Never set: it only carries the member's types. */
  readonly types?: { readonly values: Values; readonly result: Result };
}

/** A call whose result the page awaits. Without `pages`, only the main page may use a channel. */
export function request<Values extends unknown[], Result>(name: string, ...pages: PageKind[]) {
  return channel<'request', Values, Result>('request', name, pages);
}

/**
 * A request that can be cancelled. The page may pass an `AbortSignal` after the values, none of which may be
 * optional. The handler always gets one, which is also aborted when the page goes away.
 */
export function longRequest<Values extends unknown[], Result>(name: string, ...pages: PageKind[]) {
  return channel<'long-request', Values, Result>('long-request', name, pages);
}

/** A call without a result. */
export function oneWay<Values extends unknown[] = []>(name: string, ...pages: PageKind[]) {
  return channel<'one-way', Values, void>('one-way', name, pages);
}

/** An event that the desktop process sends and the page subscribes to. */
export function event<Values extends unknown[] = []>(name: string, ...pages: PageKind[]) {
  return channel<'event', Values, void>('event', name, pages);
}

function channel<Kind extends ChannelKind, Values extends unknown[], Result>(
  kind: Kind,
  name: string,
  pages: PageKind[],
): Channel<Kind, Values, Result> {
  return { kind, name, pages: pages.length ? pages : ['main'] };
}

/** The response to a request. A failure travels as its message, so that the page sees nothing else of it. */
export type Reply = { readonly value: unknown } | { readonly failure: string };

/** Channels of the preload script itself: its page has loaded, subscribes to an event, or cancels a request. */
export const pageLoaded = 'page-loaded';
export const pageListens = 'page-listens';
export const cancelRequest = 'cancel-request';
