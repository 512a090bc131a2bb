/*
 * Connects the image editor to the recorder's list of frames. The frame and its position come from
 * the recorder's state, saving and reordering go back to the recorder, and browsing and closing go
 * to the panel. Without a frame to show it renders nothing.
 */
import { editableFrame, editedCapture } from '#model/capture/editing';
import type { EditedFrame } from '#model/guide/frames/edited-frame';
import { ImageEditor } from '#page/annotate/ImageEditor';
import { usePanel, useRecorderState } from './context';

/** The image editor, on the frame that the panel shows. */
export function CapturedFrameEditor() {
  const panel = usePanel();
  const { recorder } = panel;
  const frames = useRecorderState((state) => state.frames);
  const index = useRecorderState((state) => state.shown ?? -1);
  const captured = frames[index];
  if (!captured) return null;

  const save = (edited: EditedFrame) => {
    // Looked up again: the frames may have been reordered while this one was being rendered.
    const now = recorder.view.getState().frames.indexOf(captured);
    recorder.updateFrame(now, editedCapture(captured, edited));
    // False if the frame has left the list in the meantime, as indexOf then gives -1.
    return now >= 0;
  };
  function deleteFrame() {
    recorder.deleteCurrentFrame();
    // The list is still the one from this render, so a length of 1 means that the last frame has
    // just gone. Otherwise deleting 3 shows 2, and deleting 0 shows the frame that moved up to 0.
    if (frames.length === 1) panel.closeEditor();
    else panel.browseTo(Math.max(0, index - 1));
  }
  return (
    <ImageEditor
      {...editableFrame(captured)}
      mode={{
        kind: 'recorder',
        frames,
        index,
        onSelectFrame: (other) => panel.browseTo(other),
        onReorder: (from, to) => recorder.reorderFrames(from, to),
      }}
      onSave={save}
      onDelete={deleteFrame}
      onClose={() => panel.closeEditor()}
    />
  );
}
