/** The layout of each kind of slide. */
import type { PptxContent, PptxPicture, PptxStep } from '../content';
import {
  type Box,
  centeredIn,
  CONTENT_W,
  fullWidth,
  MARGIN_X,
  MUTED_COLOR,
  type Shape,
  SLIDE_W,
  type TextShape,
} from './shapes';

const CONTENT_Y_START = 0.8;
/**
 * Begins below the step title, which ends at 1.4 inches, and ends at 6.6, above the footer at 7.
 */
const BODY = { y: 1.5, h: 5.1 };
const SUB_STEP_INDENT = 0.5;
const INNER_TITLE_COLOR = '343a40';
const DEFAULT_LOGO_PERCENT = 40;
/**
 * The logo starts 1 inch from the top, so at this height it ends at 3.5, just where the title
 * begins. Raising it would make the two overlap.
 */
const MAX_LOGO_HEIGHT = 2.5;
const MAX_ENTRIES_IN_ONE_COLUMN = 25;

/** The font sizes of a step, with a picture and without. */
const FONT_SIZES = {
  main: { title: 20, titleAlone: 28, descriptionAlone: 16 },
  sub: { title: 18, titleAlone: 24, descriptionAlone: 14 },
  inner: { title: 18, titleAlone: 24, descriptionAlone: 16 },
};

/**
 * The positions depend on whether the guide has a logo to show, not on whether it could be loaded.
 * If loading failed, the title stays at 3.5 inches and the space above it is empty.
 */
export function titleSlide(content: PptxContent): Shape[] {
  const { logo, description } = content;
  const cover = content.layout.coverPage;
  const showsLogo = content.hasLogo && !cover.hideLogo;
  const shapes: Shape[] = showsLogo && logo ? [{ ...logoBox(logo, content), picture: logo }] : [];
  shapes.push({
    ...fullWidth(showsLogo ? 3.5 : 2.5, 1.5),
    text: content.title,
    fontSize: 36,
    bold: true,
    color: content.primaryColor,
    align: cover.titleAlignment ?? 'center',
    shrinks: true,
  });
  if (description) {
    shapes.push({
      ...fullWidth(showsLogo ? 5 : 4.2, 2),
      ...bodyText(description, 16),
      color: MUTED_COLOR,
      align: cover.descriptionAlignment ?? 'center',
    });
  }
  return shapes;
}

/**
 * The width is the smaller of the percentage and what the height limit allows, and small logos are
 * enlarged to it. At 40 percent the limit is 4.93 inches: a logo of 400 by 100 becomes 4.93 by
 * 1.23, a square one 2.5 by 2.5. A percentage of 0 counts as unset.
 */
function logoBox({ width, height }: PptxPicture, { layout: { coverPage } }: PptxContent): Box {
  const maxWidth = (CONTENT_W * (coverPage.logoMaxWidth || DEFAULT_LOGO_PERCENT)) / 100;
  const w = Math.min(maxWidth, (MAX_LOGO_HEIGHT * width) / height);
  const lefts = { left: MARGIN_X, center: (SLIDE_W - w) / 2, right: SLIDE_W - MARGIN_X - w };
  return { x: lefts[coverPage.logoAlignment ?? 'center'], y: 1, w, h: (w * height) / width };
}

/** All slides after the first, without header and footer. */
export function contentSlides(content: PptxContent): Shape[][] {
  // The order of this list is the order of the slides, and the writer derives the slide numbers
  // from it.
  const { includeIndex, steps, historyLines } = content;
  return [
    ...(includeIndex ? [indexSlide(content)] : []),
    ...steps.map((step) => stepSlide(step, content)),
    ...(historyLines.length > 0 ? [historySlide(content)] : []),
  ];
}

function indexSlide(content: PptxContent): Shape[] {
  const lines = content.indexLines;
  // `x` and `w` must follow the spread, since they replace the full width that it sets.
  const column = (entries: readonly string[], x: number, w: number): Shape => ({
    ...fullWidth(1.8, 5),
    x,
    w,
    ...bodyText(entries.join('\n'), 12),
  });
  // An odd entry goes to the left: 27 lines become 14 and 13. The second column ends at 12.8
  // inches, just inside the right margin.
  const half = Math.ceil(lines.length / 2);
  const columns =
    lines.length > MAX_ENTRIES_IN_ONE_COLUMN
      ? [column(lines.slice(0, half), MARGIN_X, 6), column(lines.slice(half), 6.8, 6)]
      : [column(lines, MARGIN_X, CONTENT_W)];
  return [heading(content.labels.index, 1, content), ...columns];
}

/**
 * The text ends at 7 inches, where the footer begins.
 */
function historySlide(content: PptxContent): Shape[] {
  const lines = bodyText(content.historyLines.join('\n'), 12);
  return [
    heading(content.labels.editHistory, 0.5, content),
    { ...fullWidth(1.5, 5.5), ...lines, color: MUTED_COLOR },
  ];
}

/**
 * There are three arrangements: without a picture, title and description are centered in larger
 * type; with both, the description stands left of the picture; with a picture alone, it takes the
 * full width.
 */
function stepSlide(step: PptxStep, { primaryColor }: PptxContent): Shape[] {
  const { kind, description, picture } = step;
  const isInner = kind === 'inner';
  const sizes = FONT_SIZES[kind];
  const color = isInner ? INNER_TITLE_COLOR : primaryColor;
  const title = { text: step.title, bold: true, color, shrinks: !isInner };
  if (!picture) {
    return [
      { ...fullWidth(2.5, 1), ...title, fontSize: sizes.titleAlone, align: 'center' },
      { ...fullWidth(3.5, 3), ...bodyText(description, sizes.descriptionAlone), align: 'center' },
    ];
  }

  // The indent moves only the left edges. The widths shrink by the same amount, so a description
  // ends at 6.5 inches with or without it and does not run into the picture.
  const indent = kind === 'sub' ? SUB_STEP_INDENT : 0;
  const x = MARGIN_X + indent;
  const titleBox = { x, y: CONTENT_Y_START, w: CONTENT_W - indent, h: 0.6 };
  // Other steps leave a gap of 0.2 inches after the description and end at the right margin,
  // 12.83. An inner step's area is wider and begins right where the text box ends.
  const besideText = isInner ? { ...BODY, x: 6.5, w: 6.5 } : { ...BODY, x: 6.7, w: 6.13 };
  const pictureArea = description ? besideText : fullWidth(BODY.y, BODY.h);
  // An undefined alignment is on purpose: the writer then picks the side from the direction of
  // each line.
  return [
    { ...titleBox, ...title, fontSize: sizes.title, align: description ? undefined : 'center' },
    ...(description ? [{ ...BODY, x, w: 6 - indent, ...bodyText(description, 14) }] : []),
    { ...centeredIn(pictureArea, picture), picture, hasFrame: !isInner },
  ];
}

function heading(text: string, y: number, { primaryColor }: PptxContent): TextShape {
  return { ...fullWidth(y, 0.75), text, fontSize: 32, bold: true, color: primaryColor };
}

/**
 * The constant assertion keeps `valign` as the literal "top", which `TextShape` demands. A plain
 * string would not be accepted.
 */
function bodyText(text: string, fontSize: number) {
  return { text, fontSize, valign: 'top', shrinks: true } as const;
}
