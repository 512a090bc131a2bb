/** A picture or a file: a Blob, a data URL or bare Base64. */
export type Attachment = Blob | string;

/** The service takes attachments as bare Base64. */
export async function toBase64(attachment: Attachment): Promise<string> {
  if (typeof attachment === 'string') return attachment.slice(attachment.indexOf(',') + 1);
  return new Uint8Array(await attachment.arrayBuffer()).toBase64();
}
