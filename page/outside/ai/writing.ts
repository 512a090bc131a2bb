/** Operations on a single text or picture. */
import type { ModifyAction } from '#model/ai/protocol';
import type { SafeHtml } from '#page/ui/text/sanitize';
import { readHtml, readText } from './answers';
import { type Attachment, toBase64 } from './base64';
import { markPictures, restorePictures } from './pictures';
import { failWith, request } from './request';

/** Returns Markdown, which is not sanitized: sanitize the HTML that is made from it. */
export function askAIForRichText(prompt: string, signal?: AbortSignal): Promise<string> {
  return request('askAIForRichText', { payload: { prompt }, read: readText, signal });
}

export function askAIToModifyText(
  html: string,
  modifyAction: ModifyAction,
  signal?: AbortSignal,
): Promise<SafeHtml> {
  return request('askAIToModifyText', {
    payload: { text: markPictures(html), modifyAction },
    read: (answer) => restorePictures(readHtml(answer), html),
    signal,
  });
}

/** Returns plain text; the input if the service fails. */
export function improveTranscription(
  text: string,
  language: string,
  signal?: AbortSignal,
): Promise<string> {
  return request('improveTranscription', {
    payload: { text, language },
    read: readText,
    onFailure: () => text,
    signal,
  });
}

/** Returns plain text; the input if the service fails. */
export function summarizeText(
  text: string,
  language: string,
  signal?: AbortSignal,
): Promise<string> {
  return request('summarizeText', {
    payload: { text, language },
    read: readText,
    onFailure: () => text,
    signal,
  });
}

/** Returns the picture as a data URL. `style` is the display name of an image style. */
export function generateImageFromPrompt(
  prompt: string,
  style: string,
  signal?: AbortSignal,
): Promise<string> {
  return request('generateImageFromPrompt', {
    payload: { prompt, style },
    read: readText,
    onFailure: failWith('Failed to generate image from AI.'),
    signal,
  });
}

export async function askAIAboutImage(
  picture: Attachment,
  question: string,
  language: string,
  signal?: AbortSignal,
): Promise<SafeHtml> {
  return request('askAIAboutImage', {
    payload: { image: await toBase64(picture), question, language },
    read: readHtml,
    signal,
  });
}

/** Returns the service's answer as it is: only the knowledge-base portal interprets it. */
export function generateEmbedding(text: string, signal?: AbortSignal): Promise<unknown> {
  return request('generateEmbedding', {
    payload: { text },
    read: (answer) => answer,
    onFailure: failWith('Failed to generate embedding from AI.'),
    signal,
  });
}
