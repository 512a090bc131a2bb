/*
 * Hands frames to one worker and turns its answers back into promises. Each request carries an id,
 * by which the message listener finds the promise that waits for the answer.
 */
import type { Rect } from '#model/geometry';

export interface PictureRequest {
  readonly id: number;
  readonly frame: VideoFrame;
  readonly crop: Rect;
}

type PictureResponse =
  | { readonly id: number; readonly picture: Blob }
  | { readonly id: number; readonly failure: string };

/** Encodes frames as PNG in a worker. */
export class PictureMaker {
  readonly #worker = new Worker(new URL('./picture.worker.ts', import.meta.url), {
    type: 'module',
  });
  readonly #pending = new Map<number, (response: PictureResponse) => void>();
  #lastId = 0;

  constructor() {
    this.#worker.addEventListener('message', ({ data }: MessageEvent<PictureResponse>) => {
      this.#pending.get(data.id)?.(data);
      this.#pending.delete(data.id);
    });
  }

  /** Transfers the frame to the worker, which closes it. */
  async make(frame: VideoFrame, crop: Rect): Promise<Blob> {
    const id = ++this.#lastId;
    const response = await new Promise<PictureResponse>((resolve) => {
      this.#pending.set(id, resolve);
      // The transfer list moves the frame, so it is unusable here afterwards. A caller who still
      // needs it must clone it first.
      this.#worker.postMessage({ id, frame, crop } satisfies PictureRequest, [frame]);
    });
    // The worker sends a failure as text, which becomes a rejection only here.
    if ('failure' in response) throw new Error(response.failure);
    return response.picture;
  }
}
