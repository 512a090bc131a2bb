/** Merging a further recording into a guide. */
import type { Guide } from '../guide';
import { cutVideoLists, padded } from '../videos';
import { appendFrame } from './step-images';

/** The place that the user chose for new steps. */
export interface StepPlace {
  /** Undefined: before the first step. */
  readonly afterStepId: string | undefined;
  /** Counts only if that step has been deleted. */
  readonly index: number;
}

export interface AddedVideo {
  readonly file: File;
  /** Without one, the video is named after its number. */
  readonly name: string | undefined;
  readonly recordedAt: string;
  readonly author: string;
}

/** The steps' `frameIndex` counts from the first of these frames. */
export interface AddedRecording extends Pick<Guide, 'steps' | 'frames' | 'renderedFrames'> {
  readonly video: AddedVideo | undefined;
}

export function insertRecording(guide: Guide, place: StepPlace, added: AddedRecording): Guide {
  const extended = added.frames.reduce(
    (result, frame, index) => appendFrame(result, frame, added.renderedFrames[index]),
    guide,
  );
  const offset = extended.frames.length - added.frames.length;
  const steps = added.steps.map((step) =>
    step.frameIndex == null ? step : { ...step, frameIndex: offset + step.frameIndex },
  );
  const merged = {
    ...extended,
    steps: extended.steps.toSpliced(indexOfPlace(guide, place), 0, ...steps),
  };
  return added.video ? appendVideo(merged, added.video) : merged;
}

/** The index that the first new step gets. */
export function indexOfPlace({ steps }: Pick<Guide, 'steps'>, place: StepPlace): number {
  if (place.afterStepId === undefined) return 0;
  const anchor = steps.findIndex(({ id }) => id === place.afterStepId);
  return anchor < 0 ? Math.min(place.index, steps.length) : anchor + 1;
}

function appendVideo(guide: Guide, { file, name, recordedAt, author }: AddedVideo): Guide {
  const {
    videoFiles = [],
    videoNames = [],
    videoRecordedAt = [],
    videoAuthors = [],
    videoNotes,
  } = cutVideoLists(guide);
  const count = videoFiles.length;
  return {
    ...guide,
    videoFiles: [...videoFiles, file],
    videoNames: [...padded(videoNames, count, guide.title), name || `Video ${count + 1}`],
    videoRecordedAt: [...padded(videoRecordedAt, count), recordedAt],
    videoAuthors: [...padded(videoAuthors, count), author],
    videoNotes,
  };
}
