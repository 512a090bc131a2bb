/** The videos of the open guide. Each change is written at once, without a history entry; a failure is shown. */
import { filterVideos, moveVideo, putVideo, setVideoText } from '#model/guide/videos';
import { currentHub } from '#page/hub/store';
import { type GuideChange, updateAndSaveGuide } from '../saving';
import { saveField } from './guide';

/** Replaces a video, as after a trim. With an index outside the list, the video is appended. */
export function handleUpdateVideoFile(file: File, index = 0): Promise<boolean> {
  return saveAsEdit((guide) => putVideo(guide, file, index));
}

export function handleDeleteVideo(index: number): Promise<boolean> {
  return saveAsEdit((guide) => filterVideos(guide, (_video, other) => other !== index));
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
