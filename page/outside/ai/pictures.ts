/** Pictures in descriptions are data URLs of any size. The service gets numbered marks in their place. */
import { type SafeHtml, sanitizeHtml } from '#page/ui/text/sanitize';

/** Parsing every description would be too slow. */
const PICTURE = /<img\b(?:"[^"]*"|'[^']*'|[^"'>])*>/gi;
const MARK = /\balt="\[(\d+)\]"/;

export function withoutPictures(html: string): string {
  return html.replace(PICTURE, '');
}

/** The pictures of a description, one after the other. */
export function picturesOf(html: string): string {
  return (html.match(PICTURE) ?? []).join('');
}

export function markPictures(html: string): string {
  let count = 0;
  return html.replace(PICTURE, () => `<img alt="[${++count}]">`);
}

/**
 * Puts the pictures of `original` into a rewritten text, in the place of their marks. One whose mark is gone goes to the
 * end. The service cannot have pictures of its own.
 */
export function restorePictures(answer: SafeHtml, original: string): SafeHtml {
  const pictures = new Map(
    (original.match(PICTURE) ?? []).map((picture, index) => [String(index + 1), picture]),
  );
  const restored = answer.replace(PICTURE, (tag) => {
    const number = MARK.exec(tag)?.[1] ?? '';
    const picture = pictures.get(number) ?? '';
    pictures.delete(number);
    return picture;
  });
  if (restored === answer && pictures.size === 0) return answer;
  const rest = [...pictures.values()].join('');
  return sanitizeHtml(restored.replace(/(<\/p>)?\s*$/, (end) => rest + end));
}
