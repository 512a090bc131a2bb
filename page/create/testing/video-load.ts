/** The page's side of the video benchmark. */
import { type Timing, timed } from '#page/ui/testing/timed';
import { extractFrames } from '../sources/video-frames';

/** Takes pictures of the video in the page's file input. */
export function timeExtraction(count: number): Promise<Timing> {
  const file = document.querySelector('input')?.files?.[0];
  if (!file) throw new Error('No video is chosen.');
  return timed(() => extractFrames(file, count, new AbortController().signal));
}
