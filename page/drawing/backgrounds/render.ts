import type { BackgroundTemplateConfig } from '#model/account/layout';
import type { Size } from '#model/geometry';
import { runPictureTask } from '../pool/picture-pool';

/** A4 at 144 dots per inch. */
export const PAGE_SIZE: Size = { width: 1190, height: 1684 };

/** A generated background as a JPEG. */
export function renderTemplateConfig(
  config: BackgroundTemplateConfig,
  size = PAGE_SIZE,
  signal?: AbortSignal,
): Promise<Blob> {
  return runPictureTask('renderBackground', { config, size }, signal);
}
