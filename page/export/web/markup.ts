/** HTML templates in which every value is escaped, unless it is markup itself. */
import { escapeMarkup, withoutInvalidXml } from '#model/markup';
import { webDescription } from './description';

/** It stays in pieces, so that the pictures in it are not copied at every level of nesting. */
export interface Markup {
  readonly pieces: readonly string[];
}

/** `false`, `null` and `undefined` write nothing. */
type Value = Markup | readonly Value[] | string | number | false | null | undefined;

export function markup(texts: TemplateStringsArray, ...values: Value[]): Markup {
  return { pieces: texts.flatMap((text, index) => [text, ...piecesOf(values[index])]) };
}

function piecesOf(value: Value): readonly string[] {
  if (value === false || value === null || value === undefined) return [];
  if (typeof value !== 'object') return [escapeMarkup(withoutInvalidXml(String(value)))];
  return 'pieces' in value ? value.pieces : value.flatMap(piecesOf);
}

/** For text that the program made itself, never for a guide's. */
export function trusted(text: string): Markup {
  return { pieces: [text] };
}

export function richText(html: string): Markup {
  return trusted(webDescription(html));
}

/** JSON that cannot close the script element that holds it. */
export function json(data: unknown): Markup {
  return trusted(JSON.stringify(data).replaceAll('<', String.raw`\u003c`));
}
