/** Makes a looping GIF. Two workers each draw and encode whole frames, so only encoded bytes pile up. */
import type { Size } from '#model/geometry';
import { fitsCanvas } from '../canvas';
import { rasterizeSvg } from '../decode';
import { WorkerPool } from '../pool/worker-pool';
import type { GifFrame, GifLook } from './frames';
import type { gifTasks } from './tasks';

/** The timeout only bridges the gap between measuring and drawing. */
const POOL = { size: 2, idleTimeoutMs: 500 };
const TRAILER = Uint8Array.of(0x3b);

type GifPool = WorkerPool<typeof gifTasks>;

/**
 * Width and height each grow from `look.size` to that of the largest picture. A logo frame is left out unless the
 * logo can be decoded. Aborting stops the workers.
 */
export async function renderGif(
  frames: readonly GifFrame[],
  look: GifLook,
  signal: AbortSignal,
): Promise<Blob> {
  const pool: GifPool = new WorkerPool(
    () => new Worker(new URL('./gif.worker.ts', import.meta.url), { type: 'module' }),
    POOL,
  );
  const ended = new AbortController();
  try {
    const decodable = await Promise.all(frames.map(decodableFrame));
    const stop = AbortSignal.any([signal, ended.signal]);
    return await encodeFrames(pool, decodable, await decodableLook(look), stop);
  } finally {
    // When one frame has failed, the others need not be drawn.
    ended.abort();
  }
}

async function encodeFrames(
  pool: GifPool,
  frames: readonly GifFrame[],
  startingLook: GifLook,
  signal: AbortSignal,
): Promise<Blob> {
  const measure = async (picture?: Blob) => picture && pool.run('measure', picture, signal);
  const pictures = frames.map((frame) => (frame.kind === 'step' ? frame.picture : undefined));
  const [logoSize, ...sizes] = await Promise.all(
    [startingLook.design.logo, ...pictures].map(measure),
  );
  const size = frameSize([startingLook.size, ...sizes.filter((other) => other !== undefined)]);
  const look = { ...startingLook, size };
  const parts = await Promise.all(
    frames
      .filter((frame) => frame.kind !== 'logo' || logoSize)
      .map((frame, index) =>
        pool.run('encodeFrame', { look, frame, isFirst: index === 0 }, signal),
      ),
  );
  return new Blob([...parts, TRAILER], { type: 'image/gif' });
}

function frameSize(sizes: readonly Size[]): Size {
  const width = Math.ceil(Math.max(...sizes.map((size) => size.width)));
  const height = Math.ceil(Math.max(...sizes.map((size) => size.height)));
  // The format has the same longest side.
  if (!fitsCanvas({ width, height })) {
    throw new Error('Could not create canvas context for GIF export.');
  }
  return { width, height };
}

/** A worker cannot decode SVG. */
async function decodableFrame(frame: GifFrame): Promise<GifFrame> {
  if (frame.kind !== 'step' || !frame.picture) return frame;
  return { ...frame, picture: await rasterizeSvg(frame.picture) };
}

async function decodableLook({ design, ...look }: GifLook): Promise<GifLook> {
  const logo = design.logo && (await rasterizeSvg(design.logo));
  const backgroundImage = design.backgroundImage && (await rasterizeSvg(design.backgroundImage));
  return { ...look, design: { ...design, logo, backgroundImage } };
}
