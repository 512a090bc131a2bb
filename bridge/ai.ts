/** Operations of the AI service, and the assistant's streamed answer. */
import { type Later, type PageKind, event, longRequest, oneWay } from './channel';

function operation(name: string, ...pages: PageKind[]) {
  return longRequest<[token: string, payload: Later], Later>(`gemini:${name}`, ...pages);
}

export const aiChannels = {
  generateGuideChunk: operation('generateGuideChunk'),
  generateVideoChunk: operation('generateVideoChunk'),
  improveTranscription: operation('improveTranscription'),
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

  startAIStream: oneWay<[token: string, args: Later]>('gemini:startAIStream'),
  onAIStreamChunk: event<[text: string]>('ai-stream-chunk'),
  onAIStreamEnd: event('ai-stream-end'),
  onAIStreamError: event<[error: { readonly message: string }]>('ai-stream-error'),
};
