/**
 * The background music of video exports, remembered for the next one. The user's document keeps whether it is on and
 * how loud; the desktop process keeps a copy of the user's own track. Failures are only logged.
 */
import { desktop, isAvailable, type MusicPreferenceRequest } from '#page/outside/desktop';
import { currentSession } from '#page/session/session';
import { updateUserSettings } from '#page/session/settings';

export interface MusicConfig {
  readonly enabled: boolean;
  readonly source: 'default' | 'custom';
  readonly file: File | undefined;
  /** From 0 to 1. */
  readonly volume: number;
}

/** Belongs to the machine, like the stored copy, and so outlives a sign-out. */
let savedMusicFile: File | undefined;

export async function loadSavedMusic(): Promise<void> {
  try {
    const stored = await desktop.getMusicPreference();
    if (stored?.source !== 'custom' || !stored.file) return;
    const { bufferData, name, type } = stored.file;
    savedMusicFile = new File([new Uint8Array(bufferData)], name, { type: type || 'audio/mp3' });
  } catch (error) {
    console.error('Error loading saved MP3:', error);
  }
}

/** The choice that a video dialog opens with. */
export function initialMusicConfig(): MusicConfig {
  const { enabled, volume } = currentSession().userSettings.musicPreferences;
  return { enabled, volume, source: savedMusicFile ? 'custom' : 'default', file: savedMusicFile };
}

/** Call it when an export starts. The export need not wait for either write. */
export function rememberMusicConfig(config: MusicConfig): void {
  const { enabled, volume } = config;
  void updateUserSettings({ musicPreferences: { enabled, volume } });
  void saveMusicFile(config);
}

export async function saveMusicFile(config: MusicConfig): Promise<void> {
  const { enabled, source, volume } = config;
  const track = source === 'custom' ? config.file : undefined;
  try {
    const file = track && (await describeTrack(track));
    const result = await desktop.saveMusicPreference({ enabled, source, volume, file });
    if (!result.success) return console.error('Failed to save music preference:', result.error);
    // The program's own copy is still there when the user has moved the file.
    if (track) await loadSavedMusic();
    else if (source === 'default') savedMusicFile = undefined;
  } catch (error) {
    console.error('Error saving music file:', error);
  }
}

/** The bytes cross the bridge only if the track is not a file on disk. */
async function describeTrack(track: File): Promise<MusicPreferenceRequest['file']> {
  const { name, type } = track;
  const path = pathOf(track);
  if (path) return { name, type, path };
  return { name, type, bufferData: new Uint8Array(await track.arrayBuffer()) };
}

function pathOf(track: File): string | null {
  try {
    return isAvailable('getFilePath') ? desktop.getFilePath(track) : null;
  } catch (error) {
    console.error('Error getting the path of the music file:', error);
    return null;
  }
}
