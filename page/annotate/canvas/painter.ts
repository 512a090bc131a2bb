/** Keeps the editor's canvas up to date with its store, drawing at most once for each animation frame. */
import { getNormalizedRect } from '#model/annotation/boxes';
import { createFromDrag } from '#model/annotation/create';
import type { EditorHistoryState } from '#model/annotation/editor-entry';
import { toPicture } from '#model/annotation/view';
import type { Rect } from '#model/geometry';
import { BlurCache } from '#page/drawing/annotations/blur';
import {
  drawAnnotation,
  drawCanvasWithAnnotations,
  EDITOR_BADGE,
  isOverlay,
  OVERLAY_COLOR,
  type DrawOptions,
  type Scene,
} from '#page/drawing/annotations/draw';
import { outlineOf } from '#page/drawing/annotations/shapes';
import type { Context2D } from '#page/drawing/canvas';
import { currentEntry, selectedObjects, type EditorState } from '../state/state';
import type { EditorStore } from '../state/store';
import type { DecodedPictures } from './decoded-pictures';
import { drawMarquee, drawSelection, drawSheet, drawVeil } from './marks';

const CROP_VEIL_COLOR = 'rgba(0, 0, 0, 0.7)';

/** Returns the function that stops it. */
export function startPainting(
  canvas: HTMLCanvasElement,
  store: EditorStore,
  pictures: DecodedPictures,
): () => void {
  const display = canvas.getContext('2d');
  // The whole frame at its own size, exactly as it is saved. Panning and previews only copy it.
  const rendered = new OffscreenCanvas(1, 1).getContext('2d');
  if (!display || !rendered) throw new Error('Could not get canvas context');
  let blurs: { cache: BlurCache; historyIndex?: number } = { cache: new BlurCache() };
  let renderedFor: { entry: EditorHistoryState; typingId?: number } | undefined;
  let request: number | undefined;
  let isStopped = false;

  function schedule() {
    if (!isStopped) request ??= requestAnimationFrame(paint);
  }

  function renderAgain() {
    renderedFor = undefined;
    schedule();
  }

  function decodePicturesOf({ baseImage, objects }: EditorHistoryState) {
    const needed = [
      baseImage.data,
      ...objects.flatMap((one) => (one.type === 'image' ? [one.src] : [])),
    ];
    pictures.keepOnly(needed);
    for (const picture of needed) {
      if (!pictures.has(picture)) void pictures.load(picture).then(renderAgain);
    }
  }

  const paint = () => {
    request = undefined;
    const state = store.getState();
    const entry = currentEntry(state);
    if (state.hasLoadFailed) display.reset();
    if (entry) decodePicturesOf(entry);
    const baseImage = entry && pictures.get(entry.baseImage.data);
    // The last picture stays until the next one is decoded, so that nothing flashes.
    if (!baseImage || state.area.width < 1 || state.area.height < 1) return;

    // The history holds every old version of a blur, and so would keep all their pixels in one cache.
    const historyIndex = state.history?.index;
    if (blurs.historyIndex !== historyIndex) blurs = { cache: new BlurCache(), historyIndex };
    const options = { badge: EDITOR_BADGE, pictures, blurCache: blurs.cache };
    const typingId = state.typing?.id;
    const scene = { baseImage, objects: entry.objects.filter(({ id }) => id !== typingId) };
    if (renderedFor?.entry !== entry || renderedFor.typingId !== typingId)
      drawCanvasWithAnnotations(rendered, scene, options);
    renderedFor = { entry, typingId };

    clearDisplay(display, state);
    drawSheet(display, baseImage, state.viewTransform.scale);
    display.drawImage(rendered.canvas, 0, 0);
    drawPreview(display, state, scene, options);
    if (state.activeTool === 'move')
      drawSelection(display, selectedObjects(state), state.viewTransform.scale);
  };

  const unsubscribe = store.subscribe(schedule);
  schedule();
  return () => {
    isStopped = true;
    unsubscribe();
    if (request !== undefined) cancelAnimationFrame(request);
    pictures.keepOnly([]);
  };
}

/** Gives the canvas the pixels of the screen that it covers, and sets it up for drawing in picture pixels. */
function clearDisplay(
  context: CanvasRenderingContext2D,
  { area, viewTransform }: EditorState,
): void {
  const { canvas } = context;
  const { scale, offsetX, offsetY } = viewTransform;
  const width = Math.round(area.width * devicePixelRatio);
  const height = Math.round(area.height * devicePixelRatio);
  if (canvas.width !== width) canvas.width = width;
  if (canvas.height !== height) canvas.height = height;
  context.reset();
  // The better filter is much slower, and only shows below half size.
  context.imageSmoothingQuality = scale * devicePixelRatio < 0.5 ? 'medium' : 'low';
  context.scale(scale * devicePixelRatio, scale * devicePixelRatio);
  context.translate(offsetX, offsetY);
}

/** What the drag that is under way would make. */
function drawPreview(
  context: Context2D,
  state: EditorState,
  scene: Scene,
  options: DrawOptions,
): void {
  const { interaction, pendingCrop, viewTransform: view, toolOptions, blurMode, area } = state;
  const markCrop = (box: Rect) => {
    const picture = { x: 0, y: 0, width: scene.baseImage.width, height: scene.baseImage.height };
    if (box.width && box.height)
      drawVeil(context, picture, outlineOf('rectangle', box), CROP_VEIL_COLOR);
    drawMarquee(context, box, view.scale);
  };
  if (pendingCrop) markCrop(pendingCrop);
  if (interaction?.type !== 'drawing' || interaction.start === interaction.end) return;
  const { tool, start, end } = interaction;
  if (tool === 'crop') return markCrop(getNormalizedRect(start, end));

  const draft = createFromDrag(0, tool, interaction, toolOptions, blurMode);
  if (isOverlay(draft)) {
    const visible = getNormalizedRect(
      toPicture(view, { x: 0, y: 0 }),
      toPicture(view, { x: area.width, y: area.height }),
    );
    drawVeil(context, visible, outlineOf(draft.type, draft), OVERLAY_COLOR);
  }
  drawAnnotation(context, draft, scene, options);
  if (tool === 'blur') drawMarquee(context, draft, view.scale);
}
