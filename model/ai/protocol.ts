/** What is sent to the AI service. `cloud/ai-protocol.md` describes the answers. Pictures and files are bare Base64. */
import type { Point, Size } from '../geometry';
import type { GuideStep } from '../guide/guide';
import type { StepTexts } from '../guide/steps/default-texts';

/** The texts of a guide, as they are translated or restyled. */
export interface GuideTextContent {
  readonly guideTitle: string;
  readonly guideDescription: string;
  readonly steps: readonly StepTexts[];
}

export interface LightweightGuide {
  readonly title: string;
  readonly description: string;
  readonly steps: readonly StepTexts[];
  readonly language?: string;
}

export interface RecordedFrame {
  readonly image: string;
  /** In pixels of `videoDimensions`. */
  readonly clickPoint: Point | null;
  /** The size at which the frame was captured; `image` may be smaller. */
  readonly videoDimensions: Size;
  /** Sent only to the embedded service, which titles such a step itself. */
  readonly isEnterPress?: true;
  /** Sent only to the embedded service. */
  readonly isRightClick?: true;
  /** Sent only to the embedded service: see `model/capture/label-strip.ts`. */
  readonly labelStrip?: string;
}

export interface PageContent<Picture = string> {
  readonly title: string;
  readonly textContent: string;
  readonly images: readonly { readonly data: Picture; readonly mimeType: string }[];
}

export type ModifyAction = 'improve' | 'expand' | 'summarize';

export interface AssistantGuide {
  readonly id: string;
  readonly title: string;
  readonly description: string;
  readonly tags: readonly string[];
  readonly steps: readonly Pick<GuideStep, 'id' | 'title' | 'description' | 'stepType'>[];
}

export interface AssistantQuestion {
  readonly query: string;
  readonly guides: readonly AssistantGuide[];
  readonly currentGuide: AssistantGuide | null;
  /** Sent only to the embedded service, which cannot tell the language from the question. */
  readonly language?: string;
}

/** The payload of each operation that has a single answer. `language` is a locale such as "es-ES". */
export interface AiPayloads {
  generateGuideChunk: {
    frames: readonly RecordedFrame[];
    language: string;
    transcript: string;
    noAiDescriptions: boolean;
    isFirstChunk: boolean;
  };
  generateVideoChunk: {
    frames: readonly string[];
    language: string;
    transcript: string;
    isFirstChunk: boolean;
  };
  improveTranscription: { text: string; language: string };
  translateGuide: { guideContent: GuideTextContent; language: string };
  changeGuideStyle: { guideContent: GuideTextContent; style: string; language: string };
  askAIForRichText: { prompt: string };
  askAIToModifyText: { text: string; modifyAction: ModifyAction };
  generateStepsFromPrompt: { prompt: string; language: string; model: string };
  generateGuideDescription: { guide: LightweightGuide };
  summarizeText: { text: string; language: string };
  generateGuideTitle: { guide: LightweightGuide };
  generateTagsForGuide: { guide: LightweightGuide };
  generateGuideFromImages: { images: readonly string[]; language: string };
  generateImageFromPrompt: { prompt: string; style: string };
  generateGuideFromWebpage: { pageContent: PageContent; language: string };
  generateGuideFromPdf: { pdfData: string; language: string };
  askAIAboutImage: { image: string; question: string; language: string };
  generateEmbedding: { text: string };
  synthesizeSpeech: { text: string; languageCode: string; voiceName: string; speakingRate: number };
  generateTranscriptFromAudio: {
    language: string;
    file: { bufferData: string; type: string; name: string };
  };
}

export type AiAction = keyof AiPayloads;

/** Posts one operation to the AI service. The answer is a text, an array, an object or null, and is unchecked. */
export type CallProxy = <Action extends AiAction>(
  action: Action,
  token: string,
  payload: AiPayloads[Action],
  signal?: AbortSignal,
) => Promise<unknown>;

/** The status with which a service declines an operation that it cannot perform. */
export const NOT_IMPLEMENTED = 501;

/** What an address that is not the service's answers with. Pages look for this message. */
export const WEB_PAGE_ANSWER = 'A web page answers at the address of the AI service.';

/** Callers look for the status in this message, since nothing else of an error crosses the bridge. */
export function proxyErrorMessage(status: number, reason: string): string {
  return `Proxy Error (${status}): ${reason}`;
}
