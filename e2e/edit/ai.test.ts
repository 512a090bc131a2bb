/*
 * Drives the AI client of a signed-in page, once against a scripted service and once without one.
 * In the first test the program learns of the service through its environment, and the answers are
 * compared with what the service makes of its input. The service also records the action, payload
 * and token of its requests, so the same calls are checked from the other side afterwards. The
 * second test starts without that environment and shows which operations still give a result. The
 * constants at the top are shared, and the expected payloads are built from them.
 */
import { expect, onTestFinished, test } from 'vitest';
import { labelledFrame, pdfWithPages } from '#cloud/server/ai/testing/samples';
import { GENERATED_IMAGE, SPEECH_MS_PER_CHARACTER } from '#standin/ai/answers';
import { startScriptedAi } from '#standin/ai/service';
import { aiClientIn } from '../support/ai-client';
import { startSignedIn } from '../support/fixture';

const language = 'en-US';
/**
 * The service is expected to get only the part after the comma, so the payloads below hold "AAAA"
 * and not this whole data URL.
 */
const picture = 'data:image/png;base64,AAAA';
const steps = [{ id: 's1', title: 'Open', description: '<p>Open the printer</p>' }];
const guide = { id: 'g1', title: 'Print', description: '', tags: [], steps, language };
const content = { guideTitle: 'Print', guideDescription: '', steps };
const question = { query: 'printer', guides: [guide], currentGuide: null };
const voice = { languageCode: language, voiceName: 'en-US-Neural2-C', speakingRate: 1 };

test('every operation reaches the configured service, each with a fresh token', async () => {
  const service = await startScriptedAi();
  onTestFinished(service.close);
  const { page, program } = await startSignedIn({ env: service.env });
  const ai = await aiClientIn(page);
  // Guards the rest of the test: if the environment had not reached the program, the answers below
  // would come from the embedded service.
  expect(await ai.usesEmbeddedAiService()).toBe(false);

  const frame = { clickPoint: { x: 5, y: 6 }, videoDimensions: { width: 64, height: 48 } };
  const pageContent = {
    title: 'T',
    textContent: 'x',
    images: [{ data: picture, mimeType: 'a/b' }],
  };
  // The members are awaited in turn, so these requests go out one after the other. Whatever a
  // draft is made from, it has the same shape, which lets one loop check them all.
  const drafts = [
    await ai.generateGuideChunk(
      [{ ...frame, compressedImage: picture }],
      language,
      'hi',
      false,
      true,
    ),
    await ai.generateVideoChunk([picture], language, '', true),
    await ai.generateGuideFromWebpage(pageContent, language),
    await ai.generateGuideFromPdf('AAAA', language),
    await ai.generateGuideFromImages(['AAAA'], language),
  ];
  const firstStep = { title: 'AI step 1', description: '<p>AI description 1</p>' };
  for (const draft of drafts) {
    expect(draft).toMatchObject({ guideTitle: 'AI guide', tags: ['AI tag'] });
    expect(draft.steps[0]).toMatchObject(firstStep);
  }
  expect(await ai.generateStepsFromPrompt('tea', language)).toContainEqual(firstStep);
  // The scripted answer repeats the language and the title, so swapped or lost arguments show up
  // in the result.
  expect((await ai.translateGuide(content, 'eu-ES')).guideTitle).toBe('AI eu-ES: Print');
  expect((await ai.changeGuideStyle(content, 'formal', language)).guideTitle).toBe(
    'AI formal: Print',
  );
  expect(await ai.generateGuideDescription(guide)).toBe('<p>AI description of Print</p>');
  expect(await ai.generateGuideTitle(guide)).toBe('AI title for Print');
  expect(await ai.generateTagsForGuide(guide)).toEqual(['Ai tag', 'Second tag']);
  expect(await ai.askAIForRichText('tea')).toBe('AI text on **tea**');
  expect(await ai.askAIToModifyText('<b>a</b>', 'expand')).toBe('AI expand: <b>a</b>');
  expect(await ai.improveTranscription('um', language)).toBe('AI improved: um');
  expect(await ai.summarizeText('long', language)).toBe('AI summary: long');
  expect(await ai.generateImageFromPrompt('cat', 'Flat')).toBe(GENERATED_IMAGE);
  expect(await ai.askAIAboutImage(picture, 'why', language)).toBe('<p>AI answer to why</p>');
  expect(await ai.generateEmbedding('a')).toEqual([0.25, -0.5, 0.75]);
  // A precision of -2 accepts a difference below 50 ms, which is half of 10 to the power of 2.
  const duration = await ai.speechDuration('a'.repeat(100), voice);
  expect(duration).toBeCloseTo(100 * SPEECH_MS_PER_CHARACTER, -2);
  expect(await ai.assistantAnswer(question)).toBe(
    'AI answer to “printer”: **open the menu**. [GUIDE:g1]',
  );

  // What is sent of a step for work on its texts: the id is gone. Only the assistant's request at
  // the end of the list carries the steps with their ids.
  const texts = [{ title: 'Open', description: '<p>Open the printer</p>' }];
  const lightweight = { guide: { title: 'Print', description: '', steps: texts, language } };
  const guideContent = { ...content, steps: texts };
  const { id, title, description, tags } = guide;
  // Keyed by action, so a missing action fails the comparison, and so does an unexpected one. If
  // an action came twice, only its last payload would be compared. Some names differ from those of
  // the client: speechDuration arrives as synthesizeSpeech, and assistantAnswer as startAIStream.
  expect(Object.fromEntries(service.requests.map((r) => [r.action, r.payload]))).toEqual({
    generateGuideChunk: {
      frames: [{ image: 'AAAA', ...frame }],
      language,
      transcript: 'hi',
      noAiDescriptions: false,
      isFirstChunk: true,
    },
    generateVideoChunk: { frames: ['AAAA'], language, transcript: '', isFirstChunk: true },
    generateGuideFromWebpage: {
      pageContent: { ...pageContent, images: [{ data: 'AAAA', mimeType: 'a/b' }] },
      language,
    },
    generateGuideFromPdf: { pdfData: 'AAAA', language },
    generateGuideFromImages: { images: ['AAAA'], language },
    generateStepsFromPrompt: { prompt: 'tea', language, model: 'gemini-2.5-pro' },
    translateGuide: { guideContent, language: 'eu-ES' },
    changeGuideStyle: { guideContent, style: 'formal', language },
    generateGuideDescription: lightweight,
    generateGuideTitle: lightweight,
    generateTagsForGuide: lightweight,
    askAIForRichText: { prompt: 'tea' },
    askAIToModifyText: { text: '<b>a</b>', modifyAction: 'expand' },
    improveTranscription: { text: 'um', language },
    summarizeText: { text: 'long', language },
    generateImageFromPrompt: { prompt: 'cat', style: 'Flat' },
    askAIAboutImage: { image: 'AAAA', question: 'why', language },
    generateEmbedding: { text: 'a' },
    synthesizeSpeech: { text: 'a'.repeat(100), ...voice },
    startAIStream: { ...question, guides: [{ id, title, description, tags, steps }] },
  });
  // A set drops duplicates, so one token used for two requests would make it smaller than the
  // list.
  const tokens = new Set(service.requests.map(({ token }) => token));
  expect(tokens.size).toBe(service.requests.length);

  service.script(413);
  await expect(ai.askAIForRichText('tea')).rejects.toThrow('Proxy Error (413): Payload too large');
  // The output is polled because it may arrive later than the rejection. Only when the failure
  // line is there does the search for tokens below cover it too.
  await expect.poll(() => program.output).toContain('[Proxy Call Failure]');
  for (const { token } of service.requests) expect(program.output).not.toContain(token);
});

test('without a configured service, the embedded one does what it can and declines the rest', async () => {
  const { page } = await startSignedIn();
  const ai = await aiClientIn(page);
  expect(await ai.usesEmbeddedAiService()).toBe(true);

  // The client takes the image under another name, so it is split off from the rest of the frame.
  const { image, ...frame } = labelledFrame();
  const chunk = await ai.generateGuideChunk(
    [{ ...frame, compressedImage: image }],
    language,
    '',
    false,
    true,
  );
  expect(chunk).toMatchObject({ guideTitle: '', steps: [{ title: 'Click “Clipboard”' }] });
  const fromPdf = await ai.generateGuideFromPdf(pdfWithPages([['Hello']]), language);
  expect(fromPdf.steps).toEqual([{ title: 'Page 1', description: '<p>Hello</p>' }]);
  // The dot does not match a line break, so the words must stand in the line right before the
  // guide's mark, and the mark must end the answer.
  expect(await ai.assistantAnswer(question)).toMatch(/word search.*\n\[GUIDE:g1]$/);
  await expect(ai.generateGuideTitle(guide)).rejects.toThrow('This needs an AI service');
  expect(await ai.summarizeText('long', language)).toBe('long');
});
