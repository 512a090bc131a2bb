import type { Size } from '#model/geometry';
import { focusWindow } from '#model/guide/frames/focus';
import type { ClickPoint } from '#model/guide/guide';
import { withBitmap, type Encoding } from '../canvas';
import { transformBitmap } from './transform';

interface FocusInput {
  readonly picture: Blob;
  readonly click: ClickPoint;
  readonly encoding: Encoding;
}

/** Cuts out the focus window. `originalSize` is that of the whole picture. */
export function cutFocusWindow({
  picture,
  click,
  encoding,
}: FocusInput): Promise<{ focusedImage: Blob; originalSize: Size }> {
  return withBitmap(picture, 'Failed to load image for focusing.', async (bitmap) => {
    const originalSize = { width: bitmap.width, height: bitmap.height };
    const cut = await transformBitmap(bitmap, {
      ...encoding,
      crop: focusWindow(originalSize, click),
    });
    return { focusedImage: cut.picture, originalSize };
  });
}
