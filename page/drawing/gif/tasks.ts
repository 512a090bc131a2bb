/** What a GIF's workers do. */
import { GIFEncoder } from 'gifenc';
import type { Size } from '#model/geometry';
import { decodeOrSkip } from '../slides/design';
import { drawGifFrame } from './draw-frame';
import type { GifFrame, GifLook } from './frames';
import { choosePalette, mapPixels } from './palette';
import { createGifStage, type GifStage } from './stage';

const LOOP_FOREVER = 0;

interface FrameInput {
  readonly look: GifLook;
  readonly frame: GifFrame;
  readonly isFirst: boolean;
}

/** A worker serves one GIF, so the look of its first frame holds for the others. */
let stage: GifStage | undefined;

/** Undefined if the picture cannot be decoded. */
async function measure(picture: Blob): Promise<Size | undefined> {
  const bitmap = await decodeOrSkip(picture, 'A picture of the GIF cannot be measured');
  const size = bitmap && { width: bitmap.width, height: bitmap.height };
  bitmap?.close();
  return size;
}

/** One frame with its own palette, as it stands in the file. The first one includes the file's header. */
async function encodeFrame({ look, frame, isFirst }: FrameInput): Promise<Blob> {
  stage ??= await createGifStage(look);
  await drawGifFrame(stage, frame);
  const { width, height } = look.size;
  const pixels = new Int32Array(stage.context.getImageData(0, 0, width, height).data.buffer);
  const palette = choosePalette(pixels);
  const encoder = GIFEncoder({ auto: false });
  if (isFirst) encoder.writeHeader();
  encoder.writeFrame(mapPixels(pixels, palette), width, height, {
    palette,
    delay: frame.durationMs,
    first: isFirst,
    repeat: LOOP_FOREVER,
  });
  return new Blob([encoder.bytesView()]);
}

export const gifTasks = { measure, encodeFrame };
