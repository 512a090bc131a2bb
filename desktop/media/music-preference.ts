/** The music choice for video exports, kept on this machine. All of it is synchronous, so saves never interleave. */
import { existsSync, mkdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import type {
  MusicPreference,
  MusicPreferenceRequest,
  SaveMusicResult,
  StoredMusicSettings,
} from '#bridge/media';
import { messageOf } from '#model/errors';
import { log } from '../shell/log';
import { baseName, safeFileName } from './files';

const settingsName = 'music_settings.json';
const customFolderName = 'custom_music';
const unnamedTrack = 'music.mp3';

type CustomTrack = Pick<StoredMusicSettings, 'customMusicPath' | 'customMusicName'>;

/**
 * Stores the track first and the settings last, so settings never name a track whose copy failed.
 * Errors are returned in the result, not thrown.
 */
export function saveMusicPreference(
  userData: string,
  request: MusicPreferenceRequest,
): SaveMusicResult {
  try {
    const { enabled, source, volume } = request;
    logRequest(request);
    log(`[music] UserDataPath: ${userData}`);
    const folder = join(userData, customFolderName);
    mkdirSync(folder, { recursive: true });
    const path = join(userData, settingsName);
    // Without a new track the earlier path and name are carried over, so a change of source does
    // not forget the custom track.
    const { customMusicPath, customMusicName } =
      storeCustomTrack(folder, request) ?? previousSettings(path);
    // Only the track is carried over. The other fields come from this request alone, and
    // `JSON.stringify` drops those that are undefined: after a save with volume 0.5, one that
    // sends just a source leaves no volume.
    const settings = { enabled, source, volume, customMusicPath, customMusicName };
    writeAtomically(path, JSON.stringify(settings, null, 2));
    return { success: true, path };
  } catch (error) {
    log(`[music] Error saving preferences: ${messageOf(error)}`);
    return { success: false, error: messageOf(error) };
  }
}

/** Returns null if nothing is stored or it cannot be read. */
export function getMusicPreference(userData: string): MusicPreference | null {
  try {
    const settings = readSettings(join(userData, settingsName));
    const path = settings?.source === 'custom' ? settings.customMusicPath : undefined;
    // No custom track in use, or its file is gone: the settings are returned without content, not
    // as null.
    if (!path || !existsSync(path)) return settings;
    const name = settings?.customMusicName || basename(path);
    return { ...settings, file: { name, bufferData: readFileSync(path), type: 'audio/mp3' } };
  } catch (error) {
    log(`[music] Error getting preferences: ${messageOf(error)}`);
    return null;
  }
}

/**
 * Logs whether a path and content were sent, but not the content itself, which can be a whole
 * song.
 */
function logRequest({ enabled, source, volume, file }: MusicPreferenceRequest): void {
  const summary = {
    enabled,
    source,
    volume,
    hasFile: Boolean(file),
    fileName: file?.name,
    hasPath: Boolean(file?.path),
    hasBuffer: Boolean(file?.bufferData),
  };
  log(`MAIN: music:savePreference called ${JSON.stringify(summary)}`);
}

function readSettings(path: string): StoredMusicSettings | null {
  if (!existsSync(path)) return null;
  const parsed: unknown = JSON.parse(readFileSync(path, 'utf8'));
  // `typeof null` is also 'object', so a file that holds just `null` passes and counts as nothing
  // stored. Arrays need their own check for the same reason.
  if (typeof parsed !== 'object' || Array.isArray(parsed)) {
    throw new Error(`${settingsName} holds no settings`);
  }
  return parsed;
}

/**
 * Damaged settings must not block a save, which replaces them anyway, so they count as empty here.
 */
function previousSettings(path: string): StoredMusicSettings {
  try {
    return readSettings(path) ?? {};
  } catch (error) {
    log(`[music] Replacing unreadable preferences: ${messageOf(error)}`);
    return {};
  }
}

/** Returns undefined if the request brings no new track. */
function storeCustomTrack(
  folder: string,
  { source, file }: MusicPreferenceRequest,
): CustomTrack | undefined {
  if (source !== 'custom' || !file) {
    const details = `Source: ${source}, File present: ${Boolean(file)}`;
    log(`[music] No custom file buffer provided or source is not custom. ${details}`);
    return undefined;
  }
  const { name, path, bufferData } = file;
  // Tracks whose names come out the same share one file, and the later one replaces the earlier. A
  // track with another name leaves the old file in the folder.
  const copy = join(folder, safeFileName(name, unnamedTrack));
  try {
    // A path wins over a buffer if both are sent.
    if (path) {
      log(`[music] Received custom file via path: ${path}`);
      // The source is read completely before anything is written, so the stored copy can itself be
      // the source.
      writeAtomically(copy, readFileSync(path));
      log(`[music] Successfully copied file to: ${copy}`);
    } else if (bufferData) {
      log(`[music] Received custom file via buffer: ${name}, Buffer size: ${bufferData.length}`);
      writeAtomically(copy, bufferData);
      log(`[music] Successfully wrote file to: ${copy}`);
    } else {
      // A file with neither path nor content is no new track, and the previous one stays.
      return undefined;
    }
  } catch (error) {
    log(`[music] Error ${path ? 'copying' : 'writing'} custom music file: ${messageOf(error)}`);
    // Passed on so that `saveMusicPreference` stops before it touches the settings.
    throw error;
  }
  return { customMusicPath: copy, customMusicName: baseName(name, unnamedTrack) };
}

/** A failed write leaves the previous file as it was. */
function writeAtomically(path: string, content: string | Uint8Array): void {
  // Next to the target, so the rename stays within one file system and replaces the old file in a
  // single step.
  const temporary = `${path}.tmp`;
  try {
    // `flush` brings the content to disk before the rename makes it current.
    writeFileSync(temporary, content, { flush: true });
    renameSync(temporary, path);
  } finally {
    // After a rename nothing is left under this name, which `force` tolerates; after a failed
    // write this removes the partial file.
    rmSync(temporary, { force: true });
  }
}
