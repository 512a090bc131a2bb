import type { BackgroundTemplateConfig } from '#model/account/layout';
import type { Size } from '#model/geometry';
import { drawTemplateConfig } from '../backgrounds/draw';
import { createContext, encodeCanvas } from '../canvas';

const QUALITY = 0.92;

export async function renderBackground(input: {
  readonly config: BackgroundTemplateConfig;
  readonly size: Size;
}): Promise<Blob> {
  const context = createContext(input.size);
  drawTemplateConfig(context, input.config);
  return (await encodeCanvas(context, { type: 'image/jpeg', quality: QUALITY })).picture;
}
