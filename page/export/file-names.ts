/** A title as the name of a document, without the characters that Windows forbids. */
export function documentFileName(title: string, extension: string): string {
  return title.replaceAll(/[\\/:*?"<>|]/g, '').replaceAll(/\s+/g, '_') + extension;
}

/**
 * A title as the name of a web page. Letters of other scripts stay: all titles of one length would share a name, and
 * one export would replace another.
 */
export function pageFileName(title: string, ending: string): string {
  return title.replaceAll(/(?![a-zA-Z\d])(\p{Script=Latin}|[^\p{L}\p{M}])/gu, '_') + ending;
}

/** A title as part of an address, in ASCII. */
export function addressName(title: string): string {
  return title.replaceAll(/[^a-z\d]/gi, '_');
}
