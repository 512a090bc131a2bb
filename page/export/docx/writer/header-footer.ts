/*
 * Builds the headers and footers of the cover and of the content pages. The cover gets no more
 * than its background picture. Content pages get a table with a left and a right slot, set off
 * from the text by a grey rule unless a background picture is there. The direction of a slot is
 * worked out from its own text, and its runs are then written according to the slot's type.
 */
import {
  BorderStyle,
  Footer,
  Header,
  type ITableCellOptions,
  PageNumber,
  Paragraph,
  type ParagraphChild,
  TableCell,
  TableRow,
  TextRun,
} from 'docx';
import {
  defaultLayoutContentStyle,
  type LayoutContentSlot,
  type LayoutSettings,
} from '#model/account/layout';
import { withoutInvalidXml } from '#model/markup';
import { hexDigits } from '../../colors';
import { slotText } from '../../paged/slot-text';
import type { DocxContent, DocxPicture } from '../content';
import { directionIn, paragraphDirection, textRuns } from './direction';
import { gap, image, plainTable } from './elements';
import { BACKGROUND_SIZE, scaled, SLOT_LOGO_HEIGHT, TEXT_WIDTH } from './geometry';
import { halfPoints } from './styles';

/**
 * Half of the 9026 twips between the margins, so 4513 for either slot.
 */
const COLUMNS = [TEXT_WIDTH / 2, TEXT_WIDTH / 2];
/**
 * Border sizes are eighths of a point, so 4 is a line of half a point.
 */
const RULE = { style: BorderStyle.SINGLE, size: 4, color: 'D3D3D3' };
/** Twips between a rule and what is next to it. */
const RULE_GAP = 120;

/**
 * Without a background the header still holds a hairline paragraph, so it is not empty.
 */
export function coverHeader({ coverBackground }: DocxContent): Header {
  return new Header({ children: [backgroundParagraph(coverBackground)] });
}

export function contentHeader(content: DocxContent): Header {
  const { contentBackground, layout } = content;
  const rows = [slotRow(layout.header, content)];
  // The rule goes below the slots here and above them in the footer, so that it lies between the
  // slots and the text of the page.
  if (!contentBackground) rows.push(ruleRow({ bottom: RULE }));
  return new Header({
    children: [
      backgroundParagraph(contentBackground),
      plainTable(rows, COLUMNS, content.isRightToLeft),
      gap(RULE_GAP),
    ],
  });
}

export function contentFooter(content: DocxContent): Footer {
  const rows = [slotRow(content.layout.footer, content)];
  if (!content.contentBackground) rows.unshift(ruleRow({ top: RULE }));
  return new Footer({
    children: [gap(RULE_GAP), plainTable(rows, COLUMNS, content.isRightToLeft), gap()],
  });
}

/** Anchored in the header, a picture shows behind the text of every page of its section. */
function backgroundParagraph(background: DocxPicture | undefined): Paragraph {
  if (!background) return gap();
  const centered = { relative: 'page', align: 'center' } as const;
  // Centring on both axes lets the oversized picture overhang evenly: 803.655 units are about
  // 12055 twips against a page width of 11906, so some 74 twips stick out on either side.
  const floating = {
    horizontalPosition: centered,
    verticalPosition: centered,
    behindDocument: true,
  };
  // `undefined` keeps the default hairline height. The exact line height would cut off an inline
  // picture, but not a floating one.
  return gap(undefined, [image(background, BACKGROUND_SIZE, floating)]);
}

/**
 * The cell spans both columns of `COLUMNS`. Its gap gives the row a height of 120 twips, which
 * holds the border away from the slots.
 */
function ruleRow(borders: ITableCellOptions['borders']): TableRow {
  const cell = new TableCell({ children: [gap(RULE_GAP)], columnSpan: 2, borders });
  return new TableRow({ children: [cell] });
}

function slotRow(slots: LayoutSettings['header'], content: DocxContent): TableRow {
  const cells = (['left', 'right'] as const).map((alignment) => {
    const slot = slots[alignment];
    // This text serves to find the direction and is not written. The content comes from
    // `slotRuns`, which gets the slot's direction in place of the document's.
    const direction = directionIn(slotText(slot, content, 1, 1), content);
    const paragraph = new Paragraph({
      ...paragraphDirection(direction),
      alignment,
      children: slotRuns(slot, { ...content, ...direction }),
    });
    return new TableCell({ children: [paragraph], verticalAlign: 'center' });
  });
  // A right-to-left table begins with its right cell.
  return new TableRow({ children: content.isRightToLeft ? cells.toReversed() : cells });
}

function slotRuns(slot: LayoutContentSlot, content: DocxContent): ParagraphChild[] {
  const { logo, labels } = content;
  // `||` also replaces a font size of 0 and an empty colour with the defaults.
  const style = {
    font: content.fontFamily,
    size: halfPoints(slot.fontSize || defaultLayoutContentStyle.fontSize),
    color: hexDigits(slot.color || defaultLayoutContentStyle.color),
  };
  switch (slot.type) {
    case 'text':
      return textRuns(withoutInvalidXml(slot.value ?? ''), style, content);
    // The page numbers are fields that a word processor fills in, so they need children of their
    // own between the label texts, as in "Page 2 of 7".
    case 'pageNumber': {
      const parts = [
        `${labels.page} `,
        PageNumber.CURRENT,
        ` ${labels.of} `,
        PageNumber.TOTAL_PAGES,
      ];
      return parts.map(
        (part) =>
          new TextRun({
            ...style,
            rightToLeft: content.isRightToLeft || undefined,
            children: [part],
          }),
      );
    }
    case 'guideTitle':
      return textRuns(content.title, { ...style, bold: true }, content);
    case 'currentDate':
      return [new TextRun({ ...style, text: content.date })];
    case 'logo':
      // Scaled to a height of 20 units in proportion: a logo of 300 by 100 becomes 60 by 20.
      // Without a logo the cell stays empty.
      return logo ? [image(logo, scaled(logo, SLOT_LOGO_HEIGHT / logo.height))] : [];
    // An unknown type gives an empty cell, so the other slot keeps its place.
    default:
      return [];
  }
}
