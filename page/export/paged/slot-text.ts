import type { LayoutContentSlot } from '#model/account/layout';
import type { DocumentFrame } from './content';

/** What a slot of the header or footer says on one page; "" for a logo and for an empty slot. */
export function slotText(
  slot: LayoutContentSlot,
  { title, date, labels }: DocumentFrame<unknown>,
  page: number,
  pageCount: number,
): string {
  switch (slot.type) {
    case 'text':
      return slot.value ?? '';
    case 'pageNumber':
      return `${labels.page} ${page} ${labels.of} ${pageCount}`;
    case 'guideTitle':
      return title;
    case 'currentDate':
      return date;
    default:
      return '';
  }
}
