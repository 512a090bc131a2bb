/*
 * Builds finished recordings for tests, complete by default and open to overrides. Frames are
 * numbered so that a test can tell from a picture or its click which one it has.
 */
import type { ClickFrame, FinishedRecording, RecordingResult } from '#model/capture/records';

/** Frames of 200 by 100 pixels. Each holds its number as text, and is clicked that many pixels from the left. */
export function numberedFrames(count: number): ClickFrame[] {
  return Array.from({ length: count }, (_, index) => ({
    frame: new Blob([String(index)]),
    width: 200,
    height: 100,
    clickPoint: { x: index, y: 50 },
  }));
}

export function sampleRecording(
  result: Partial<RecordingResult> = {},
  options: Partial<Omit<FinishedRecording, 'result'>> = {},
): FinishedRecording {
  // Taken out first so that `clickCount` follows the frames: three given frames make it 3, unless
  // `result` sets another count, since it is spread last.
  const { clickFrames = numberedFrames(2) } = result;
  return {
    userId: 'anna',
    language: 'en-GB',
    noAiDescriptions: false,
    withAudio: false,
    autoFocus: false,
    ...options,
    result: {
      file: new File(['video'], 'take.webm', { type: 'video/webm' }),
      transcript: '',
      clickFrames,
      clickCount: clickFrames.length,
      videoDimensions: { width: 1920, height: 1080 },
      withCamera: false,
      hasAudio: false,
      ...result,
    },
  };
}
