/*
 * Passes the frame that the recorder shows to the image editor and turns the editor's events into
 * calls on the recorder. The frames and the shown index come from the recorder's store, so a jump,
 * reorder or deletion returns here as a new render and no copy is kept in local state.
 */
import { useEffect } from 'react';
import { useStore } from 'zustand';
import { editableFrame, editedCapture } from '#model/capture/editing';
import type { EditedFrame } from '#model/guide/edited-frame';
import { ImageEditor } from '#page/annotate/ImageEditor';
import { desktop } from '#page/outside/desktop';
import type { ScreenRecorder } from './screen-recorder';

interface CapturedFrameEditorProps {
  readonly recorder: Pick<
    ScreenRecorder,
    | 'view'
    | 'pause'
    | 'resume'
    | 'jumpToFrame'
    | 'reorderFrames'
    | 'updateFrame'
    | 'deleteCurrentFrame'
  >;
  onClose(): void;
}

/** The image editor on the frame that the panel shows. While it is mounted, the window is large and the recording paused. */
export function CapturedFrameEditor({ recorder, onClose }: CapturedFrameEditorProps) {
  const frames = useStore(recorder.view, (view) => view.frames);
  const shown = useStore(recorder.view, (view) => view.shown);
  useEffect(() => {
    const wasPaused = recorder.view.getState().isPaused;
    // A recording that was already paused stays paused after the editor closes; only a pause made
    // here is undone.
    if (!wasPaused) recorder.pause();
    desktop.expandRecordingWindow();
    return () => {
      desktop.shrinkRecordingWindow();
      if (!wasPaused) recorder.resume();
    };
  }, [recorder]);

  const index = shown ?? -1;
  const captured = frames[index];
  if (!captured) return null;

  const save = (edited: EditedFrame) => {
    // Looked up again: the frames may have been reordered while this one was being rendered.
    const now = recorder.view.getState().frames.indexOf(captured);
    recorder.updateFrame(now, editedCapture(captured, edited));
    // False tells the editor that the frame has left the list, since indexOf found no such object.
    return now >= 0;
  };
  function deleteFrame() {
    recorder.deleteCurrentFrame();
    // This render's list still counts the deleted frame, so 1 means that none is left. Otherwise
    // the one before is shown: 2 after deleting 3, and 0 after deleting 0.
    if (frames.length === 1) onClose();
    else recorder.jumpToFrame(Math.max(0, index - 1));
  }
  return (
    <ImageEditor
      {...editableFrame(captured)}
      mode={{
        kind: 'recorder',
        frames,
        index,
        onSelectFrame: (other) => recorder.jumpToFrame(other),
        onReorder: (from, to) => recorder.reorderFrames(from, to),
      }}
      onSave={save}
      onDelete={deleteFrame}
      onClose={onClose}
    />
  );
}
