import type { DesktopApi } from '#bridge/channels';

export type { DownloadEnd, SpellcheckData } from '#bridge/channels';

declare global {
  /** Installed by the preload script, with the members that this window may use. */
  // oxlint-disable-next-line no-var
  var desktopApi: Partial<DesktopApi> | undefined;
}

/** The desktop process. A member that this window may not use fails when it is asked for. */
export const desktop: DesktopApi = new Proxy({} as DesktopApi, {
  get(_target, member: keyof DesktopApi) {
    const found = globalThis.desktopApi?.[member];
    if (!found) throw new Error(`"${member}" is not available in this window.`);
    return found;
  },
});
