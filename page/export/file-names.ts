/** A title as the name of a document, without the characters that Windows forbids. */
export function documentFileName(title: string, extension: string): string {
  return title.replaceAll(/[\\/:*?"<>|]/g, '').replaceAll(/\s+/g, '_') + extension;
}
