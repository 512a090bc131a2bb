/** The built-in music, and the music of one video. */
import type { Mp4Options } from '#page/outside/desktop';
import { oneOf, preference } from '#page/outside/preference';
import { initialMusicConfig, type MusicConfig } from './music-choice';

export const BUILTIN_TRACKS = [
  { id: 'luxury_chill', filename: 'luxury_chill.mp3', label: 'Luxury Chill' },
  { id: 'free', filename: 'free.mp3', label: 'Free' },
  { id: 'background_lounge', filename: 'background_lounge.mp3', label: 'Background Lounge' },
  { id: 'retro_night', filename: 'retro_night.mp3', label: 'Retro Night' },
  { id: 'lounge_cafe', filename: 'lounge_cafe.mp3', label: 'Lounge Cafe' },
] as const;

/** The track that the dialogs start with. The slide video's dialog only reads it. */
export const storedTrack = preference<string>('veldo_music_track', BUILTIN_TRACKS[0].filename, {
  parse: oneOf(...BUILTIN_TRACKS.map((track) => track.filename)),
});

export interface VideoMusic extends MusicConfig {
  /** The file name of the built-in track on show, whatever the source. */
  readonly defaultTrack: string;
}

export function initialVideoMusic(): VideoMusic {
  return { ...initialMusicConfig(), defaultTrack: storedTrack.get() };
}

/** An export cannot start like this. */
export function lacksMusicFile({ enabled, source, file }: MusicConfig): boolean {
  return enabled && source === 'custom' && !file;
}

type MusicOptions = Pick<
  Mp4Options,
  'includeMusic' | 'customMusic' | 'musicVolume' | 'defaultTrack'
>;

export async function musicOptions(music: VideoMusic): Promise<MusicOptions> {
  const { enabled, source, file, volume, defaultTrack } = music;
  const options = { includeMusic: enabled, musicVolume: volume, defaultTrack };
  if (!enabled || source !== 'custom' || !file) return options;
  const bufferData = new Uint8Array(await file.arrayBuffer());
  return { ...options, customMusic: { bufferData, name: file.name } };
}
