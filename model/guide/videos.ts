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
