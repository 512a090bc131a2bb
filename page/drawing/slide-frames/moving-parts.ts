/** What moves on a slide, and the area that each part can touch. */
import { grow, type Point, type Rect } from '#model/geometry';
import type { Context2D } from '../canvas';
import { SLIDE_SIZE } from '../slides/design';
import { drawSubtitle, type Subtitle } from '../slides/step-picture';

const { width, height } = SLIDE_SIZE;
const BAR: Rect = { x: 0, y: height - 6, width, height: 6 };
const RIPPLE = { pauseMs: 500, growthMs: 1500, radius: 2.5 * 0.026 * height, lineWidth: 3 };

export const BAR_AREA = grow(BAR, 1);

/** A full bar of a slide without a picture has no outline. */
export function drawProgressBar(context: Context2D, progress: number, isOutlined = true): void {
  context.fillStyle = 'rgba(255, 255, 255, 0.2)';
  context.fillRect(BAR.x, BAR.y, BAR.width, BAR.height);
  if (isOutlined) {
    context.strokeStyle = 'rgba(255, 255, 255, 0.25)';
    context.lineWidth = 1;
    context.strokeRect(BAR.x, BAR.y, BAR.width, BAR.height);
  }
  context.fillStyle = 'rgba(255, 255, 255, 0.7)';
  context.fillRect(BAR.x, BAR.y, BAR.width * progress, BAR.height);
}

/** The subtitle rises and fades in, slowing down towards the end. */
export function drawEnteringSubtitle(
  context: Context2D,
  subtitle: Subtitle,
  color: string,
  progress: number,
): void {
  const eased = 1 - (1 - progress) ** 3;
  context.save();
  context.globalAlpha = eased;
  context.translate(0, (1 - eased) * 1.5 * subtitle.style.size);
  drawSubtitle(context, subtitle, color);
  context.restore();
}

export function subtitleArea({ band }: Subtitle): Rect {
  return grow({ ...band, height: height - band.y }, 1);
}

/** How far the ripple has grown, from 0 to 1. It is 0 during the pause before each ripple. */
export function rippleProgress(elapsedMs: number): number {
  const cycleTime = elapsedMs % (RIPPLE.pauseMs + RIPPLE.growthMs);
  return Math.max(0, cycleTime - RIPPLE.pauseMs) / RIPPLE.growthMs;
}

export function drawClickAnimation(context: Context2D, { x, y }: Point, elapsedMs: number): void {
  const progress = rippleProgress(elapsedMs);
  if (progress === 0) return;
  const alpha = progress < 0.5 ? 1 - 0.4 * progress : 1.6 * (1 - progress);
  context.beginPath();
  context.arc(x, y, RIPPLE.radius * progress, 0, 2 * Math.PI);
  context.lineWidth = RIPPLE.lineWidth;
  context.strokeStyle = `rgba(74, 222, 128, ${alpha})`;
  context.stroke();
  context.fillStyle = `rgba(74, 222, 128, ${0.15 * alpha})`;
  context.fill();
}

export function rippleArea(center: Point): Rect {
  return grow({ ...center, width: 0, height: 0 }, RIPPLE.radius + RIPPLE.lineWidth);
}
