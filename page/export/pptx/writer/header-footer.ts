/*
 * Computes where the header and footer slots of the content slides stand and what they show.
 * `placedSlots` gives each row a left and a right half of the width between the margins, and both
 * exported functions pick from these boxes. Logos are separate from texts because they are the
 * same on each slide and go on the slide master, while a text may depend on the slide number.
 */
import { defaultLayoutContentStyle } from '#model/account/layout';
import { hexDigits } from '../../colors';
import { slotText } from '../../paged/slot-text';
import type { PptxContent } from '../content';
import { CONTENT_W, MARGIN_X, MUTED_COLOR, type PictureShape, type TextShape } from './shapes';

const SLOT = { w: CONTENT_W / 2, h: 0.4 };
const HEADER_Y = 0.2;
const FOOTER_Y = 7;

function placedSlots({ layout }: PptxContent) {
  const rows = [
    { slots: layout.header, y: HEADER_Y },
    { slots: layout.footer, y: FOOTER_Y },
  ];
  return rows.flatMap(({ slots, y }) => [
    { slot: slots.left, box: { ...SLOT, x: MARGIN_X, y }, align: 'left' as const },
    { slot: slots.right, box: { ...SLOT, x: MARGIN_X + SLOT.w, y }, align: 'right' as const },
  ]);
}

export function slotLogos(content: PptxContent): PictureShape[] {
  const { logo } = content;
  if (!logo) return [];
  // The logo fills the slot's height and its width follows: 200 by 100 pixels become 0.8 by 0.4
  // inches.
  const w = (SLOT.h * logo.width) / logo.height;
  return placedSlots(content)
    .filter(({ slot }) => slot.type === 'logo')
    .map(({ box, align }) => {
      // A picture has no alignment of its own, so on the right its left edge is moved until the
      // right edges meet.
      const x = align === 'left' ? box.x : box.x + box.w - w;
      return { ...box, x, w, picture: logo };
    });
}

export function slotTexts(content: PptxContent, slideNumber: number, total: number): TextShape[] {
  return placedSlots(content).flatMap(({ slot, box, align }) => {
    const text = slotText(slot, content, slideNumber, total);
    if (!text) return [];
    const fontSize = slot.fontSize || defaultLayoutContentStyle.fontSize;
    const color = slot.color ? hexDigits(slot.color) : MUTED_COLOR;
    return { ...box, text, align, fontSize, color, bold: slot.type === 'guideTitle' };
  });
}
