/** The videos of the open guide. Each change is written at once, without a history entry; a failure is shown. */
import type { Guide, GuideVideo } from '#model/guide/guide';
import { filterVideos, moveVideo, putVideo, setVideoText } from '#model/guide/videos';
import { currentHub } from '#page/hub/store';
import { changeGuide } from '../open-guide';
import { isSameMedia } from '../records';
import { type GuideChange, updateAndSaveGuide } from '../saving';
import { saveField } from './guide';

/** Finds a video in a later state of its guide. Returns -1 if it has gone. */
export function indexOfVideo({ videoFiles = [] }: Guide, video: GuideVideo): number {
  return videoFiles.findIndex((other) =>
    other instanceof File && video instanceof File ? isSameMedia(other, video) : other === video,
  );
}

/** Replaces this very video in its guide, open or not. Returns false if either has gone; rejects if the save fails. */
export async function replaceVideo(guideId: string, video: File, file: File): Promise<boolean> {
  const saved = await changeGuide(guideId, (guide) => {
    const index = indexOfVideo(guide, video);
    if (index < 0) return guide;
    return { ...putVideo(guide, file, index), modifiedAt: new Date().toISOString() };
  });
  return saved !== undefined && indexOfVideo(saved, file) >= 0;
}

export function handleDeleteVideo(index: number): Promise<boolean> {
  return saveAsEdit((guide) => {
    const left = filterVideos(guide, (_video, other) => other !== index);
    if (left.videoFiles?.length) return left;
    // Otherwise the next copy in Drive would still lead other computers to the deleted video.
    const { driveVideoFileId: _deleted, ...unlinked } = left;
    return unlinked;
  });
}

export function handleRenameVideo(index: number, name: string): Promise<boolean> {
  return saveKeepingDate((guide) => setVideoText(guide, 'videoNames', index, name));
}

export function handleUpdateVideoNote(index: number, note: string): Promise<boolean> {
  return saveKeepingDate((guide) => setVideoText(guide, 'videoNotes', index, note));
}

export function handleReorderVideos(from: number, to: number): Promise<boolean> {
  return saveKeepingDate((guide) => moveVideo(guide, from, to));
}

async function saveAsEdit(change: GuideChange): Promise<boolean> {
  return (await updateAndSaveGuide(change, { skipHistory: true })) !== undefined;
}

async function saveKeepingDate(change: GuideChange): Promise<boolean> {
  const id = currentHub().initialGuideOnOpen?.id;
  return id !== undefined && saveField(id, change);
}
