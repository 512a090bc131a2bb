import type { Rect } from '#model/geometry';

export interface PictureRequest {
  readonly id: number;
  readonly frame: VideoFrame;
  readonly crop: Rect;
}

type PictureAnswer =
  | { readonly id: number; readonly picture: Blob }
  | { readonly id: number; readonly failure: string };

/** Makes PNG pictures of frames, one after another. */
export class PictureMaker {
  readonly #worker = new Worker(new URL('./picture.worker.ts', import.meta.url), {
    type: 'module',
  });
  readonly #waiting = new Map<number, (answer: PictureAnswer) => void>();
  #last = 0;

  constructor() {
    this.#worker.addEventListener('message', ({ data }: MessageEvent<PictureAnswer>) => {
      this.#waiting.get(data.id)?.(data);
      this.#waiting.delete(data.id);
    });
  }

  /** The frame is gone afterwards. */
  async make(frame: VideoFrame, crop: Rect): Promise<Blob> {
    const id = ++this.#last;
    const answer = await new Promise<PictureAnswer>((resolve) => {
      this.#waiting.set(id, resolve);
      this.#worker.postMessage({ id, frame, crop } satisfies PictureRequest, [frame]);
    });
    if ('failure' in answer) throw new Error(answer.failure);
    return answer.picture;
  }
}
