import { withoutInvalidXml } from '#model/markup';

/**
 * Keeps typed text from becoming HTML. Markdown's own signs stay as they are, except those that would undo that:
 * a backslash before a sign, and whatever could open or close code, in which references are not needed.
 */
export function escapeText(text: string): string {
  return withoutInvalidXml(text)
    .replaceAll(/\\(?![\p{L}\p{N} ])|`|~(?=~~)/gu, String.raw`\$&`)
    .replaceAll('&', '&amp;')
    .replaceAll('<', '&lt;');
}

/** For the text of a link or a picture, which a bracket would end. */
export function escapeLabel(text: string): string {
  return escapeText(text).replaceAll(/[[\]]/g, String.raw`\$&`);
}

export function escapeAddress(address: string): string {
  return address.replaceAll(/[\s<>\\`]/g, encodeURIComponent).replaceAll(/[()]/g, String.raw`\$&`);
}
