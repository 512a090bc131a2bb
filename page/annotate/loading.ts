import type { Annotation } from '#model/annotation/annotation';
import { loadEntry } from '#model/annotation/editor-entry';
import { startHistory } from '#model/annotation/history';
import type { ClickPoint, Frame } from '#model/guide/guide';
import type { DecodedPictures } from './canvas/decoded-pictures';
import { newAnnotationId } from './state/state';
import type { EditorStore } from './state/store';

/** What the editor is opened on. */
export interface EditorInput {
  readonly frame: Frame;
  /** Where the click marker goes. Without it, the marker that the frame has stored stays. */
  readonly initialClickPoint?: ClickPoint | null;
}

/** By value, so that a caller may build its records anew at each render. Pictures compare by identity. */
export function isSameInput(a: EditorInput, b: EditorInput): boolean {
  const picturesOf = ({ frame }: EditorInput) => [
    frame.sourceImage,
    ...frame.annotations.flatMap((one) => (one.type === 'image' ? [one.src] : [])),
  ];
  const valuesOf = ({ frame, initialClickPoint: click }: EditorInput) =>
    JSON.stringify([frame.annotations, click?.x, click?.y]);
  const others = picturesOf(b);
  return picturesOf(a).every((one, at) => one === others[at]) && valuesOf(a) === valuesOf(b);
}

/** Replaces the history. It is emptied at once, so that the old frame cannot be saved as the new one. */
export async function loadFrame(
  store: EditorStore,
  pictures: DecodedPictures,
  { frame, initialClickPoint: point }: EditorInput,
  signal: AbortSignal,
): Promise<void> {
  store.update({
    history: undefined,
    hasLoadFailed: false,
    typing: undefined,
    interaction: undefined,
  });
  const isDrawable = async (annotation: Annotation) =>
    annotation.type !== 'image' || (await pictures.load(annotation.src)) !== undefined;
  const [base, ...drawable] = await Promise.all([
    pictures.load(frame.sourceImage),
    ...frame.annotations.map(isDrawable),
  ]);
  if (signal.aborted) return;
  if (!base) return store.update({ hasLoadFailed: true });

  const annotations = frame.annotations.filter((_, at) => drawable[at]);
  const { color } = store.getState().toolOptions.clickPoint;
  const click = point ? { point, color, id: newAnnotationId() } : undefined;
  store.update({ history: startHistory(loadEntry({ ...frame, annotations }, base, click)) });
}
