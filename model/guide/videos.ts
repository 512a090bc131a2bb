import type { Guide } from './guide';

type Videos = Pick<
  Guide,
  'videoFiles' | 'videoNames' | 'videoRecordedAt' | 'videoAuthors' | 'videoNotes'
>;

/** The videos of a guide and the lists that run beside them. */
export function videosOf(guide: Guide): Videos {
  const { videoFiles, videoNames, videoRecordedAt, videoAuthors, videoNotes } = guide;
  return { videoFiles, videoNames, videoRecordedAt, videoAuthors, videoNotes };
}

/** Takes videos out of a guide, each with its place in the lists that run beside `videoFiles`. */
export function withoutVideos(guide: Guide, gone: ReadonlySet<number>): Guide {
  if (!gone.size) return guide;
  const rest = <T>(list: readonly T[] | undefined) => list?.filter((_, index) => !gone.has(index));
  return {
    ...guide,
    videoFiles: rest(guide.videoFiles),
    videoNames: rest(guide.videoNames),
    videoRecordedAt: rest(guide.videoRecordedAt),
    videoAuthors: rest(guide.videoAuthors),
    videoNotes: rest(guide.videoNotes),
  };
}
