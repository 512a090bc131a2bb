/** A captured frame on its way into the image editor and back. Its own size converts its click. */
import type { EditedFrame } from '../guide/frames/edited-frame';
import type { ClickPoint, Frame } from '../guide/guide';
import type { ClickFrame } from './records';

/** Starts from the picture without annotations, so that none is drawn twice. */
export function editableFrame(captured: ClickFrame): {
  frame: Frame;
  initialClickPoint: ClickPoint | null;
} {
  const { frame, sourceFrame = frame, annotations = [], clickPoint, width, height } = captured;
  return {
    frame: { sourceImage: sourceFrame, annotations },
    initialClickPoint: clickPoint ? { x: clickPoint.x / width, y: clickPoint.y / height } : null,
  };
}

export function editedCapture(
  captured: ClickFrame,
  { frame, renderedImage, clickPoint }: EditedFrame,
): ClickFrame {
  return {
    ...captured,
    frame: renderedImage,
    sourceFrame: frame.sourceImage,
    annotations: frame.annotations,
    clickPoint: clickPoint && {
      x: clickPoint.x * captured.width,
      y: clickPoint.y * captured.height,
    },
  };
}
