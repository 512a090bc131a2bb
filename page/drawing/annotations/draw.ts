/** Draws annotations, for the image editor's canvas and for the pictures that are stored and exported. */
import type { Annotation, ShapeAnnotation } from '#model/annotation/annotation';
import type { Size } from '#model/geometry';
import type { Context2D, DecodedPicture } from '../canvas';
import { drawBlur, type BlurCache } from './blur';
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
  /** Blurs and zooms read it, and so show no shape beneath them. A zoom shows all blurs, wherever they stand. */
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
  for (const annotation of objects) {
    if (!isOverlay(annotation)) drawAnnotation(context, annotation, scene, options);
  }
  drawOverlays(context, objects.filter(isOverlay), baseImage);
}

/** Draws one annotation over what is there, such as the preview of a drag. An overlay darkens nothing here. */
export function drawAnnotation(
  context: Context2D,
  annotation: Annotation,
  { baseImage, objects }: Scene,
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
        return drawBlur(context, annotation, baseImage, options.blurCache);
      case 'areaZoom': {
        const blurs = objects.filter((other) => other.type === 'blur');
        return drawZoom(context, annotation, baseImage, blurs, options.blurCache);
      }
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
