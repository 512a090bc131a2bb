import { pictureOf } from '#page/drawing/data-url';
import { rasterizeSvg } from '#page/drawing/decode';

/** The distinct pictures that rich text holds as data URLs, by these. No service shows such a URL. */
export async function inlinePictures(...texts: readonly ParentNode[]): Promise<Map<string, Blob>> {
  const pictures = new Map<string, Blob>();
  const images = texts.flatMap((text) => [...text.querySelectorAll('img[src^="data:" i]')]);
  for (const image of images) {
    const source = image.getAttribute('src') ?? '';
    if (pictures.has(source)) continue;
    const picture = await readInlinePicture(source);
    if (picture.size > 0) pictures.set(source, picture);
  }
  return pictures;
}

/** An SVG becomes a PNG, since services refuse it or offer it for download. A broken picture is empty. */
export function readInlinePicture(dataUrl: string): Promise<Blob> {
  return rasterizeSvg(pictureOf(dataUrl));
}
