const extensions = new Map([
  ['image/jpeg', 'jpg'],
  ['image/png', 'png'],
]);

/** The extension of an uploaded screenshot. */
export function imageExtension(mediaType: string): string {
  return extensions.get(mediaType.toLowerCase()) ?? 'bin';
}
