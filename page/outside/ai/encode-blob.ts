/**
 * Reads the whole blob into memory and encodes it as Base64.
 */
export async function encodeBlob(blob: Blob): Promise<string> {
  return new Uint8Array(await blob.arrayBuffer()).toBase64();
}
