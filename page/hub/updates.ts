/** Tells the user of a newer version and of the release notes. The program installs nothing itself. */
import { create } from 'zustand';
import { isNewerVersion, type VersionManifest } from '#model/version-manifest';
import { desktop, isAvailable } from '#page/outside/desktop';
import { onSessionChange } from '#page/session/session';

const checkIntervalMs = 60 * 60 * 1000;

export interface Updates {
  /** The manifest that named a newer version. Never cleared. */
  readonly updateInfo: VersionManifest | undefined;
  readonly isUpdateBannerVisible: boolean;
  readonly releaseNotesUrl: string | undefined;
}

export const useUpdates = create<Updates>(() => ({
  updateInfo: undefined,
  isUpdateBannerVisible: false,
  releaseNotesUrl: undefined,
}));

/** Checks now and every hour. Returns the function that stops it. */
export function watchForUpdates(): () => void {
  void fallbackUpdateCheck();
  void readReleaseNotesUrl();
  const timer = setInterval(() => void fallbackUpdateCheck(), checkIntervalMs);
  const unsubscribe = onSessionChange(({ user, userDocument }, before) => {
    if (user !== before.user || userDocument !== before.userDocument) void readReleaseNotesUrl();
  });
  return () => {
    clearInterval(timer);
    unsubscribe();
  };
}

/** Each check that finds a newer version shows the banner, even if the user closed it. */
async function fallbackUpdateCheck(): Promise<void> {
  if (!isAvailable('getVersion'))
    return console.warn('Update check functionality is not available in this environment.');
  try {
    const manifest = await desktop.getVersionManifest();
    if (manifest && isNewerVersion(manifest.version, await desktop.getVersion()))
      useUpdates.setState({ updateInfo: manifest, isUpdateBannerVisible: true });
  } catch (error) {
    console.error('Update check process failed:', error);
  }
}

export function closeUpdateBanner(): void {
  useUpdates.setState({ isUpdateBannerVisible: false });
}

async function readReleaseNotesUrl(): Promise<void> {
  try {
    const manifest = await desktop.getVersionManifest();
    if (manifest?.notesUrl) useUpdates.setState({ releaseNotesUrl: manifest.notesUrl });
  } catch (error) {
    console.error('Failed to fetch release notes URL:', error);
  }
}
