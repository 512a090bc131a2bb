/** A title as the name of a document, without the characters that Windows forbids. */
export function documentFileName(title: string, extension: string): string {
  return title.replaceAll(/[\\/:*?"<>|]/g, '').replaceAll(/\s+/g, '_') + extension;
}

/** A title as the name of a web page, which may become part of an address. */
export function pageFileName(title: string, ending: string): string {
  return title.replaceAll(/[^a-z\d]/gi, '_') + ending;
}
