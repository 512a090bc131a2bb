import type { ZoomAnnotation } from '#model/annotation/annotation';
import { normalizeBox, pixelBounds, zoomSource } from '#model/annotation/boxes';
import type { Context2D, DecodedPicture } from '../canvas';
import { copyWithCovers, type Cover } from './blur';
import { outlineOf } from './shapes';

/** Magnifies the picture with these covers: what they hide stays hidden. */
export function drawZoom(
  context: Context2D,
  zoom: ZoomAnnotation,
  base: DecodedPicture,
  covers: readonly Cover[],
): void {
  const box = normalizeBox(zoom);
  const source = zoomSource(zoom, base);
  const outline = outlineOf(zoom.shape, box);
  // One more pixel on each side, or smoothing would fade the edges out.
  const area = pixelBounds({
    x: source.x - 1,
    y: source.y - 1,
    width: source.width + 2,
    height: source.height + 2,
  });
  // Filled with a pattern, because a clip would cut off the shadow.
  const magnified =
    source.width > 0 &&
    source.height > 0 &&
    context.createPattern(copyWithCovers(base, area, covers).canvas, 'no-repeat');
  if (magnified) {
    magnified.setTransform(
      new DOMMatrix()
        .translate(box.x, box.y)
        .scale(box.width / source.width, box.height / source.height)
        .translate(area.x - source.x, area.y - source.y),
    );
    context.fillStyle = magnified;
    context.fill(outline);
  }
  context.stroke(outline);
}
