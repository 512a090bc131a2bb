/*
 * Draws the first page from back to front: the background, then the logo, then the title and
 * description. The shared `flow.y` carries the position from one part to the next, so the logo has
 * to be drawn before the text is placed. Title and description go to the flow as one list of rows,
 * which is what lets long text run on to further pages.
 */
import { hexToRgbArray } from '../../colors';
import { type Draft, layoutText } from './draft';
import { gap, WHOLE_PAGE } from './flow';
import { alignedLeft, fitInto } from './geometry';
import { layoutRichText } from './rich-text';

const TOP = 60;
/** The height is limited so that a tall logo leaves room for the title. */
const LOGO = { gap: 25, maxHeight: 140 };
/**
 * The size is in points and the rest in millimetres: 32 points are about 11.3 mm, just under the
 * line height of 12.
 */
const TITLE = { size: 32, lineHeight: 12, gap: 10 };
const DESCRIPTION = { baseFontSize: 14, lineHeight: 7 };

/** What does not fit on the cover continues on content pages. */
export function drawCover(draft: Draft): void {
  const { content, surface, flow, column } = draft;
  const { logo, coverBackground } = content;
  const cover = content.layout.coverPage;
  if (coverBackground) surface.drawPicture(coverBackground, WHOLE_PAGE);
  // Replaces the flow's usual start, which is meant for content pages.
  flow.y = TOP;

  if (logo && !cover.hideLogo) {
    // `logoMaxWidth` is a percentage of the column. At 50 in a column of 180 mm, a 400x100 logo
    // becomes 90 x 22.5 mm, and the title's first baseline lies at 60 + 22.5 + 25 = 107.5.
    const size = fitInto(logo, (column.width * cover.logoMaxWidth) / 100, LOGO.maxHeight);
    const x = alignedLeft(column, size.width, cover.logoAlignment ?? 'center');
    surface.drawPicture(logo, { x, y: flow.y, ...size });
    flow.y += size.height + LOGO.gap;
  }

  const style = { isBold: true, size: TITLE.size, color: hexToRgbArray(content.primaryColor) };
  const placement = { column, lineHeight: TITLE.lineHeight, alignment: cover.titleAlignment };
  flow.place([
    ...layoutText(draft, content.title, style, placement),
    gap(TITLE.gap),
    ...layoutRichText(content.description, {
      ...DESCRIPTION,
      surface,
      column,
      pictures: content.inlinePictures,
      alignment: cover.descriptionAlignment,
    }),
  ]);
}
