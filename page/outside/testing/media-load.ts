/** Media jobs on a file that the benchmark has chosen in the page. */
import { desktop } from '../desktop';
import { loadVideo, withMediaFolder } from '../media-folder';

export function showFileInput(): void {
  document.body.append(Object.assign(document.createElement('input'), { type: 'file' }));
}

/** Returns the milliseconds, and the bytes of the result. */
export function cutSecond() {
  return timed((file) =>
    withMediaFolder(undefined, async (folder) => {
      const videoFile = await folder.send(file, file.name);
      const cut = await desktop.videoTrim({ videoFile, startTime: 5, endTime: 6 });
      return (await loadVideo(cut, file.name)).size;
    }),
  );
}

export function makeMp4() {
  return timed((file) =>
    withMediaFolder(undefined, async (folder) => {
      const videoFile = await folder.send(file, file.name);
      const request = { videoFile, introSlides: [], includeMusic: false };
      await desktop.videoAddIntroAndConvertToMp4(request);
      return 0;
    }),
  );
}

async function timed(work: (file: File) => Promise<number>) {
  const file = document.querySelector<HTMLInputElement>('body > input[type=file]')?.files?.[0];
  if (!file) throw new Error('No file has been chosen.');
  const start = performance.now();
  const bytes = await work(file);
  return { took: performance.now() - start, bytes };
}
