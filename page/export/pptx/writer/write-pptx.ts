/*
 * Turns the prepared content into a PowerPoint file. The two masters are defined first, because
 * slides refer to them by name. The slides are then added in order, each from a list of plain
 * shapes, and a shape with a `text` property goes to `addText`, another to `addPicture`. All
 * content slides are laid out before the first is added, so the total is known when the header and
 * footer texts are made.
 */
import PptxGenJS from 'pptxgenjs';
import { escapeMarkup, withoutInvalidXml } from '#model/markup';
import { runsRightToLeft } from '../../rich-text/runs';
import type { PptxContent, PptxPicture } from '../content';
import { slotLogos, slotTexts } from './header-footer';
import { fitText, type PictureShape, type Shape, type TextShape } from './shapes';
import { contentSlides, titleSlide } from './slides';

const MEDIA_TYPE = 'application/vnd.openxmlformats-officedocument.presentationml.presentation';
const FRAME_LINE = { color: 'E0E0E0', width: 1 };

export async function writePptx(content: PptxContent): Promise<Blob> {
  const presentation = new PptxGenJS();
  // This layout is 13.33 by 7.5 inches. `SLIDE_W` and the positions in the slide layouts rely on
  // it.
  presentation.layout = 'LAYOUT_WIDE';
  presentation.title = content.title;
  // The library would name itself in these.
  presentation.author = 'VELDO';
  presentation.company = '';
  presentation.subject = '';

  // On a layout, a background or a logo is stored once, not once for each slide.
  presentation.defineSlideMaster({ title: 'Cover', ...background(content.coverBackground) });
  presentation.defineSlideMaster({
    title: 'Content',
    ...background(content.contentBackground),
    objects: slotLogos(content).map((logo) => ({ image: imageOptions(logo) })),
  });

  function addSlide(masterName: string, shapes: readonly Shape[]) {
    const slide = presentation.addSlide({ masterName });
    for (const shape of shapes) {
      if ('text' in shape) addText(slide, shape, content);
      else addPicture(slide, shape);
    }
  }
  addSlide('Cover', titleSlide(content));
  const slides = contentSlides(content);
  for (const [index, shapes] of slides.entries()) {
    // The cover is slide 1 and counts in the total: with five content slides, the first of them is
    // 2 of 6.
    addSlide('Content', [...shapes, ...slotTexts(content, index + 2, slides.length + 1)]);
  }
  const bytes = await presentation.write({ outputType: 'arraybuffer' });
  // The library types the result as a union of its output types. The cast holds only as long as
  // "arraybuffer" is requested above.
  return new Blob([bytes as ArrayBuffer], { type: MEDIA_TYPE });
}

/**
 * Without a picture this returns undefined, which spreads to nothing, so the master simply has no
 * background.
 */
function background(picture: PptxPicture | undefined) {
  // The path only tells the library the file's extension.
  return picture && { background: { data: picture.dataUrl, path: 'background.jpeg' } };
}

/**
 * Each line becomes a paragraph with its own direction, so a document may mix both. A shape's own
 * alignment goes before the side given by the direction.
 */
function addText(slide: PptxGenJS.Slide, shape: TextShape, content: PptxContent): void {
  const { shrinks, ...options } = shape;
  const { text, fontSize } = shrinks ? fitText(shape, content.fontFamily) : shape;
  // Characters that XML forbids must go, since even escaped they would make the slide's file
  // invalid.
  const paragraphs = withoutInvalidXml(text)
    .split('\n')
    .map((line) => {
      const isRightToLeft = runsRightToLeft(line, content.isRightToLeft);
      const align = shape.align ?? (isRightToLeft ? 'right' : 'left');
      return { text: line, options: { breakLine: true, rtlMode: isRightToLeft, align } };
    });
  // The fitted size has to follow the spread, which still holds the shape's original one.
  slide.addText(paragraphs, {
    ...options,
    fontSize,
    // The library escapes texts, but writes these two into attributes as they are.
    fontFace: escapeMarkup(content.fontFamily),
    lang: escapeMarkup(content.language),
    ...(shrinks && { fit: 'shrink' }),
  });
}

function addPicture(slide: PptxGenJS.Slide, shape: PictureShape): void {
  const { x, y, w, h } = shape;
  // The frame is added first, so the picture lies on top of it. Copying the line options keeps the
  // shared constant unchanged, whatever the library does with its argument.
  if (shape.hasFrame) slide.addShape('rect', { x, y, w, h, line: { ...FRAME_LINE } });
  slide.addImage(imageOptions(shape));
}

function imageOptions({ x, y, w, h, picture }: PictureShape): PptxGenJS.ImageProps {
  return { x, y, w, h, data: picture.dataUrl };
}
