type Environment = Readonly<Record<string, string | undefined>>;

/** On Wayland every listing of screens and windows opens the system's own picker. */
export function listingOpensDialog(platform: string, environment: Environment): boolean {
  return platform === 'linux' && environment.XDG_SESSION_TYPE === 'wayland';
}

/** macOS attributes an unpackaged app's rights to the terminal that started it, and lists only that. */
export function terminalHoldsRights(platform: string, isPackaged: boolean): boolean {
  return platform === 'darwin' && !isPackaged;
}
