import type { Guide, GuideVideo } from './guide';

type Videos = Pick<
  Guide,
  'videoFiles' | 'videoNames' | 'videoRecordedAt' | 'videoAuthors' | 'videoNotes'
>;

/** The videos of a guide and the lists that run beside them. */
export function videosOf(guide: Guide): Videos {
  const { videoFiles, videoNames, videoRecordedAt, videoAuthors, videoNotes } = guide;
  return { videoFiles, videoNames, videoRecordedAt, videoAuthors, videoNotes };
}

/** Cuts the lists that run beside `videoFiles` to its length, so that no later video takes over what they say. */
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

/** Leaves videos out of a guide, each with its place in the lists that run beside `videoFiles`. */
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
