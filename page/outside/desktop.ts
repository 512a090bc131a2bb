import { type DesktopApi, type Member, channels } from '#bridge/channels';

export type { DownloadEnd } from '#bridge/files';
export type {
  Compression,
  Mp4AssemblyResult,
  Mp4Options,
  MusicPreferenceRequest,
  NarrationTrack,
  SharedFile,
} from '#bridge/media';
export { NOTHING_LEFT_AFTER_TRIM } from '#bridge/media';
export type { SpellcheckData } from '#bridge/spelling';

type Call = (...values: unknown[]) => unknown;

declare global {
  /** Installed by the preload script, with the members that this window may use. */
  // oxlint-disable-next-line no-var
  var desktopApi: Partial<DesktopApi> | undefined;
}

/** The desktop process. Reading a member that this window may not use throws. */
export const desktop: DesktopApi = new Proxy({} as DesktopApi, {
  get(_target, member: Member) {
    const call = globalThis.desktopApi?.[member] as Call | undefined;
    if (!call) throw new Error(`"${member}" is not available in this window.`);
    return member in channels && channels[member].kind === 'long-request'
      ? cancellable(call)
      : call;
  },
});

/** Whether this window has the member, for features that can do without it. */
export function isAvailable(member: keyof DesktopApi): boolean {
  return globalThis.desktopApi?.[member] !== undefined;
}

/** A signal cannot cross the bridge, so the request carries an id by which it is cancelled. */
function cancellable(call: Call): Call {
  return async (...values) => {
    const signal = values.find((value) => value instanceof AbortSignal);
    signal?.throwIfAborted();
    const id = crypto.randomUUID();
    const { promise: aborted, reject } = Promise.withResolvers<never>();
    const cancel = () => {
      desktop.cancelRequest(id);
      reject(signal?.reason);
    };
    signal?.addEventListener('abort', cancel);
    try {
      // An absent signal may have been passed as `undefined`.
      const args = values.at(-1) === signal ? values.slice(0, -1) : values;
      return await Promise.race([call(...args, id), aborted]);
    } finally {
      signal?.removeEventListener('abort', cancel);
    }
  };
}
