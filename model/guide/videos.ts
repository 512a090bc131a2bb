import type { Guide, GuideVideo } from './guide';

type Videos = Pick<
  Guide,
  'videoFiles' | 'videoNames' | 'videoRecordedAt' | 'videoAuthors' | 'videoNotes'
>;

/** Returns a guide's videos and their parallel metadata arrays. */
export function videosOf(guide: Guide): Videos {
  const { videoFiles, videoNames, videoRecordedAt, videoAuthors, videoNotes } = guide;
  return { videoFiles, videoNames, videoRecordedAt, videoAuthors, videoNotes };
}

/** Truncates the metadata arrays to `videoFiles`, so that a new video inherits no stale entry. */
export function cutVideoLists(guide: Guide): Guide {
  const cut = <T>(list: readonly T[] | undefined) => list?.slice(0, guide.videoFiles?.length ?? 0);
  return {
    ...guide,
    videoNames: cut(guide.videoNames),
    videoRecordedAt: cut(guide.videoRecordedAt),
    videoAuthors: cut(guide.videoAuthors),
    videoNotes: cut(guide.videoNotes),
  };
}

/** Filters a guide's videos together with their entries in the metadata arrays. */
export function filterVideos(
  guide: Guide,
  keep: (video: GuideVideo, index: number) => boolean,
): Guide {
  const kept = guide.videoFiles?.map(keep) ?? [];
  if (kept.every(Boolean)) return guide;
  const rest = <T>(list: readonly T[] | undefined) => list?.filter((_, i) => kept[i] ?? true);
  return {
    ...guide,
    videoFiles: rest(guide.videoFiles),
    videoNames: rest(guide.videoNames),
    videoRecordedAt: rest(guide.videoRecordedAt),
    videoAuthors: rest(guide.videoAuthors),
    videoNotes: rest(guide.videoNotes),
  };
}

/** Replaces a video, which keeps its metadata. With an index outside the list, the video is appended. */
export function putVideo(guide: Guide, file: File, index: number): Guide {
  const videos = guide.videoFiles ?? [];
  if (index >= 0 && index < videos.length) {
    return { ...guide, videoFiles: videos.with(index, file) };
  }
  return { ...cutVideoLists(guide), videoFiles: [...videos, file] };
}

export function setVideoText(
  guide: Guide,
  field: 'videoNames' | 'videoNotes',
  index: number,
  text: string,
): Guide {
  return { ...guide, [field]: padded(guide[field] ?? [], index + 1).with(index, text) };
}

/** Moves a video with its metadata, so that it ends at position `to`. */
export function moveVideo(guide: Guide, from: number, to: number): Guide {
  const { videoFiles } = guide;
  if (!videoFiles?.[from]) return guide;
  const move = <T>(list: readonly T[]) =>
    list.toSpliced(from, 1).toSpliced(to, 0, ...list.slice(from, from + 1));
  const moveText = (list: readonly string[] | undefined) =>
    list?.length ? move(padded(list, videoFiles.length)) : list;
  return {
    ...guide,
    videoFiles: move(videoFiles),
    videoNames: moveText(guide.videoNames),
    videoRecordedAt: moveText(guide.videoRecordedAt),
    videoAuthors: moveText(guide.videoAuthors),
    videoNotes: moveText(guide.videoNotes),
  };
}

export function padded(list: readonly string[], length: number, filler = ''): string[] {
  return Array.from({ length: Math.max(length, list.length) }, (_, index) => list[index] ?? filler);
}
