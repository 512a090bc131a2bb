/** Helpers for a backup and import round trip with real files. */
import type { Guide } from '#model/guide/guide';
import { illustratedGuide, sampleFrame, samplePicture } from '#model/guide/testing/sample-guide';
import { importData } from '../files/import';
import {
  addOrUpdateGuide,
  createFolder,
  getFoldersForUser,
  getGuideById,
  getGuidesForUser,
} from '../store';
import { writeBackupFile } from './backup-file';

/** Returns the files that the test or benchmark selected in the page's file input. */
function chosenFiles(): File[] {
  return [...(document.querySelector('input')?.files ?? [])];
}

/** Saves guides with the chosen videos in each. */
export async function saveGuides(count: number): Promise<void> {
  await createFolder('Work', 'anna', '#ff0000');
  const [folder] = await getFoldersForUser('anna');
  for (let i = 0; i < count; i++) {
    const picture = samplePicture(`picture ${i}`);
    const guide = illustratedGuide({
      id: `guide_${i}`,
      title: `Guide ${i}`,
      folderId: i % 2 ? folder?.id : null,
      frames: [sampleFrame(picture)],
      renderedFrames: [picture],
      videoFiles: chosenFiles(),
    });
    await addOrUpdateGuide(guide);
  }
}

/** Writes a backup and hands it to the browser as a download. */
export async function download(): Promise<readonly string[]> {
  const { file, incomplete } = await writeBackupFile('anna');
  const link = document.createElement('a');
  link.href = URL.createObjectURL(file);
  link.download = 'all.veldb';
  link.click();
  return incomplete;
}

export async function importChosen(userId: string): Promise<number> {
  const [file] = chosenFiles();
  if (!file) throw new Error('No file is chosen');
  const { failed } = await importData(userId, file, () => {});
  return failed;
}

/** Returns a machine-independent summary: folders, and each guide's folder and media checksums. */
export async function summary(userId: string): Promise<unknown> {
  const folders = await getFoldersForUser(userId);
  const guides = [];
  for (const { id } of await getGuidesForUser(userId)) {
    const guide = await getGuideById(id);
    const folder = folders.find((f) => f.id === guide?.folderId)?.name;
    guides.push({ title: guide?.title, folder, media: guide && (await checksums(guide)) });
  }
  guides.sort((a, b) => (a.title ?? '').localeCompare(b.title ?? ''));
  return { folders: folders.map((folder) => folder.name), guides };
}

async function checksums(guide: Guide): Promise<string[]> {
  const videos = guide.videoFiles?.filter((video) => video instanceof File) ?? [];
  const found: string[] = [];
  for (const blob of [...guide.renderedFrames, ...videos]) {
    const hash = await crypto.subtle.digest('SHA-256', await blob.arrayBuffer());
    found.push(`${blob.size} ${new Uint8Array(hash).toHex()}`);
  }
  return found;
}
