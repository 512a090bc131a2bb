type Environment = Readonly<Record<string, string | undefined>>;

/** On Wayland every listing of screens and windows opens the system's own picker. */
export function listingOpensDialog(platform: string, environment: Environment): boolean {
  return platform === 'linux' && environment.XDG_SESSION_TYPE === 'wayland';
}

/** macOS attributes an unpackaged app's rights to the terminal that started it, and lists only that. */
export function terminalHoldsRights(platform: string, isPackaged: boolean): boolean {
  return platform === 'darwin' && !isPackaged;
}

/** Windows 10 may show a transparent window in white (electron/electron#48592). Windows 11 starts at build 22000. */
export function showsTransparency(platform: string, release: string): boolean {
  return platform !== 'win32' || buildOf(release) >= 22_000;
}

/**
 * Whether content protection takes a window out of captures. Before version 2004 (build 19041), Windows shows a black
 * one instead. Newer versions of macOS may show it all the same. Linux has no such protection.
 */
export function canLeaveOutOfCaptures(platform: string, release: string): boolean {
  return platform === 'darwin' || (platform === 'win32' && buildOf(release) >= 19_041);
}

const buildOf = (release: string) => Number(release.split('.')[2]);
