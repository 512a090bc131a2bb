import type { StepType } from '#model/guide/guide';

/** In six hexadecimal digits. Other steps have a title in the primary colour, and no box. */
export const stepTypeStyles: Partial<Record<StepType, { title: string; box: string }>> = {
  warning: { title: 'D97706', box: 'FEFBEB' },
  info: { title: '2563EB', box: 'EFF6FF' },
  success: { title: '16A34A', box: 'F0FDF4' },
  danger: { title: 'DC2626', box: 'FEF2F2' },
  question: { title: '9333EA', box: 'FAF5FF' },
};
