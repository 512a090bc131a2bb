/** Draws annotations, for the image editor's canvas and for the pictures that are stored and exported. */
import type { Annotation, ShapeAnnotation } from '#model/annotation/annotation';
import { normalizeBox } from '#model/annotation/boxes';
import { grow, type Size } from '#model/geometry';
import type { Context2D, DecodedPicture } from '../canvas';
import { BlurCache, type Cover } from './blur';
import { DROP_SHADOW, setShadow } from './shadow';
import {
  drawArrow,
  drawBadge,
  drawClickAnnotation,
  drawPolyline,
  drawShape,
  outlineOf,
  type BadgeStyle,
} from './shapes';
import { wrapAndDrawText } from './text';
import { drawZoom } from './zoom';

export const EDITOR_BADGE: BadgeStyle = { fontFactor: 0.6, discShadow: { blur: 10, offset: 3 } };
export const OFFSCREEN_BADGE: BadgeStyle = { fontFactor: 0.7, discShadow: DROP_SHADOW };

export const OVERLAY_COLOR = 'rgba(0, 0, 0, 0.6)';

export interface Scene {
  /** Blurs and zooms are made of it and of covers, and so show no arrow, stroke or text beneath them. */
  readonly baseImage: DecodedPicture;
  /** All are drawn: leave out the click marker, or a text that is being edited, where it must not show. */
  readonly objects: readonly Annotation[];
}

export interface DrawOptions {
  readonly badge: BadgeStyle;
  /** The decoded `src` of image annotations. One that is missing is not drawn. */
  readonly pictures?: { get(src: Blob): DecodedPicture | undefined };
  readonly blurCache?: BlurCache;
}

/** Gives the canvas the size of the base picture, and draws the whole scene on it. */
export function drawCanvasWithAnnotations(
  context: Context2D,
  scene: Scene,
  options: DrawOptions,
): void {
  const { baseImage, objects } = scene;
  const { canvas } = context;
  if (canvas.width !== baseImage.width) canvas.width = baseImage.width;
  if (canvas.height !== baseImage.height) canvas.height = baseImage.height;
  context.reset();
  context.drawImage(baseImage, 0, 0);
  const covers = coversOf(scene, options);
  for (const annotation of objects) {
    if (!isOverlay(annotation)) drawWithCovers(context, annotation, baseImage, covers, options);
  }
  drawOverlays(context, objects.filter(isOverlay), baseImage);
}

/** Draws one annotation over the scene, such as the preview of a drag. An overlay darkens nothing here. */
export function drawAnnotation(
  context: Context2D,
  annotation: Annotation,
  { baseImage, objects }: Scene,
  options: DrawOptions,
): void {
  const needsCovers = annotation.type === 'blur' || annotation.type === 'areaZoom';
  const scene = { baseImage, objects: needsCovers ? [...objects, annotation] : [] };
  drawWithCovers(context, annotation, baseImage, coversOf(scene, options), options);
}

type Covers = ReadonlyMap<Annotation, Cover>;

/** What hides the picture below it. A blur is made of the picture with the covers that lie below the blur. */
function coversOf({ baseImage, objects }: Scene, options: DrawOptions): Covers {
  const covers = new Map<Annotation, Cover>();
  const blurs = options.blurCache ?? new BlurCache();
  for (const annotation of objects) {
    const cover =
      annotation.type === 'blur'
        ? blurs.coverOf(annotation, baseImage, [...covers.values()])
        : isOpaque(annotation, options) && {
            isBlur: false,
            area: grow(normalizeBox(annotation), annotation.lineWidth),
            version: annotation,
            draw: (context: Context2D) =>
              drawWithCovers(context, annotation, baseImage, covers, options),
          };
    if (cover) covers.set(annotation, cover);
  }
  return covers;
}

function isOpaque(annotation: Annotation, { pictures }: DrawOptions): boolean {
  if (annotation.type === 'image') return pictures?.get(annotation.src) !== undefined;
  const isShape = annotation.type === 'rectangle' || annotation.type === 'circle';
  return (
    isShape && !annotation.overlay && Boolean(annotation.fill) && (annotation.opacity ?? 1) >= 1
  );
}

function drawWithCovers(
  context: Context2D,
  annotation: Annotation,
  baseImage: DecodedPicture,
  covers: Covers,
  options: DrawOptions,
): void {
  const { x, y, width, height } = annotation;
  const end = { x: x + width, y: y + height };
  withStyleOf(context, annotation, () => {
    switch (annotation.type) {
      case 'rectangle':
      case 'circle':
        return drawShape(context, annotation);
      case 'line':
        return drawPolyline(context, [annotation, end]);
      case 'arrow':
        return drawArrow(context, annotation, end, annotation.lineWidth);
      case 'freehand':
        return drawPolyline(context, annotation.points);
      case 'text':
        return wrapAndDrawText(context, annotation);
      case 'numbering':
        return drawBadge(context, annotation, options.badge);
      case 'clickPoint':
        return drawClickAnnotation(context, annotation);
      case 'blur':
        return covers.get(annotation)?.draw(context);
      case 'areaZoom':
        // Those above it too: the place that it magnifies is another one.
        return drawZoom(context, annotation, baseImage, [...covers.values()]);
      case 'image': {
        const picture = options.pictures?.get(annotation.src);
        if (picture) context.drawImage(picture, x, y, width, height);
        return;
      }
      default:
        annotation satisfies never;
    }
  });
}

export function isOverlay(annotation: Annotation): annotation is ShapeAnnotation {
  return (annotation.type === 'rectangle' || annotation.type === 'circle') && annotation.overlay;
}

/** One dark layer with a hole for each overlay, and their outlines on top. */
function drawOverlays(context: Context2D, overlays: readonly ShapeAnnotation[], size: Size): void {
  if (overlays.length === 0) return;
  context.save();
  // One clip for each hole: in a single path, the overlap of two holes would be dark again.
  for (const overlay of overlays) {
    const outside = outlineOf(overlay.type, overlay);
    outside.rect(0, 0, size.width, size.height);
    context.clip(outside, 'evenodd');
  }
  context.fillStyle = OVERLAY_COLOR;
  context.fillRect(0, 0, size.width, size.height);
  context.restore();
  for (const overlay of overlays) {
    withStyleOf(context, overlay, () => context.stroke(outlineOf(overlay.type, overlay)));
  }
}

function withStyleOf(context: Context2D, annotation: Annotation, draw: () => void): void {
  context.save();
  context.strokeStyle = annotation.color;
  context.fillStyle = annotation.color;
  context.lineWidth = annotation.lineWidth;
  if (annotation.hasShadow) setShadow(context, DROP_SHADOW);
  draw();
  context.restore();
}
