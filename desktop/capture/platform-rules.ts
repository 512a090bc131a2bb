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
  return platform !== 'win32' || Number(release.split('.')[2]) >= 22_000;
}
