import type { GuideStep, StepType } from '#model/guide/guide';
import type { Glyph } from '#page/ui/glyphs';

interface StepLook {
  readonly tone: string;
  readonly icon: Glyph;
}

/** A normal step has neither a tone nor an icon. */
export const stepLooks: Readonly<Partial<Record<StepType, StepLook>>> = {
  warning: { tone: 'tone-warning', icon: 'warning' },
  info: { tone: 'tone-info', icon: 'info' },
  success: { tone: 'tone-success', icon: 'check_circle' },
  danger: { tone: 'tone-danger', icon: 'error' },
  question: { tone: 'tone-question', icon: 'help_outline' },
  embedded_guide: { tone: 'tone-neutral', icon: 'menu_book' },
};

export function typeOf(step: GuideStep): StepType {
  return step.stepType ?? 'normal';
}

/** Such a step has no picture and no texts to edit, even if it names no guide. */
export function isEmbedding(step: GuideStep): boolean {
  return step.stepType === 'embedded_guide';
}
