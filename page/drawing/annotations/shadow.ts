/*
 * Gives a context a half-transparent black shadow towards the lower right, which stays until the
 * context's state is restored.
 */
import type { Context2D } from '../canvas';

export interface Shadow {
  readonly blur: number;
  readonly offset: number;
}

export const DROP_SHADOW: Shadow = { blur: 15, offset: 5 };

export function setShadow(context: Context2D, { blur, offset }: Shadow): void {
  context.shadowColor = 'rgba(0, 0, 0, 0.5)';
  context.shadowBlur = blur;
  context.shadowOffsetX = offset;
  context.shadowOffsetY = offset;
}
