import type { Annotation } from '#model/annotation/annotation';
import { drawCanvasWithAnnotations } from '../annotations/draw';
import type { BadgeStyle } from '../annotations/shapes';
import { createContext, encodeCanvas, withBitmap } from '../canvas';

interface RenderInput {
  readonly sourceImage: Blob;
  readonly annotations: readonly Annotation[];
  readonly badge: BadgeStyle;
}

export function render({ sourceImage, annotations: objects, badge }: RenderInput): Promise<Blob> {
  return withBitmap(sourceImage, 'Failed to load base image for rendering.', async (baseImage) => {
    const pictures = await decodeEmbeddedPictures(objects);
    try {
      const context = createContext(baseImage);
      drawCanvasWithAnnotations(context, { baseImage, objects }, { badge, pictures });
      return (await encodeCanvas(context)).picture;
    } finally {
      for (const bitmap of pictures.values()) bitmap.close();
    }
  });
}

async function decodeEmbeddedPictures(
  annotations: readonly Annotation[],
): Promise<Map<Blob, ImageBitmap>> {
  const pictures = new Map<Blob, ImageBitmap>();
  for (const annotation of annotations) {
    if (annotation.type !== 'image' || pictures.has(annotation.src)) continue;
    try {
      pictures.set(annotation.src, await createImageBitmap(annotation.src));
    } catch (error) {
      console.warn(`Failed to load embedded image: annotation ${annotation.id}`, error);
    }
  }
  return pictures;
}
