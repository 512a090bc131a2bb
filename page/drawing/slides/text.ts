/** Wrapped and outlined text. Sizes follow the slide's height. */
import type { Point, Size } from '#model/geometry';
import { canBreakBetween, directionOf, splitCharacters } from '#model/line-breaks';
import type { Context2D } from '../canvas';

const LINE_SPACING = 1.2;
export const DESCRIPTION_COLOR = '#333333';

export interface TextStyle {
  readonly font: string;
  readonly size: number;
  readonly lineHeight: number;
  readonly maxWidth: number;
}

/** The white edge that keeps text legible on any background. */
export interface Outline {
  readonly width: number;
  readonly glow: number;
}

const VIDEO_OUTLINE: Outline = { width: 4, glow: 20 };

export function textStyle(weight: 'bold' | 'normal', size: number, maxWidth: number): TextStyle {
  const font = `${weight} ${size}px sans-serif`;
  return { font, size, lineHeight: size * LINE_SPACING, maxWidth };
}

export function slideTextStyles({ width, height }: Size) {
  const size = (minimum: number, share: number) => Math.max(minimum, Math.floor(share * height));
  return {
    title: textStyle('bold', size(48, 0.07), 0.9 * width),
    description: textStyle('normal', size(32, 0.045), 0.85 * width),
    embeddedTitle: textStyle('bold', size(36, 0.05), 0.9 * width),
    subtitle: textStyle('bold', size(24, 0.04), 0.9 * width),
  };
}

/**
 * Wraps at blanks, and anywhere in scripts that have none. A word that is wider than a line is broken. Keeps an empty
 * text as a line. Sets the context's font.
 */
export function wrapLines(context: Context2D, text: string, style: TextStyle): string[] {
  context.font = style.font;
  const lines: string[] = [];
  let line = '';
  const isTooWide = (part: string) => context.measureText(line + part).width > style.maxWidth;
  const endLine = () => {
    lines.push(line.trim());
    line = '';
  };
  for (const word of wordsOf(text)) {
    if (line && isTooWide(word)) endLine();
    for (const part of isTooWide(word) ? splitCharacters(word) : [word]) {
      if (line && part.trim() && isTooWide(part)) endLine();
      line += part;
    }
  }
  endLine();
  return lines;
}

/** The parts that stay together, each with the blank that follows it. */
function wordsOf(text: string): string[] {
  const words: string[] = [];
  let previous = '';
  for (const character of splitCharacters(`${text} `)) {
    if (!previous || canBreakBetween(previous, character)) words.push(character);
    else words.push((words.pop() ?? '') + character);
    previous = character;
  }
  return words;
}

/** Like `wrapLines`, without the empty lines. */
export function getLines(context: Context2D, text: string, style: TextStyle): string[] {
  return wrapLines(context, text, style).filter(Boolean);
}

export interface TextPaint extends TextStyle {
  readonly color: string;
  /** Default: "middle". */
  readonly baseline?: CanvasTextBaseline;
  readonly outline?: Outline;
}

/** Draws wrapped, outlined text as a block that is centred on a point. */
export function wrapText(context: Context2D, text: string, center: Point, paint: TextPaint): void {
  const lines = wrapLines(context, text, paint);
  const y = center.y - ((lines.length - 1) * paint.lineHeight) / 2;
  drawOutlinedLines(context, lines, { x: center.x, y }, paint);
}

/** Draws centred lines downwards from the position of the first. */
export function drawOutlinedLines(
  context: Context2D,
  lines: readonly string[],
  { x, y }: Point,
  { font, lineHeight, color, baseline = 'middle', outline = VIDEO_OUTLINE }: TextPaint,
): void {
  context.save();
  context.font = font;
  context.textAlign = 'center';
  context.textBaseline = baseline;
  context.fillStyle = color;
  context.strokeStyle = '#ffffff';
  context.direction = directionOf(lines.join(''));
  context.lineWidth = outline.width;
  context.lineJoin = 'round';
  context.miterLimit = 2;
  context.shadowColor = '#ffffff';
  context.shadowBlur = outline.glow;
  for (const [index, line] of lines.entries()) {
    context.strokeText(line, x, y + index * lineHeight);
    context.fillText(line, x, y + index * lineHeight);
  }
  context.restore();
}
