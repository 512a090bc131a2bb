/** When each slide of a slide video is on screen, and how far its movements have got. */
import type { ClickPoint } from '#model/guide/guide';
import { FRAME_RATE } from '#model/video-frames';
import type { SlideDesign } from '../slides/design';

export const FADE_MS = 800;
const SUBTITLE_ENTRANCE_MS = 400;

export interface Slide {
  readonly title: string;
  /** Plain text, shown if there is no picture or it cannot be decoded. */
  readonly description: string;
  /** Empty: no number is drawn. */
  readonly numbering: string;
  readonly isEmbeddedTitle: boolean;
  readonly picture: Blob | undefined;
  readonly clickPoint: ClickPoint | undefined;
  /** Of the first slide, it includes the opening fade. */
  readonly durationMs: number;
}

export interface SlideShow {
  readonly slides: readonly Slide[];
  readonly design: SlideDesign;
  readonly includeSubtitles: boolean;
}

/** The state of a slide's moving parts. */
export interface Moment {
  /** Since the movements began. */
  readonly elapsedMs: number;
  /** From 0 to 1. */
  readonly subtitleProgress: number;
  /** From 0 to 1, for the bar and the pan. */
  readonly slideProgress: number;
}

export function momentAt(elapsedMs: number, lengthMs: number): Moment {
  if (elapsedMs >= lengthMs) return { elapsedMs, subtitleProgress: 1, slideProgress: 1 };
  const subtitleProgress = Math.min(1, elapsedMs / SUBTITLE_ENTRANCE_MS);
  return { elapsedMs, subtitleProgress, slideProgress: elapsedMs / lengthMs };
}

/** The times of the frames from `startMs` on, counted from the first of them. */
export function frameTimes(startMs: number, lengthMs: number): number[] {
  // Rounding the running total, and not each length, keeps the slides in step with their narration.
  const frameAt = (timeMs: number) => Math.round((timeMs * FRAME_RATE) / 1000);
  const length = frameAt(startMs + lengthMs) - frameAt(startMs);
  return Array.from({ length }, (_, frame) => (frame * 1000) / FRAME_RATE);
}

/** The opacity of the new picture in a fade: quadratic, easing in and out. */
export function fadeOpacity(elapsedMs: number): number {
  const progress = Math.min(1, elapsedMs / FADE_MS);
  return progress < 0.5 ? 2 * progress ** 2 : 1 - (2 - 2 * progress) ** 2 / 2;
}
