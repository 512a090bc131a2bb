/*
 * Estimates how tall a step will be in Word, to decide whether its row may be kept on one page.
 * Text is measured block by block from an estimated number of lines, pictures are added at their
 * scaled size, and the sum is held against a share of the page. Indents and font sizes come from
 * the constants that the writer uses, but the structure is mirrored by hand, so a change in how
 * blocks are written may need one here.
 */
import { estimateLines, type Font, LINE_HEIGHT } from '../../paged/text-metrics';
import { type Block, imageSources } from '../../rich-text/blocks';
import { textOfRuns, visibleRuns } from '../../rich-text/runs';
import type { DocxContent, DocxStep } from '../content';
import {
  INDENT,
  inlinePictureSize,
  listIndent,
  POINTS_PER_PICTURE_UNIT,
  STEP_MARGINS,
  stepIndent,
  stepPictureSize,
  TEXT_HEIGHT,
  TEXT_WIDTH,
  TWIPS_PER_POINT,
} from './geometry';
import { BODY_SIZE, CODE_FONT, HEADINGS, PARAGRAPH_GAP } from './styles';

/** Leaves room for fonts with taller lines, and for a header that reaches into the page. */
const SAFE_SHARE_OF_PAGE = 0.75;

type Resources = Pick<DocxContent, 'fontFamily' | 'inlinePictures'>;

/** Word cuts off a row that may not break and is taller than a page. Heights here are in points. */
export function mayExceedPage(step: DocxStep, resources: Resources): boolean {
  // At level 0 this is 9026 - 480 = 8546 twips, at level 1 it is 7826.
  const width = TEXT_WIDTH - STEP_MARGINS.left - STEP_MARGINS.right - stepIndent(step.level);
  // Sub-steps are written with the smaller third heading, so for them this errs on the tall side.
  const title: Block = {
    kind: 'paragraph',
    headingLevel: 2,
    runs: [{ kind: 'text', text: step.title }],
  };
  const picture = step.picture ? stepPictureSize(step.picture).height * POINTS_PER_PICTURE_UNIT : 0;
  const height = [title, ...step.description].reduce(
    (sum, block) => sum + textHeight(block, width, resources) + picturesHeight(block, resources),
    picture,
  );
  // The text area is 13958 twips or 697.9 points high, so the limit is about 523 points.
  return height > (TEXT_HEIGHT / TWIPS_PER_POINT) * SAFE_SHARE_OF_PAGE;
}

function textHeight(block: Block, width: number, { fontFamily }: Resources): number {
  // Takes widths and spacing in twips and returns points.
  const measure = (text: string, indent: number, font: Font, spacing: number) =>
    estimateLines(text, (width - indent) / TWIPS_PER_POINT, font) * font.size * LINE_HEIGHT +
    spacing / TWIPS_PER_POINT;

  if (block.kind === 'rule') return 0;
  if (block.kind === 'table') {
    return block.rows.reduce((sum, row) => {
      // As if all columns were equally wide.
      const indent = width - width / row.length;
      // The indent leaves one column's share for the text: with three cells in 8546 twips, about
      // 2849. The tallest cell then sets the height of the row.
      const heights = row.map(({ runs }) =>
        measure(textOfRuns(runs), indent, { family: fontFamily, size: BODY_SIZE }, PARAGRAPH_GAP),
      );
      return sum + Math.max(...heights);
    }, 0);
  }
  if (block.kind === 'preformatted') {
    return measure(block.text, 0, { family: CODE_FONT, size: BODY_SIZE }, 2 * PARAGRAPH_GAP);
  }
  const text = textOfRuns(visibleRuns(block.runs));
  if (block.headingLevel) {
    const { size, before, after } = HEADINGS[block.headingLevel];
    return measure(text, 0, { family: fontFamily, size, isBold: true }, before + after);
  }
  const quoteIndent = block.isQuote ? INDENT : 0;
  // The list indent wins over that of a quote, as in `paragraphFormat`. List items are written
  // with half the gap counted here, which again errs on the tall side.
  const indent = block.listItem ? listIndent(block.listItem.level) : quoteIndent;
  return measure(text, indent, { family: fontFamily, size: BODY_SIZE }, PARAGRAPH_GAP);
}

function picturesHeight(block: Block, { inlinePictures }: Resources): number {
  // Sources without a loaded picture add nothing, just as `childOf` writes nothing for them.
  return imageSources([block])
    .flatMap((src) => inlinePictures.get(src) ?? [])
    .reduce((sum, picture) => sum + inlinePictureSize(picture).height * POINTS_PER_PICTURE_UNIT, 0);
}
