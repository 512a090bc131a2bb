/** Operations that draft a guide or its steps. */
import type { PageContent } from '#model/ai/protocol';
import type { Point, Size } from '#model/geometry';
import type { StepTexts } from '#model/guide/steps/default-texts';
import {
  type AiChunkDraft,
  type AiGuideDraft,
  type DraftFormat,
  UNTITLED,
  readChunk,
  readDraft,
  readSteps,
} from './answers';
import { usesEmbeddedAiService } from './availability';
import { type Attachment, toBase64 } from './base64';
import { request } from './request';

export interface AiChunkFrame {
  /** A JPEG at most 1024 px wide; at full size if `usesEmbeddedAiService()`. */
  readonly compressedImage: Attachment;
  /** In pixels of the captured frame, whose size is `videoDimensions`. */
  readonly clickPoint: Point | null;
  /**
   * `true` or missing, so `extrasOf` can leave it out of the request when it does not apply.
   */
  readonly isEnterPress?: true | undefined;
  readonly isRightClick?: true | undefined;
  /**
   * Needed to place `clickPoint`, because the picture may be scaled down. If a frame 2048 px wide
   * is sent at 1024 px, a click at x = 1000 lies at x = 500 in the picture.
   */
  readonly videoDimensions: Size;
  readonly labelStrip?: Attachment;
}

/**
 * For operations whose pictures go without click data, so that a step has to name its picture by
 * index.
 */
const WITH_FRAME_INDEX: DraftFormat = { ...UNTITLED, hasFrameIndex: true };
const FROM_PDF: DraftFormat = {
  defaultGuideTitle: 'Guía importada de PDF',
  defaultStepTitle: 'Paso sin título',
};
const FROM_IMAGES: DraftFormat = { ...FROM_PDF, defaultGuideTitle: 'Guía importada de Imágenes' };
/**
 * Part of the payload of `generateStepsFromPrompt`; the other operations here name no model.
 */
const PROMPT_MODEL = 'gemini-2.5-pro';

/**
 * The caller does the splitting. `isFirstChunk` goes both to the service and to `readChunk`, so
 * the request and the reading of its answer follow the same flag. The pictures are encoded before
 * `request` is called, so a failed encoding rejects without passing through its error handling.
 */
export async function generateGuideChunk(
  chunk: readonly AiChunkFrame[],
  language: string,
  transcript: string,
  noAiDescriptions: boolean,
  isFirstChunk: boolean,
  signal?: AbortSignal,
): Promise<AiChunkDraft> {
  // `Promise.all` keeps the order of `chunk`, whichever picture is encoded first. Spreading
  // `false` adds nothing, so without the embedded service a frame has just its three basic
  // members.
  const frames = await Promise.all(
    chunk.map(async (frame) => ({
      image: await toBase64(frame.compressedImage),
      clickPoint: frame.clickPoint,
      videoDimensions: frame.videoDimensions,
      ...(usesEmbeddedAiService() && (await extrasOf(frame))),
    })),
  );
  return request('generateGuideChunk', {
    payload: { frames, language, transcript, noAiDescriptions, isFirstChunk },
    read: (answer) => readChunk(answer, UNTITLED, isFirstChunk),
    signal,
  });
}

/** The embedded service only counts these pictures, and would refuse a request with many photos as too large. */
async function countedPicture(picture: Attachment): Promise<string> {
  // Each picture keeps an entry in either case: three pictures give three entries, and an index in
  // the answer still fits.
  return usesEmbeddedAiService() ? '' : toBase64(picture);
}

/** What only the embedded service is sent of a frame. */
async function extrasOf({ isEnterPress, isRightClick, labelStrip }: AiChunkFrame) {
  return {
    ...(isEnterPress && { isEnterPress }),
    ...(isRightClick && { isRightClick }),
    ...(labelStrip && { labelStrip: await toBase64(labelStrip) }),
  };
}

export async function generateVideoChunk(
  pictures: readonly Attachment[],
  language: string,
  transcript: string,
  isFirstChunk: boolean,
  signal?: AbortSignal,
): Promise<AiChunkDraft> {
  const frames = await Promise.all(pictures.map(countedPicture));
  return request('generateVideoChunk', {
    payload: { frames, language, transcript, isFirstChunk },
    read: (answer) => readChunk(answer, WITH_FRAME_INDEX, isFirstChunk),
    signal,
  });
}

export async function generateGuideFromWebpage(
  content: PageContent<Attachment>,
  language: string,
  signal?: AbortSignal,
): Promise<AiGuideDraft> {
  // Copies each image, so the caller's `content` keeps its attachments.
  const images = await Promise.all(
    content.images.map(async (image) => ({ ...image, data: await countedPicture(image.data) })),
  );
  // `images` has to follow the spread, or the attachments would replace the encoded pictures.
  return request('generateGuideFromWebpage', {
    payload: { pageContent: { ...content, images }, language },
    read: (answer) => readDraft(answer, WITH_FRAME_INDEX),
    signal,
  });
}

export async function generateGuideFromPdf(
  pdf: Attachment,
  language: string,
  signal?: AbortSignal,
): Promise<AiGuideDraft> {
  // The document is encoded in full for either service; `countedPicture` is for pictures only.
  return request('generateGuideFromPdf', {
    payload: { pdfData: await toBase64(pdf), language },
    read: (answer) => readDraft(answer, FROM_PDF),
    signal,
  });
}

export async function generateGuideFromImages(
  pictures: readonly Attachment[],
  language: string,
  signal?: AbortSignal,
): Promise<AiGuideDraft> {
  return request('generateGuideFromImages', {
    payload: { images: await Promise.all(pictures.map(countedPicture)), language },
    // Unlike for a web page, the format has no frame index.
    read: (answer) => readDraft(answer, FROM_IMAGES),
    signal,
  });
}

export function generateStepsFromPrompt(
  prompt: string,
  language: string,
  signal?: AbortSignal,
): Promise<readonly StepTexts[]> {
  return request('generateStepsFromPrompt', {
    payload: { prompt, language, model: PROMPT_MODEL },
    read: readSteps,
    signal,
  });
}
