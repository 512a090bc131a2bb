/**
 * The contract between the pages and the desktop process. Each area declares its members in a file of its own;
 * this one joins them, and derives the types of `desktopApi` and of the handlers.
 */
import { aiChannels } from './ai';
import { captureChannels } from './capture';
import type { Channel, ChannelKind } from './channel';
import { connectionChannels } from './connections';
import { fileChannels } from './files';
import { mediaChannels } from './media';
import { relayChannels } from './relays';
import { spellingChannels } from './spelling';
import { windowChannels } from './window';

export const channels = {
  ...windowChannels,
  ...fileChannels,
  ...spellingChannels,
  ...connectionChannels,
  ...aiChannels,
  ...relayChannels,
  ...captureChannels,
  ...mediaChannels,
};

/** Members that the preload script implements itself. */
export interface LocalApi {
  setZoomFactor(factor: number): void;
  getZoomFactor(): number;
  getFilePath(file: unknown): string | null;
  /** Aborts the long request that was sent with this id. */
  cancelRequest(id: string): void;
}

type Channels = typeof channels;
export type Member = keyof Channels;
type MemberOfKind<Kind extends ChannelKind> = {
  [M in Member]: Channels[M]['kind'] extends Kind ? M : never;
}[Member];

export type EventMember = MemberOfKind<'event'>;
export type HandledMember = Exclude<Member, EventMember>;

/** The arguments of a call, or what an event's callback receives. */
export type ValuesOf<M extends Member> = NonNullable<Channels[M]['types']>['values'];
export type ResultOf<M extends Member> = NonNullable<Channels[M]['types']>['result'];

/** Removes exactly the subscription that returned it. */
export type Unsubscribe = () => void;

type Signature<C> =
  C extends Channel<infer Kind, infer Values, infer Result>
    ? {
        request: (...values: Values) => Promise<Result>;
        'long-request': (...values: [...Values, signal?: AbortSignal]) => Promise<Result>;
        'one-way': (...values: Values) => void;
        event: (callback: (...values: Values) => void) => Unsubscribe;
      }[Kind]
    : never;

/** The desktop process as a page calls it. */
export type DesktopApi = LocalApi & { readonly [M in keyof Channels]: Signature<Channels[M]> };

/** What the desktop process registers for a member. */
export type HandlerOf<M extends HandledMember> = (
  ...values: M extends MemberOfKind<'long-request'>
    ? [...ValuesOf<M>, signal: AbortSignal]
    : ValuesOf<M>
) => ResultOf<M> | Promise<ResultOf<M>>;
