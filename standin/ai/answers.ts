/**
 * What the scripted AI service answers. Every text starts with "AI" and repeats part of the request, so that a
 * test can tell where it came from. Needs nothing of Node, so page tests can use it too.
 */
import type { AiAction, AiPayloads, AssistantQuestion, GuideTextContent } from '#model/ai/protocol';

/** Ways in which a well-formed answer can be poor. */
export type Flaw = 'too-few-steps' | 'too-many-steps' | 'script';

export const SCRIPT_MARKUP =
  '<script>window.hacked = true</script><img src="x" onerror="window.hacked = true">';

/** A blue PNG of 64 × 48 pixels. */
export const GENERATED_IMAGE =
  'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAEAAAAAwCAIAAAAuKetIAAAACXBIWXMAAAABAAAAAQBPJcTWAAAAZElEQVR4nO3PUQkAIBTAwFfJTpa1lSH8OITBAtxm7fN1wwUNaEEDWtCAFjSgBQ1oQQNa0IAWNKAFDWhBA1rQgBY0oAUNaEEDWtCAFjSgBQ1oQQNa0IAWNKAFDWhBA1rQgBY8dgEpjGjxZ5cqaQAAAABJRU5ErkJggg==';

/** One MP3 frame of a 500 Hz tone, which can be repeated without a seam. Its Base64 has no padding. */
const TONE_FRAME =
  '//sUxAADw2ydDgBeokBtk6HAC9RIhH1oBg+54RKQMnvlk9/5z/5YP/+d+r6n/879UI+tAMH3PCJSBk98snv/Of/LB//zv1fU//nfqTEFNRTMuMTAwAAAAAAAAAAAAAAA';
/** Speech takes one frame for each character. */
export const SPEECH_MS_PER_CHARACTER = 24;
const MIN_SPEECH_FRAMES = 10;

type Answers = { [Action in AiAction]: (payload: AiPayloads[Action], flaw?: Flaw) => object };

const answers: Answers = {
  generateGuideChunk: ({ frames }, flaw) => draft(frames.length, flaw),
  generateVideoChunk: ({ frames }, flaw) => draft(frames.length, flaw, true),
  generateGuideFromImages: ({ images }, flaw) => draft(images.length, flaw),
  generateGuideFromWebpage: ({ pageContent }, flaw) =>
    draft(Math.max(pageContent.images.length, 1), flaw, true),
  generateGuideFromPdf: (_payload, flaw) => draft(3, flaw),
  generateStepsFromPrompt: (_payload, flaw) => jsonText(steps(3, flaw)),
  translateGuide: ({ guideContent, language }, flaw) => rewrite(guideContent, language, flaw),
  changeGuideStyle: ({ guideContent, style }, flaw) => rewrite(guideContent, style, flaw),
  generateGuideDescription: ({ guide }, flaw) => ({
    text: paragraph(`AI description of ${guide.title}`, flaw),
  }),
  generateGuideTitle: ({ guide }) => ({ text: `AI title for ${guide.title}` }),
  generateTagsForGuide: () => ['AI TAG', 'second tag'],
  askAIForRichText: ({ prompt }, flaw) => ({ text: `AI text on **${prompt}**${script(flaw)}` }),
  askAIToModifyText: ({ text, modifyAction }, flaw) => ({
    text: `AI ${modifyAction}: ${text}${script(flaw)}`,
  }),
  improveTranscription: ({ text }) => ({ text: `AI improved: ${text}` }),
  summarizeText: ({ text }) => ({ text: `AI summary: ${text.slice(0, 40)}` }),
  generateImageFromPrompt: () => ({ text: GENERATED_IMAGE }),
  askAIAboutImage: ({ question }, flaw) => ({ text: paragraph(`AI answer to ${question}`, flaw) }),
  generateEmbedding: () => [0.25, -0.5, 0.75],
  synthesizeSpeech: ({ text, speakingRate }) => {
    const frames = Math.max(Math.round(text.length / speakingRate), MIN_SPEECH_FRAMES);
    return { audioContent: TONE_FRAME.repeat(frames) };
  },
  generateTranscriptFromAudio: ({ language }) => ({ text: `AI transcript in ${language}` }),
};

export function isAiAction(action: string): action is AiAction {
  return Object.hasOwn(answers, action);
}

/** The JSON body of a successful answer. */
export function scriptedAnswer<Action extends AiAction>(
  action: Action,
  payload: AiPayloads[Action],
  flaw?: Flaw,
): object {
  return answers[action](payload, flaw);
}

/** The assistant's whole answer. It has characters of several bytes, and points to the first guide. */
export function scriptedAssistantAnswer({ query, guides }: AssistantQuestion, flaw?: Flaw): string {
  const marker = guides[0] ? ` [GUIDE:${guides[0].id}]` : '';
  return `AI answer to “${query}”: **open the menu**.${marker}${script(flaw)}`;
}

function draft(count: number, flaw: Flaw | undefined, hasFrameIndex = false) {
  return jsonText({
    guideTitle: 'AI guide',
    guideDescription: paragraph('AI guide description', flaw),
    tags: ['AI tag'],
    steps: steps(count, flaw).map((step, frameIndex) =>
      hasFrameIndex ? { ...step, frameIndex } : step,
    ),
  });
}

function steps(count: number, flaw: Flaw | undefined) {
  return Array.from({ length: stepCount(count, flaw) }, (_, index) => ({
    title: `AI step ${index + 1}`,
    description: paragraph(`AI description ${index + 1}`, flaw),
  }));
}

function rewrite(content: GuideTextContent, manner: string, flaw: Flaw | undefined) {
  const marked = (text: string) => `AI ${manner}: ${text}`;
  return jsonText({
    guideTitle: marked(content.guideTitle),
    guideDescription: marked(content.guideDescription) + script(flaw),
    steps: steps(content.steps.length, flaw).map((extra, index) => {
      const { title, description } = content.steps[index] ?? extra;
      return { title: marked(title), description: marked(description) + script(flaw) };
    }),
  });
}

function stepCount(count: number, flaw: Flaw | undefined): number {
  if (flaw === 'too-few-steps') return Math.max(count - 1, 0);
  return flaw === 'too-many-steps' ? count + 2 : count;
}

function paragraph(text: string, flaw: Flaw | undefined): string {
  return `<p>${text}</p>${script(flaw)}`;
}

function script(flaw: Flaw | undefined): string {
  return flaw === 'script' ? SCRIPT_MARKUP : '';
}

function jsonText(value: unknown) {
  return { text: JSON.stringify(value) };
}
