/** The fields of the resize dialog, and how an edit of one changes the others. */
import type { Size } from '../geometry';

export const MAX_PERCENTAGE = 500;

export interface ResizeForm extends Size {
  /** The width, relative to the picture's. */
  readonly percentage: number;
  /** Width by height, for the lock. */
  readonly aspectRatio: number;
}

export type ResizeField = 'width' | 'height' | 'percentage';

export function startResizeForm({ width, height }: Size): ResizeForm {
  return { width, height, percentage: 100, aspectRatio: width / height };
}

/** The leading whole number of a text, and 1 for anything less or unreadable. */
export function parseCount(text: string): number {
  return Math.max(1, Number.parseInt(text, 10) || 0);
}

export function editResizeForm(
  form: ResizeForm,
  edit: { readonly field: ResizeField; readonly value: number; readonly isLocked: boolean },
  picture: Size,
): ResizeForm {
  const { field, value, isLocked } = edit;
  const side = (length: number) => Math.max(1, Math.round(length));
  const withWidth = (width: number) => ({
    ...form,
    width,
    percentage: Math.round((width * 100) / picture.width),
  });
  switch (field) {
    case 'width':
      return {
        ...withWidth(value),
        height: isLocked ? side(value / form.aspectRatio) : form.height,
      };
    case 'height':
      return { ...(isLocked ? withWidth(side(value * form.aspectRatio)) : form), height: value };
    case 'percentage':
      return {
        ...form,
        percentage: value,
        width: side((picture.width * value) / 100),
        height: isLocked ? side((picture.height * value) / 100) : form.height,
      };
  }
}

export function isInRange({ percentage }: ResizeForm): boolean {
  return percentage >= 1 && percentage <= MAX_PERCENTAGE;
}
