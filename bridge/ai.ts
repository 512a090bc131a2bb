/** Operations of the AI service, and the assistant's streamed answer. */
import type { AiAction, AiPayloads, AssistantQuestion } from '#model/ai/protocol';
import { type PageKind, event, longRequest } from './channel';

/**
 * The name does two jobs: it selects the payload type from `AiPayloads` and, prefixed, becomes the
 * channel name, so "translateGuide" travels as "gemini:translateGuide". Without `pages` the empty
 * list is passed on, and `channel` turns it into main only. The result is `unknown`, so a caller
 * must check the answer's shape before using it.
 */
function operation<Action extends AiAction>(name: Action, ...pages: PageKind[]) {
  return longRequest<[token: string, payload: AiPayloads[Action]], unknown>(
    `gemini:${name}`,
    ...pages,
  );
}

/**
 * Listed pages replace the default instead of adding to it, so an entry for the recorder must name
 * "main" as well. The compiler checks each argument against `AiAction`, but not that it equals its
 * key.
 */
export const aiOperations = {
  generateGuideChunk: operation('generateGuideChunk'),
  generateVideoChunk: operation('generateVideoChunk'),
  improveTranscription: operation('improveTranscription', 'main', 'recorder'),
  translateGuide: operation('translateGuide'),
  changeGuideStyle: operation('changeGuideStyle'),
  askAIForRichText: operation('askAIForRichText', 'main', 'recorder'),
  askAIToModifyText: operation('askAIToModifyText', 'main', 'recorder'),
  generateStepsFromPrompt: operation('generateStepsFromPrompt'),
  generateGuideDescription: operation('generateGuideDescription'),
  summarizeText: operation('summarizeText'),
  generateGuideTitle: operation('generateGuideTitle'),
  generateTagsForGuide: operation('generateTagsForGuide'),
  generateImageFromPrompt: operation('generateImageFromPrompt', 'main', 'recorder'),
  generateGuideFromWebpage: operation('generateGuideFromWebpage'),
  generateGuideFromPdf: operation('generateGuideFromPdf'),
  generateGuideFromImages: operation('generateGuideFromImages'),
  askAIAboutImage: operation('askAIAboutImage'),
  generateEmbedding: operation('generateEmbedding'),
  synthesizeSpeech: operation('synthesizeSpeech'),
};

export type AiOperation = keyof typeof aiOperations;

/**
 * `startAIStream` resolves without a value, so the text comes only through the events. Their
 * subscriptions take no id, so a callback must compare the `id` it receives to tell streams apart.
 */
export const aiChannels = {
  ...aiOperations,
  /** The answer arrives as events that repeat `id`: chunks, then one end or one error. */
  startAIStream: longRequest<[token: string, question: AssistantQuestion, id: string], void>(
    'gemini:startAIStream',
  ),
  onAIStreamChunk: event<[text: string, id: string]>('ai-stream-chunk'),
  onAIStreamEnd: event<[id: string]>('ai-stream-end'),
  onAIStreamError: event<[error: { readonly message: string }, id: string]>('ai-stream-error'),
};
