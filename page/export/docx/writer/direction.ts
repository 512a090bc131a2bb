/** Word does not work out the direction of a text: each paragraph and each run has to state its own. */
import { type IParagraphOptions, type IRunOptions, Paragraph, TextRun } from 'docx';
import { runsRightToLeft } from '../../rich-text/runs';
import type { DocxContent } from '../content';

type Direction = Pick<DocxContent, 'isRightToLeft'>;

/** From a Latin letter to the last letter or digit before the next Arabic one. */
const LATIN_PHRASE = /(\p{sc=Latin}(?:\P{sc=Arabic}*[\p{sc=Latin}\d])?)/u;

export function paragraphDirection({ isRightToLeft }: Direction) {
  return isRightToLeft ? { bidirectional: true } : {};
}

/** The direction of a text in a document or description. */
export function directionIn(text: string, { isRightToLeft }: Direction): Direction {
  return { isRightToLeft: runsRightToLeft(text, isRightToLeft) };
}

/** A paragraph of plain text. */
export function textParagraph(
  text: string,
  format: IParagraphOptions,
  document: Direction,
): Paragraph {
  const direction = directionIn(text, document);
  return new Paragraph({
    ...format,
    ...paragraphDirection(direction),
    children: textRuns(text, {}, direction),
  });
}

export function textRuns(
  text: string,
  style: IRunOptions,
  { isRightToLeft }: Direction,
): TextRun[] {
  if (!isRightToLeft) return [new TextRun({ ...style, text })];
  return text
    .split(LATIN_PHRASE)
    .flatMap((part, index) =>
      part ? new TextRun({ ...style, text: part, rightToLeft: index % 2 === 0 }) : [],
    );
}
