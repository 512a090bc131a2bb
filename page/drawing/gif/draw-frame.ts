/** The frames of a GIF. Unlike the slides of a video they can have any size, and nothing on them glows. */
import type { Point, Rect, Size } from '#model/geometry';
import { directionOf } from '#model/line-breaks';
import type { ClickPoint } from '#model/guide/guide';
import { type Context2D, createContext } from '../canvas';
import { drawClickMarker } from '../markers';
import type { Slide } from '../slide-frames/timeline';
import { decodeOrSkip } from '../slides/design';
import { shrinkToFit, WATERMARK_OPACITY, watermarkRect } from '../slides/logo';
import {
  addTextOverlayGradient,
  drawImageCentered,
  drawNumberDisc,
  drawSubtitle,
  layOutSubtitle,
} from '../slides/step-picture';
import {
  DESCRIPTION_COLOR,
  getLines,
  type Outline,
  slideTextStyles,
  type TextPaint,
  textStyle,
  wrapText,
} from '../slides/text';
import type { GifFrame } from './frames';
import type { GifStage } from './stage';

const OUTLINE: Outline = { width: 6, glow: 0 };
const DISC_MARGIN = 15;
const DESCRIPTION_GAP = 20;
const ENDING_LINE_SPACING = 1.5;

/** Paints the whole of the stage's canvas. */
export async function drawGifFrame(stage: GifStage, frame: GifFrame): Promise<void> {
  const styles = slideTextStyles(stage.size);
  // Comes first, as everything else is painted over it.
  stage.context.drawImage(stage.background, 0, 0);
  switch (frame.kind) {
    case 'logo':
      // The logo and ending frames return early because they show the logo themselves; the other
      // kinds go on to the watermark.
      return drawLargeLogo(stage);
    case 'ending':
      return drawEnding(stage, frame.text);
    case 'title':
      drawCenteredText(stage, frame.text, { ...styles.title, color: stage.design.primaryColor });
      break;
    case 'description':
      drawCenteredText(stage, frame.text, { ...styles.description, color: DESCRIPTION_COLOR });
      break;
    case 'step':
      // Decoding is asynchronous. Without the wait, the watermark would be painted first and then
      // covered by the picture.
      await drawStep(stage, frame);
  }
  drawWatermark(stage);
}

/**
 * Chooses between three looks: an embedded title is only text, a picture that yields no bitmap is
 * replaced by title and description, and anything else is drawn as a picture.
 */
async function drawStep(stage: GifStage, slide: Slide): Promise<void> {
  if (slide.isEmbeddedTitle) {
    const style = slideTextStyles(stage.size).embeddedTitle;
    return drawCenteredText(stage, slide.title, { ...style, color: stage.design.primaryColor });
  }
  const decoded = await decodeOrSkip(slide.picture, 'Failed to load a picture of the GIF');
  if (!decoded) return drawStepText(stage, slide);
  // `withClickMarker` closes `decoded` and returns a new bitmap, so either way just one bitmap is
  // left to close after drawing.
  const picture = slide.clickPoint ? withClickMarker(decoded, slide.clickPoint) : decoded;
  drawStepPicture(stage, slide, picture);
  picture.close();
}

/** Closes the picture that it is given. */
function withClickMarker(picture: ImageBitmap, click: ClickPoint): ImageBitmap {
  // The marker goes onto a copy of the picture's own size, so it is scaled together with the
  // picture later.
  const context = createContext(picture);
  context.drawImage(picture, 0, 0);
  drawClickMarker(context, picture, click);
  picture.close();
  return context.canvas.transferToImageBitmap();
}

function drawStepPicture(stage: GifStage, slide: Slide, picture: ImageBitmap): void {
  const { context, size } = stage;
  const color = stage.design.primaryColor;
  if (stage.isFramed) {
    context.drawImage(stage.backgroundWithCard(picture), 0, 0);
    drawImageCentered(context, picture);
  } else {
    // Black hides the background here, so what the picture leaves free becomes black bars.
    context.fillStyle = '#000000';
    context.fillRect(0, 0, size.width, size.height);
    drawPicture(context, picture, centered(shrinkToFit(picture, size), size));
  }
  if (slide.numbering) {
    // At a height of 720 the radius is 25 and the centre lies at 40, leaving 15 pixels to the top
    // and left edges. At 400 the minimum of 20 applies.
    const radius = shareOfHeight(size, 0.035, 20);
    const center = radius + DISC_MARGIN;
    drawNumberDisc(context, slide.numbering, { x: center, y: center, radius }, color);
  }
  if (stage.includeSubtitles) {
    // The gradient has to lie beneath the subtitle, so it is painted before it.
    addTextOverlayGradient(context);
    drawSubtitle(context, layOutSubtitle(context, slide.title), color);
  }
}

/** Title and description as one centred block, without outline. */
function drawStepText({ context, size, design }: GifStage, slide: Slide): void {
  const titleStyle = slideTextStyles(size).embeddedTitle;
  const descriptionStyle = textStyle('normal', shareOfHeight(size, 0.04, 28), 0.85 * size.width);
  const title = getLines(context, slide.title, titleStyle);
  const description = getLines(context, slide.description, descriptionStyle);
  const titleHeight = title.length * titleStyle.lineHeight;
  // The gap counts only if there are description lines; otherwise the title alone is centred.
  const descriptionHeight = description.length
    ? DESCRIPTION_GAP + description.length * descriptionStyle.lineHeight
    : 0;
  const x = size.width / 2;
  const y = (size.height - titleHeight - descriptionHeight) / 2;
  drawPlainLines(context, title, { x, y }, { ...titleStyle, color: design.primaryColor });
  const below = { x, y: y + titleHeight + DESCRIPTION_GAP };
  drawPlainLines(context, description, below, { ...descriptionStyle, color: DESCRIPTION_COLOR });
}

/**
 * `top` is the middle of the first line's upper edge. The direction is taken from all lines
 * together, so that the lines of one text don't differ in it.
 */
function drawPlainLines(
  context: Context2D,
  lines: readonly string[],
  top: Point,
  paint: TextPaint,
): void {
  context.font = paint.font;
  context.fillStyle = paint.color;
  context.textAlign = 'center';
  context.textBaseline = 'top';
  context.direction = directionOf(lines.join(''));
  for (const [index, line] of lines.entries()) {
    context.fillText(line, top.x, top.y + index * paint.lineHeight);
  }
}

function drawCenteredText({ context, size }: GifStage, text: string, paint: TextPaint): void {
  const center = { x: size.width / 2, y: size.height / 2 };
  wrapText(context, text, center, { ...paint, outline: OUTLINE });
}

/** A small logo is enlarged. */
function drawLargeLogo({ context, size, design, logo }: GifStage): void {
  if (!logo) return;
  const maxWidth = (size.width * design.logoMaxWidth) / 100;
  // The smaller factor satisfies both limits. On 1280 x 720 with `logoMaxWidth` 50, a logo of 200
  // x 100 could grow 3.2 times by width and 5.76 times by height, so it becomes 640 x 320.
  const scale = Math.min(maxWidth / logo.width, (0.8 * size.height) / logo.height);
  const scaled = { width: scale * logo.width, height: scale * logo.height };
  drawPicture(context, logo, centered(scaled, size));
}

function drawEnding(stage: GifStage, text: string): void {
  const { context, size, design, logo } = stage;
  if (logo) {
    const scaled = shrinkToFit(logo, { width: 0.3 * size.width, height: 0.3 * size.height });
    // Puts the logo's lower edge at 45% of the height, whatever its size: 324 of 720. The text is
    // anchored at half the height, 360, which leaves a gap between them. This `y` must follow the
    // spread below to replace the centred one.
    const y = 0.45 * size.height - scaled.height;
    drawPicture(context, logo, { ...centered(scaled, size), y });
  }
  const style = textStyle('bold', shareOfHeight(size, 0.06, 48), 0.8 * size.width);
  drawCenteredText(stage, text, {
    ...style,
    lineHeight: ENDING_LINE_SPACING * style.size,
    color: design.primaryColor,
    baseline: 'top',
  });
}

function drawWatermark({ context, size, design, logo }: GifStage): void {
  if (!logo) return;
  // The stage's context outlives this call, so without save and restore the reduced alpha would
  // carry over to later drawing.
  context.save();
  context.globalAlpha = WATERMARK_OPACITY;
  drawPicture(context, logo, watermarkRect(size, logo, design.logoMaxWidth));
  context.restore();
}

function drawPicture(context: Context2D, picture: ImageBitmap, rect: Rect): void {
  context.drawImage(picture, rect.x, rect.y, rect.width, rect.height);
}

/**
 * The offsets may be fractions, and are negative if `inner` is larger than `outer`.
 */
function centered(inner: Size, outer: Size): Rect {
  return { ...inner, x: (outer.width - inner.width) / 2, y: (outer.height - inner.height) / 2 };
}

/** In whole pixels. */
function shareOfHeight({ height }: Size, share: number, minimum: number): number {
  // A share of 0.06 with minimum 48 gives 64 at a height of 1080, but 48 at 720, where the share
  // alone would be 43.
  return Math.max(minimum, Math.floor(share * height));
}
