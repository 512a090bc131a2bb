import type { TextAnnotation } from '#model/annotation/annotation';
import { directionOf } from '#model/line-breaks';
import { wrapText } from '#model/annotation/wrap-text';
import { createContext, type Context2D } from '../canvas';

export type TextLayout = Pick<TextAnnotation, 'text' | 'width' | 'fontSize' | 'fontFamily'>;

/** As a multiple of the font size. */
export const LINE_HEIGHT = 1.2;
const FALLBACK_FONT_SIZE = 16;
const MIN_OUTLINE_WIDTH = 2;

let measuringContext: Context2D | undefined;

/** The CSS font of a text annotation. */
export function fontOf({ fontSize, fontFamily }: TextLayout): string {
  const family = fontFamily ? `${JSON.stringify(fontFamily)}, sans-serif` : 'sans-serif';
  return `bold ${fontSize}px/${LINE_HEIGHT} ${family}`;
}

/** Of the white outline around the letters. */
export function outlineWidthOf(fontSize: number): number {
  return Math.max(MIN_OUTLINE_WIDTH, fontSize / 16);
}

/** How much lower CSS sets a line than `wrapAndDrawText` does: it centres the font in the line's height. */
export function cssLineOffset(layout: TextLayout): number {
  const context = createContext({ width: 1, height: 1 });
  context.font = fontOf(layout);
  context.textBaseline = 'top';
  const { fontBoundingBoxAscent: above, fontBoundingBoxDescent: below } = context.measureText('');
  return (layout.fontSize * LINE_HEIGHT + above - below) / 2;
}

export function wrapAndDrawText(context: Context2D, annotation: TextAnnotation): void {
  const { x, y, fontSize, color } = annotation;
  context.save();
  context.textAlign = 'left';
  context.textBaseline = 'top';
  context.direction = directionOf(annotation.text);
  context.fillStyle = color;
  context.strokeStyle = '#ffffff';
  context.lineWidth = outlineWidthOf(fontSize);
  context.lineJoin = 'round';
  for (const [index, line] of layOut(context, annotation).entries()) {
    const top = y + index * fontSize * LINE_HEIGHT;
    context.strokeText(line.trim(), x, top);
    context.fillText(line.trim(), x, top);
  }
  context.restore();
}

/** The height that `wrapAndDrawText` needs. */
export function calculateTextHeight(layout: TextLayout): number {
  measuringContext ??= createContext({ width: 1, height: 1 });
  const lines = layOut(measuringContext, layout).length;
  return lines > 0 ? lines * layout.fontSize * LINE_HEIGHT : layout.fontSize || FALLBACK_FONT_SIZE;
}

/** Sets the context's font, and returns the lines to draw in it. */
function layOut(context: Context2D, layout: TextLayout): string[] {
  const { text, width, fontSize } = layout;
  if (!text || !width || !fontSize) return [];
  context.font = fontOf(layout);
  return wrapText(text, (line) => context.measureText(line).width <= width);
}
