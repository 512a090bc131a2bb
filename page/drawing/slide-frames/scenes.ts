/** A slide that is ready to be drawn at any moment. What is costly and does not move is drawn once. */
import { grow, type Rect, type Size } from '#model/geometry';
import { drawCoveringPicture } from '../backgrounds/draw';
import { type Context2D, createContext } from '../canvas';
import { decodeOrSkip, drawSlideBackground, type LoadedDesign, SLIDE_SIZE } from '../slides/design';
import { addWatermark } from '../slides/logo';
import {
  addTextOverlayGradient,
  CARD_RADIUS,
  drawCard,
  drawImageCentered,
  drawNumberDisc,
  getImageRect,
  layOutSubtitle,
} from '../slides/step-picture';
import {
  DESCRIPTION_COLOR,
  drawOutlinedLines,
  getLines,
  slideTextStyles,
  wrapText,
} from '../slides/text';
import {
  BAR_AREA,
  drawClickAnimation,
  drawEnteringSubtitle,
  drawProgressBar,
  rippleArea,
  rippleProgress,
  subtitleArea,
} from './moving-parts';
import type { Moment, Slide } from './timeline';

const { width, height } = SLIDE_SIZE;
const STYLES = slideTextStyles(SLIDE_SIZE);
const DISC_RADIUS = 48;
const CORNER_DISC = { x: 85, y: 85, radius: DISC_RADIUS };
const DESCRIPTION_GAP = 25;

/** What all slides of a video share. */
export interface Stage {
  /**
   * The scenes read the colour and the background picture from here, so the design has to stay
   * loaded as long as they are drawn.
   */
  readonly design: LoadedDesign;
  readonly includeSubtitles: boolean;
  readonly background: ImageBitmap;
  /** Transparent around the watermark. */
  readonly watermark: ImageBitmap | undefined;
}

export interface Scene {
  /** Without a moment, it draws what the opening fade leads to. The context may show only a part of the slide. */
  draw(context: Context2D, moment?: Moment): void;
  /** The areas that may differ between two moments. */
  changes(before: Moment, after: Moment): Rect[];
  /**
   * Releases the scene's bitmap; neither `draw` nor a layer made from it can follow.
   */
  close(): void;
}

export function createStage(design: LoadedDesign, includeSubtitles: boolean): Stage {
  const background = renderLayer((context) => drawSlideBackground(context, design));
  // Without a logo this stays undefined, and the scenes skip the watermark.
  const watermark = design.logo && renderLayer((context) => addWatermark(context, design));
  return { design, includeSubtitles, background, watermark };
}

/** What a video begins and ends with. */
export function drawEmptyStage(context: Context2D, { background, watermark }: Stage): void {
  context.drawImage(background, 0, 0);
  if (watermark) context.drawImage(watermark, 0, 0);
}

export async function createScene(stage: Stage, slide: Slide, isFirst: boolean): Promise<Scene> {
  const image = await decodeOrSkip(slide.picture, 'Failed to lazy load image for step');
  // A picture that is absent or could not be decoded leads to a slide of text. Only a first slide
  // that is no embedded title goes without the watermark.
  if (!image) return textScene(stage, slide, !isFirst || slide.isEmbeddedTitle);
  try {
    return imageScene(stage, slide, image);
  } finally {
    // `imageScene` has copied the pixels and measured the card by now. Its `draw` and `changes`
    // must not touch `image`, since a closed bitmap has neither pixels nor size.
    image.close();
  }
}

export function renderLayer(draw: (context: Context2D) => void): ImageBitmap {
  const context = createContext(SLIDE_SIZE);
  draw(context);
  // Moves the pixels out of the canvas without copying them. The caller owns the bitmap and has to
  // close it.
  return context.canvas.transferToImageBitmap();
}

function textScene(stage: Stage, slide: Slide, hasWatermark: boolean): Scene {
  const color = stage.design.primaryColor;
  const still = renderLayer((context) => {
    context.drawImage(stage.background, 0, 0);
    if (slide.isEmbeddedTitle) {
      const center = { x: width / 2, y: height / 2 };
      wrapText(context, slide.title, center, { ...STYLES.embeddedTitle, color });
    } else drawStepText(context, slide, color);
    if (hasWatermark && stage.watermark) context.drawImage(stage.watermark, 0, 0);
  });
  return {
    draw(context, moment) {
      context.drawImage(still, 0, 0);
      // Without a moment there is no bar, so the opening fade leads to a slide that does not have
      // one yet. At the very end the bar loses its outline.
      if (moment) drawProgressBar(context, moment.slideProgress, moment.slideProgress < 1);
    },
    changes: () => [BAR_AREA],
    close: () => still.close(),
  };
}

/** Number, title and description as one centred block. A block that is too tall overflows at both ends. */
function drawStepText(context: Context2D, slide: Slide, color: string): void {
  const title = getLines(context, slide.title, STYLES.title);
  const description = getLines(context, slide.description, STYLES.description);
  // The disc takes 96 of these 124.8 pixels; the other 28.8 are the gap below it.
  const numberHeight = slide.numbering ? 2.6 * DISC_RADIUS : 0;
  const titleHeight = title.length * STYLES.title.lineHeight;
  const descriptionHeight = description.length
    ? DESCRIPTION_GAP + description.length * STYLES.description.lineHeight
    : 0;
  const x = width / 2;
  // The gaps count only for parts that exist, which keeps the rest centred. A number alone starts
  // at (1080 - 124.8) / 2 = 477.6.
  const top = (height - numberHeight - titleHeight - descriptionHeight) / 2;
  if (slide.numbering) {
    drawNumberDisc(
      context,
      slide.numbering,
      { x, y: top + DISC_RADIUS, radius: DISC_RADIUS },
      color,
    );
  }
  const titleStart = { x, y: top + numberHeight };
  drawOutlinedLines(context, title, titleStart, { ...STYLES.title, color, baseline: 'top' });
  const descriptionStart = { x, y: titleStart.y + titleHeight + DESCRIPTION_GAP };
  drawOutlinedLines(context, description, descriptionStart, {
    ...STYLES.description,
    color: DESCRIPTION_COLOR,
    baseline: 'top',
  });
}

function imageScene(stage: Stage, slide: Slide, image: ImageBitmap): Scene {
  const { primaryColor, backgroundImage } = stage.design;
  // A background that pans differs from frame to frame and cannot be part of the still layer.
  const panorama = backgroundImage && pans(backgroundImage) ? backgroundImage : undefined;
  const layer = createContext(SLIDE_SIZE);
  // With a panorama the layer stays transparent around the card, so that `draw` can put the moving
  // background under it.
  if (!panorama) layer.drawImage(stage.background, 0, 0);
  drawCard(layer, image);
  drawImageCentered(layer, image);
  addTextOverlayGradient(layer);
  const subtitle = stage.includeSubtitles ? layOutSubtitle(layer, slide.title) : undefined;
  const still = layer.canvas.transferToImageBitmap();
  const card = getImageRect(SLIDE_SIZE, image);
  // The click is given as fractions of the picture. On a card of 800 by 400 at (560, 340), the
  // click (0, 0.5) lands at (560, 540).
  const click = slide.clickPoint && {
    x: card.x + slide.clickPoint.x * card.width,
    y: card.y + slide.clickPoint.y * card.height,
  };
  return {
    // The defaults describe the start: the subtitle has opacity 0, the bar is empty and the ripple
    // is pausing. The order is from back to front, with the still layer over the panorama and the
    // ripple on top.
    draw(
      context,
      { elapsedMs = 0, subtitleProgress = 0, slideProgress = 0 }: Partial<Moment> = {},
    ) {
      if (panorama) drawCoveringPicture(context, panorama, slideProgress, SLIDE_SIZE);
      context.drawImage(still, 0, 0);
      if (subtitle) drawEnteringSubtitle(context, subtitle, primaryColor, subtitleProgress);
      drawProgressBar(context, slideProgress);
      if (stage.watermark) context.drawImage(stage.watermark, 0, 0);
      if (slide.numbering) drawStepNumberCircle(context, slide.numbering, primaryColor);
      if (click) drawClickAnimation(context, click, elapsedMs);
    },
    changes(before, after) {
      // The hole is smaller than the card by its corner radius, because the moving background
      // shows through at the rounded corners.
      const areas = panorama ? stripsAround(grow(card, -CARD_RADIUS)) : [BAR_AREA];
      // Looks at the earlier moment, so that the step from 0.92 to 1 is still painted. Judging by
      // the later one would leave the subtitle just short of its place.
      if (subtitle && before.subtitleProgress < 1) areas.push(subtitleArea(subtitle));
      // Both moments count. From 1967 to 2000 ms the ripple goes from 0.98 to 0, and its area must
      // be painted once more to erase the last ring.
      const isRippling =
        rippleProgress(before.elapsedMs) > 0 || rippleProgress(after.elapsedMs) > 0;
      if (click && isRippling) areas.push(rippleArea(click));
      return areas;
    },
    close: () => still.close(),
  };
}

function drawStepNumberCircle(context: Context2D, numbering: string, color: string): void {
  context.save();
  // Restored afterwards, or the ripple drawn next would be paler too.
  context.globalAlpha = 0.9;
  drawNumberDisc(context, numbering, CORNER_DISC, color);
  context.restore();
}

/** Whether a background picture is wide enough to pan by a pixel. One of 1366x768 is not. */
function pans(picture: Size): boolean {
  // Scales the picture to the slide's height and halves the surplus width: 3000x1080 leaves 540
  // pixels on each side. A picture that is narrower in proportion gives a negative value and stays
  // still.
  return ((picture.width * height) / picture.height - width) / 2 >= 1;
}

/** All of the slide but a rectangle. */
function stripsAround(hole: Rect): Rect[] {
  const right = hole.x + hole.width;
  const bottom = hole.y + hole.height;
  // The strips above and below span the full width, and those at the sides only the height of the
  // hole, so no pixel is painted twice. A hole of 800 by 400 at (560, 340) leaves two of 1920 by
  // 340 and two of 560 by 400.
  return [
    { x: 0, y: 0, width, height: hole.y },
    { x: 0, y: bottom, width, height: height - bottom },
    { ...hole, x: 0, width: hole.x },
    { ...hole, x: right, width: width - right },
  ];
}
