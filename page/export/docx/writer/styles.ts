/*
 * Holds the fonts, sizes and spacings of the Word document and turns them into its styles. The
 * heading sizes are also read by the height estimate of a step, so both work with the same
 * numbers. Paragraphs elsewhere refer to the styles by id, such as `SourceCode`, so an id cannot
 * be changed here alone.
 */
import type { IStylesOptions } from 'docx';
import type { DocxContent } from '../content';
import { INDENT } from './geometry';

export const CODE_FONT = 'Courier New';
/** Points. */
export const BODY_SIZE = 11;
/** Twips. */
export const PARAGRAPH_GAP = 100;
/** By heading level. Sizes are points, spacing is twips. */
export const HEADINGS = {
  1: { size: 18, before: 240, after: 120 },
  2: { size: 14, before: 200, after: 100 },
  3: { size: 12, before: 180, after: 80 },
} as const;
/**
 * Kept out of `HEADINGS` because it is no heading level.
 */
const TITLE = { size: 28, before: 200, after: 120 };

/** Word stores font sizes in half-points. */
export function halfPoints(points: number): number {
  // Rounds to the nearest half-point: 10.3 points become 21, which is 10.5 points.
  return Math.round(points * 2);
}

export function documentStyles(content: DocxContent): IStylesOptions {
  const { primaryColor: color, fontFamily: font, language, isRightToLeft } = content;
  // Outline levels count from 0, so heading 1 has level 0. The title has none and stays out of the
  // outline.
  const heading = ({ size, before, after }: typeof TITLE, outlineLevel?: number) => ({
    run: { size: halfPoints(size), bold: true, color, font },
    paragraph: { spacing: { before, after }, outlineLevel, keepNext: true },
  });
  return {
    default: {
      document: {
        run: {
          font,
          size: halfPoints(BODY_SIZE),
          language: { value: language, bidirectional: isRightToLeft ? language : undefined },
        },
      },
      title: heading(TITLE),
      heading1: heading(HEADINGS[1], 0),
      heading2: heading(HEADINGS[2], 1),
      heading3: heading(HEADINGS[3], 2),
    },
    paragraphStyles: [
      { id: 'Normal', name: 'Normal', quickFormat: true },
      {
        id: 'SourceCode',
        name: 'Source Code',
        basedOn: 'Normal',
        run: { font: CODE_FONT, color: '333333' },
        paragraph: { spacing: { before: 120, after: 120 } },
      },
      {
        id: 'IntenseQuote',
        name: 'Intense Quote',
        basedOn: 'Normal',
        run: { italics: true, color: '5A5A5A' },
        paragraph: { indent: { left: INDENT } },
      },
    ],
  };
}
