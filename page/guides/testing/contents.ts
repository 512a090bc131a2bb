import type { Guide } from '#model/guide/guide';

/** Returns the contents of a guide's pictures and videos as text, in order. */
export async function contentsOf(guide: Guide | null): Promise<string[]> {
  const sources = guide?.frames.map((frame) => frame.sourceImage) ?? [];
  const videos = guide?.videoFiles?.filter((video) => video instanceof File) ?? [];
  const blobs = [...sources, ...(guide?.renderedFrames ?? []), ...videos];
  return Promise.all(blobs.map((blob) => blob.text()));
}
