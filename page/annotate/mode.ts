import type { ClickFrame } from '#model/capture/records';

/** In the recording window the editor browses the captured frames, and leaves their size and click alone. */
export interface RecorderMode {
  readonly kind: 'recorder';
  readonly frames: readonly ClickFrame[];
  /** Of the frame that is being edited. */
  readonly index: number;
  onSelectFrame(index: number): void;
  onReorder(from: number, to: number): void;
}

export type EditorMode = { readonly kind: 'guide' } | RecorderMode;
