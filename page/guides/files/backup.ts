import { changePictures, picturesOf, withoutHiddenFrames } from '#model/guide/frames/pictures';
import type { Guide } from '#model/guide/guide';
import { filterVideos } from '#model/guide/videos';
import type { FileWriter } from '#page/outside/private-files';
import { readFinishedGuide } from '../frame-updates';
import { isLostPicture } from '../records';
import { getFoldersForUser, getGuidesForUser } from '../store';
import { guideForFile } from './guide-json';
import { jsonPieces, UnreadableBlob } from './json-writer';

/**
 * Writes all guides and folders of an account, including the trash, as JSON lines: a header with
 * the folders, then one line per guide. Returns the titles of the guides that had a missing or unreadable picture or
 * video, which was skipped.
 */
export async function writeBackup(userId: string, writer: FileWriter): Promise<readonly string[]> {
  const [guides, folders] = await Promise.all([
    getGuidesForUser(userId),
    getFoldersForUser(userId),
  ]);
  const incomplete: string[] = [];
  await writer.write(`${JSON.stringify({ guideCount: guides.length, folders })}\n`);
  for (const { id } of guides) {
    const guide = await readFinishedGuide(id);
    if (guide && !(await writeGuide(writer, guide))) incomplete.push(guide.title);
  }
  return incomplete;
}

/** Returns false if some of the guide's media had to be skipped. */
async function writeGuide(writer: FileWriter, guide: Guide): Promise<boolean> {
  const start = writer.size();
  const readable = filterVideos(guide, (video) => video instanceof File);
  const videoFiles = readable.videoFiles?.flatMap((video) =>
    video instanceof File
      ? { base64: video, name: video.name || 'video.webm', type: video.type }
      : [],
  );
  try {
    for await (const piece of jsonPieces({ ...guideForFile(readable), videoFiles }))
      await writer.write(piece);
    await writer.write('\n');
    return readable === guide && !picturesOf(withoutHiddenFrames(guide)).some(isLostPicture);
  } catch (error) {
    if (!(error instanceof UnreadableBlob)) throw error;
    await writer.cut(start);
    await writeGuide(writer, withoutBlob(guide, error.blob));
    return false;
  }
}

function withoutBlob(guide: Guide, blob: Blob): Guide {
  const pictures = changePictures(guide, (picture) => (picture === blob ? new Blob([]) : picture));
  return filterVideos({ ...guide, ...pictures }, (video) => video !== blob);
}
