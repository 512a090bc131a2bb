/** What a GIF shows, as plain records that can be sent to a worker. */
import type { Size } from '#model/geometry';
import type { Slide } from '../slide-frames/timeline';
import type { SlideDesign } from '../slides/design';

export type GifFrame =
  | ({ readonly kind: 'step' } & Slide)
  | { readonly kind: 'logo'; readonly durationMs: number }
  | {
      readonly kind: 'title' | 'description' | 'ending';
      readonly text: string;
      readonly durationMs: number;
    };

/** What all frames of a GIF share. Without a background picture or template, the look is plain. */
export interface GifLook {
  readonly size: Size;
  readonly design: SlideDesign;
  readonly includeSubtitles: boolean;
}
