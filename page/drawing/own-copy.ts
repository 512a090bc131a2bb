/**
 * Copies the bytes of a Blob into a new one of the same type.
 *
 * Chromium can kill a page that makes a Blob from IndexedDB part of another one (`slice`, `new Blob`, `new File`,
 * a `FormData`), so pass this copy instead. Reading, drawing, storing or sending the whole Blob needs no copy.
 */
export function ownCopy(blob: Blob): Promise<Blob> {
  const headers = blob.type ? { 'Content-Type': blob.type } : undefined;
  return new Response(blob.stream(), { headers }).blob();
}

/** An `ownCopy` as a file. */
export async function ownFile(blob: Blob, name: string, type = blob.type): Promise<File> {
  return new File([await ownCopy(blob)], name, { type });
}
