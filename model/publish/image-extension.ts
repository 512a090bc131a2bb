const extensions = new Map([
  ['image/jpeg', 'jpg'],
  ['image/svg+xml', 'svg'],
  ['image/x-icon', 'ico'],
  ['image/vnd.microsoft.icon', 'ico'],
]);

/** The extension of an uploaded picture. Services tell by it whether to show the file or to offer it for download. */
export function imageExtension(mediaType: string): string {
  const type = mediaType.toLowerCase();
  return extensions.get(type) ?? /^image\/([a-z\d]+)$/.exec(type)?.[1] ?? 'bin';
}
