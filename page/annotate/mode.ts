import type { Annotation, BlurAnnotation } from '#model/annotation/annotation';
import type { ClickFrame } from '#model/capture/records';
import type { CropInfo } from '#model/guide/frames/mass-crop';

/** In the main window a blur or a crop can be carried over to the guide's other pictures. */
export interface GuideMode {
  readonly kind: 'guide';
  /** The user has accepted the offer. `picture` is the editor's present one, which may be unsaved. */
  onAutoBlur(blur: BlurAnnotation, picture: Blob): void;
  /**
   * Waits for blurs and crops that are on their way to the guide's pictures, and returns the blurs that the edited
   * picture has got since it was opened. Undefined if the user has cancelled the wait.
   */
  lateBlurs(): Promise<readonly Annotation[] | undefined>;
  /** Called after each crop while the mass crop switch is on. An undo ends its effect, and a redo brings it back. */
  onAutoCrop(crop: CropInfo, isInEffect: () => boolean): void;
  /** The user has left the editor by Cancel. */
  onCancel(): void;
}

/** In the recording window the editor browses the captured frames, and leaves their size and click alone. */
export interface RecorderMode {
  readonly kind: 'recorder';
  readonly frames: readonly ClickFrame[];
  /** Of the frame that is being edited. */
  readonly index: number;
  onSelectFrame(index: number): void;
  onReorder(from: number, to: number): void;
}

export type EditorMode = GuideMode | RecorderMode;
