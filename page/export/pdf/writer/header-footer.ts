/** The header and footer of every page after the cover, which is neither numbered nor counted. */
import { defaultLayoutContentStyle, type LayoutContentSlot } from '#model/account/layout';
import { grey, hexToRgbArray } from '../../colors';
import { slotText } from '../../paged/slot-text';
import type { Draft } from './draft';
import { alignedLeft, CONTENT_WIDTH, fitInto, MARGIN, MM_PER_POINT, PAGE_HEIGHT } from './geometry';
import type { Line, TextStyle } from './lines';
import type { Surface } from './surface';

/**
 * Millimetres from the top of the page. The rule lies between the band's text and the page
 * content, so it is below the header and above the footer.
 */
const BANDS = {
  header: { baseline: 10, ruleY: 13 },
  footer: { baseline: PAGE_HEIGHT - 10, ruleY: PAGE_HEIGHT - 15 },
};
const RULE_COLOR = grey(211);
const LOGO = { height: 8, fromRule: 1 };
const SLOT_GAP = 6;
const LINE_SPACING = 1.15;
/** In points. Only up to this size does a second line fit between the rule and the edge of the paper. */
const MAX_WRAPPED_SIZE = 12;

type Band = keyof typeof BANDS;

/**
 * A slot that is measured but not yet drawn. `drawBand` needs the widths of both slots before it
 * can place either.
 */
interface SlotLayout {
  readonly width: number;
  draw(side: 'left' | 'right'): void;
}

/**
 * Must run after all content is placed, since it revisits finished pages and prints their total.
 */
export function addHeadersAndFooters(draft: Draft): void {
  const { surface } = draft;
  // `page` is the printed number, one less than the page's place in the document. With five pages,
  // the second to fifth are numbered 1 to 4, and a cover alone gets nothing.
  for (let page = 1; page < surface.pageCount; page++) {
    surface.goToPage(page + 1);
    drawBand(draft, 'header', page);
    drawBand(draft, 'footer', page);
  }
}

function drawBand(draft: Draft, band: Band, page: number): void {
  const { layout } = draft.content;
  const slots = layout[band];
  if (slots.left.type === 'empty' && slots.right.type === 'empty') return;
  // Content pages with a background picture of their own get no rule.
  if (!layout.coverPage.contentBackgroundImage) {
    draft.surface.rule(MARGIN, BANDS[band].ruleY, CONTENT_WIDTH, RULE_COLOR);
  }
  const pageCount = draft.surface.pageCount - 1;
  const fit = (slot: LayoutContentSlot, width: number) =>
    slot.type === 'logo'
      ? layoutLogo(draft, band, width)
      : layoutText(draft, band, slot, slotText(slot, draft.content, page, pageCount), width);
  // An empty neighbour costs no gap: width 0 leaves all 180 mm, while width 50 leaves 180 - 56 =
  // 124.
  const beside = (width: number) => CONTENT_WIDTH - (width && width + SLOT_GAP);

  // Each slot gets what the other leaves, and at least half.
  const rightShare = Math.min(fit(slots.right, CONTENT_WIDTH).width, CONTENT_WIDTH / 2);
  // If the right slot wants 120 mm, it is counted as 90 here and the left may use 84. If the left
  // then takes only 30, the right is laid out again within 144 and fits whole.
  const left = fit(slots.left, beside(rightShare));
  left.draw('left');
  fit(slots.right, beside(left.width)).draw('right');
}

function layoutLogo({ content, surface, column }: Draft, band: Band, maxWidth: number): SlotLayout {
  const { logo } = content;
  // Zero width hands the whole band to the other slot.
  if (!logo) return { width: 0, draw: () => undefined };
  const size = fitInto(logo, maxWidth, LOGO.height);
  const { ruleY } = BANDS[band];
  // Keeps the logo 1 mm off the rule on its outer side. One 8 mm tall spans 4 to 12 in the header
  // and 283 to 291 in the footer.
  const y = band === 'header' ? ruleY - LOGO.fromRule - size.height : ruleY + LOGO.fromRule;
  return {
    width: size.width,
    draw: (side) =>
      surface.drawPicture(logo, { x: alignedLeft(column, size.width, side), y, ...size }),
  };
}

function layoutText(
  { content, surface, column }: Draft,
  band: Band,
  slot: LayoutContentSlot,
  text: string,
  maxWidth: number,
): SlotLayout {
  const style = {
    isMonospace: !content.fonts.script && content.fontFamily.toLowerCase() === 'courier new',
    size: slot.fontSize || defaultLayoutContentStyle.fontSize,
    color: hexToRgbArray(slot.color || defaultLayoutContentStyle.color),
  };
  // Converts points to millimetres. At 12 points it is about 4.87, which puts a second line's
  // baseline at 5.13 in the header or 291.87 in the footer.
  const lineHeight = style.size * MM_PER_POINT * LINE_SPACING;
  const maxLines = style.size <= MAX_WRAPPED_SIZE ? 2 : 1;
  const lines = linesWithin(surface, text, style, maxWidth, maxLines);
  // Lines grow away from the rule.
  const top = BANDS[band].baseline - (band === 'header' ? (lines.length - 1) * lineHeight : 0);
  // The 0 keeps the width from becoming -Infinity when there are no lines.
  return {
    width: Math.max(0, ...lines.map((line) => line.width)),
    draw(side) {
      for (const [index, line] of lines.entries()) {
        // Each line is aligned by its own width, so wrapped lines in the right slot all end at the
        // margin.
        surface.drawLine(line, alignedLeft(column, line.width, side), top + index * lineHeight);
      }
    },
  };
}

/** Shortens a text until it fits, and marks the cut. */
function linesWithin(
  surface: Surface,
  text: string,
  style: TextStyle,
  width: number,
  maxLines: number,
): Line[] {
  let lines = surface.breakLines([{ text, style }], width);
  let length = text.length;
  while (lines.length > maxLines) {
    // Rounding down makes short texts shrink as well: 10 becomes 9. The cut is made in the
    // original text, so there is only one ellipsis however many rounds it takes.
    length = Math.floor(length * 0.95);
    lines = surface.breakLines([{ text: `${text.slice(0, length).trimEnd()}…`, style }], width);
  }
  return lines;
}
