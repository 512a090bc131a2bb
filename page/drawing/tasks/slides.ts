/** The still slides around a video, as PNG. */
import type { Size } from '#model/geometry';
import { type Context2D, createContext, encodeCanvas } from '../canvas';
import {
  drawSlideBackground,
  type LoadedDesign,
  SLIDE_SIZE,
  type SlideDesign,
  withDesign,
} from '../slides/design';
import { addWatermark, drawGlowingLogo, shrinkToFit } from '../slides/logo';
import { DESCRIPTION_COLOR, slideTextStyles, wrapText } from '../slides/text';

const { width, height } = SLIDE_SIZE;
const CENTER = { x: width / 2, y: height / 2 };
const STYLES = slideTextStyles(SLIDE_SIZE);
/** The MP4 job fits a recording into an area of this size, in the centre. */
const VIDEO_AREA: Size = { width: 1574, height: 886 };

type Draw = (context: Context2D) => void;

/** The logo slide if the logo loads, the title slide, and the description slide unless that text is empty. */
export function renderIntroSlides(input: {
  readonly title: string;
  readonly description: string;
  readonly design: SlideDesign;
}): Promise<Blob[]> {
  return withDesign(input.design, (design) => {
    const { logo } = design;
    const slides: Draw[] = [];
    if (logo) {
      const size = logoSize(logo, design, 0.8 * height);
      const rect = { ...size, x: CENTER.x - size.width / 2, y: CENTER.y - size.height / 2 };
      slides.push((context) => drawGlowingLogo(context, logo, rect));
    }
    slides.push((context) => {
      wrapText(context, input.title, CENTER, { ...STYLES.title, color: design.primaryColor });
      addWatermark(context, design);
    });
    if (input.description) {
      slides.push((context) => {
        const paint = { ...STYLES.description, color: DESCRIPTION_COLOR };
        wrapText(context, input.description, CENTER, paint);
        addWatermark(context, design);
      });
    }
    return Promise.all(slides.map((draw) => renderSlide(design, draw)));
  });
}

export function renderEndingSlide(input: {
  readonly text: string;
  readonly design: SlideDesign;
}): Promise<Blob> {
  return withDesign(input.design, (design) =>
    renderSlide(design, (context) => {
      const { logo, primaryColor: color } = design;
      if (logo) {
        const size = logoSize(logo, design, 0.4 * height);
        const y = CENTER.y - 0.05 * height - size.height;
        drawGlowingLogo(context, logo, { ...size, x: CENTER.x - size.width / 2, y });
      }
      const baseline = logo ? 'top' : 'middle';
      wrapText(context, input.text, CENTER, { ...STYLES.title, color, baseline });
    }),
  );
}

/** The backdrop of a recording: the shadow of the video, and the watermark. */
export function renderFrameBackground(input: {
  readonly design: SlideDesign;
  readonly video: Size;
}): Promise<Blob> {
  const scale = Math.min(
    VIDEO_AREA.width / input.video.width,
    VIDEO_AREA.height / input.video.height,
  );
  const size = { width: input.video.width * scale, height: input.video.height * scale };
  return withDesign(input.design, (design) =>
    renderSlide(design, (context) => {
      context.save();
      context.shadowColor = 'rgba(0, 0, 0, 0.6)';
      context.shadowBlur = 25;
      context.shadowOffsetY = 3;
      // The rectangle itself lies off the canvas, and only its shadow falls on it.
      context.shadowOffsetX = width;
      context.fillStyle = '#000000';
      const [x, y] = [CENTER.x - size.width / 2, CENTER.y - size.height / 2];
      context.fillRect(x - width, y, size.width, size.height);
      context.restore();
      addWatermark(context, design);
    }),
  );
}

function logoSize(logo: Size, design: LoadedDesign, maxHeight: number): Size {
  return shrinkToFit(logo, { width: (width * design.logoMaxWidth) / 100, height: maxHeight });
}

async function renderSlide(design: LoadedDesign, draw: Draw): Promise<Blob> {
  const context = createContext(SLIDE_SIZE);
  drawSlideBackground(context, design);
  draw(context);
  return (await encodeCanvas(context)).picture;
}
