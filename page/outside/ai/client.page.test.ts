/*
 * Tests the AI client through its public functions, with the desktop bridge replaced by a proxy.
 * Requests all end in one mock, `relay`, whose resolved value plays the service's answer and whose
 * recorded calls show what was sent. Subscriptions go into a set, from which `emit` plays stream
 * events. The setup before each test restores the token, the configuration and the bridge, so a
 * test may change them freely.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest';
import type { DesktopApi } from '#bridge/channels';
import { WEB_PAGE_ANSWER } from '#model/ai/protocol';
import { languageLoaded, setLanguage } from '#page/ui/text/translation';
import { SCRIPT_MARKUP } from '#standin/ai/answers';
import { getCurrentUserToken } from '../cloud/accounts/accounts';
import * as ai from '.';

vi.mock('../cloud/accounts/accounts', () => ({ getCurrentUserToken: vi.fn() }));

/**
 * Called with the token first, then the payload; for a stream the id is third. The tests read the
 * recorded calls by these positions.
 */
const relay = vi.fn<(...values: unknown[]) => Promise<unknown>>();
const guide = { title: 'T', description: '', steps: [] };
const step = (title: string, description = '') => ({ title, description });
const content = {
  guideTitle: 'T',
  guideDescription: 'D',
  steps: [step('a', 'A'), step('b', 'B'), step('c', 'C')],
};
const voice = { languageCode: 'en-US', voiceName: 'v', speakingRate: 1 };
const question = { query: 'q', guides: [], currentGuide: null };

type Listener = (...values: unknown[]) => void;
/**
 * Holds an entry for each live subscription, so an empty set proves that all have been undone.
 */
const listeners = new Set<readonly [event: string, Listener]>();

function emit(event: string, ...values: unknown[]) {
  for (const [name, listener] of listeners) if (name === event) listener(...values);
}

/**
 * Names that start with "on" subscribe and return their unsubscriber, as the real bridge does.
 * `cancelRequest` does nothing and stays out of `relay`, where it would upset the count of calls.
 */
function bridgeMember(name: string) {
  if (name === 'cancelRequest') return () => undefined;
  if (!name.startsWith('on')) return relay;
  return (listener: Listener) => {
    const entry = [name, listener] as const;
    listeners.add(entry);
    return () => listeners.delete(entry);
  };
}

/**
 * Most readers expect JSON as a text, not as an object. The answer stays in force until the next
 * one is set.
 */
const answerJson = (value: unknown) => relay.mockResolvedValue(JSON.stringify(value));

beforeEach(() => {
  setLanguage('en');
  // Drops the answers and the recorded calls of the previous test; some tests count calls from
  // zero.
  relay.mockReset();
  vi.mocked(getCurrentUserToken).mockResolvedValue('token');
  vi.spyOn(console, 'error').mockImplementation(() => undefined);
  vi.spyOn(console, 'info').mockImplementation(() => undefined);
  // Without `aiService` the service counts as not embedded, so pictures are sent in full.
  globalThis.veldoConfiguration = { cloud: { apiKey: '', authDomain: '', projectId: '' } };
  globalThis.desktopApi = new Proxy({} as DesktopApi, {
    get: (_, name: string) => bridgeMember(name),
  });
});

describe('reading answers', () => {
  test('ill-typed fields get their defaults, and an empty title stays', async () => {
    // The first two entries are no objects and the third has only fields of the wrong type, so all
    // three become default steps. The index "2" is dropped because it is a string, while 0 is kept
    // although it is falsy.
    const steps = [null, 7, { title: 1, description: [], frameIndex: '2' }, { frameIndex: 0 }];
    answerJson({ guideTitle: '', guideDescription: 5, tags: ['a', 1], steps });
    const untitled = step('Untitled Step');
    // The strict comparison also fails on a `frameIndex` that is present but undefined.
    expect(await ai.generateVideoChunk([], 'en', '', true)).toStrictEqual({
      guideTitle: '',
      guideDescription: '',
      tags: ['a'],
      steps: [untitled, untitled, untitled, { ...untitled, frameIndex: 0 }],
      isUnreadable: false,
    });
    expect((await ai.generateGuideFromPdf('', 'en')).steps[3]).toEqual(step('Paso sin título'));
  });

  // The last answer has the right shape but is an object instead of JSON text, and so counts as
  // unreadable too.
  test.each(['Sorry', '', { steps: [{}] }])('%j is reported as no JSON', async (answer) => {
    relay.mockResolvedValue(answer);
    const empty = { steps: [], isUnreadable: true };
    const header = { guideTitle: 'Untitled Guide', guideDescription: '', tags: [] };
    expect(await ai.generateGuideChunk([], 'en', '', false, true)).toEqual({ ...header, ...empty });
    expect(await ai.generateGuideChunk([], 'en', '', false, false)).toEqual(empty);
    // With nothing readable, a rewriting hands back the texts that were sent, and the flag is the
    // only sign that nothing was translated.
    expect(await ai.translateGuide(content, 'en')).toEqual({ ...content, isUnreadable: true });
  });

  test('a translation keeps the steps sent, and whatever it lacks', async () => {
    // Step one keeps its title, as 1 is no string, but takes the new description. Step two is null
    // and step three is absent, so both stay as sent.
    answerJson({ guideTitle: 'X', steps: [{ title: 1, description: 'x' }, null] });
    expect(await ai.translateGuide(content, 'en')).toMatchObject({
      guideTitle: 'X',
      guideDescription: 'D',
      steps: [step('a', 'x'), step('b', 'B'), step('c', 'C')],
    });
    // The steps sent set the count, so the fourth entry is ignored.
    answerJson({ steps: [{}, {}, {}, step('extra')] });
    expect((await ai.changeGuideStyle(content, 's', 'en')).steps).toEqual(content.steps);
  });

  test('steps from a prompt must be an array', async () => {
    // A null entry still counts as a step and gets the defaults.
    answerJson([null]);
    expect(await ai.generateStepsFromPrompt('p', 'en')).toEqual([step('Untitled Step')]);
    // Valid JSON that is no array and an answer that is no JSON fail with different messages.
    answerJson({});
    await expect(ai.generateStepsFromPrompt('p', 'en')).rejects.toThrow('not an array of steps');
    relay.mockResolvedValue('Sorry');
    await expect(ai.generateStepsFromPrompt('p', 'en')).rejects.toThrow('usable answer');
  });

  test('tags are capitalized, and only an array holds any', async () => {
    // "WI-FI" becomes "W" plus "i-fi". The empty string and the number yield no tag, and the
    // accented first letter is capitalized as well.
    relay.mockResolvedValue(['WI-FI', '', 3, 'éa']);
    expect(await ai.generateTagsForGuide(guide)).toEqual(['Wi-fi', 'Éa']);
    // Tags are expected as a real array. This answer is the text of one, which is not parsed, so
    // there are none.
    answerJson(['a']);
    expect(await ai.generateTagsForGuide(guide)).toEqual([]);
  });

  test('HTML is sanitized; titles, tags and Markdown stay as they came', async () => {
    const dirty = `<b>a</b> < b${SCRIPT_MARKUP}`;
    // The lone "<" is escaped, and of the appended markup only a bare image is left.
    const clean = '<b>a</b> &lt; b<img src="x">';
    const steps = [step(dirty, dirty)];
    answerJson({ guideTitle: dirty, guideDescription: dirty, tags: [dirty], steps });
    const expected = { guideTitle: dirty, guideDescription: clean, steps: [step(dirty, clean)] };
    expect(await ai.generateGuideFromImages([], 'en')).toMatchObject({
      ...expected,
      tags: [dirty],
    });
    const sent = { ...content, guideDescription: dirty, steps };
    expect(await ai.translateGuide(sent, 'en')).toMatchObject(expected);
    answerJson(steps);
    expect(await ai.generateStepsFromPrompt('p', 'en')).toEqual(expected.steps);
    // The same raw text goes through five functions: three return HTML and have to sanitize it,
    // while a title and Markdown are passed on untouched.
    relay.mockResolvedValue(dirty);
    expect(await ai.generateGuideDescription(guide)).toBe(clean);
    expect(await ai.askAIToModifyText(dirty, 'improve')).toBe(clean);
    expect(await ai.askAIAboutImage('', 'q', 'en')).toBe(clean);
    expect(await ai.generateGuideTitle(guide)).toBe(dirty);
    expect(await ai.askAIForRichText('p')).toBe(dirty);
  });
});

// Marks keep the bulky image data out of the request. They are numbered in order of appearance,
// and the number alone decides which picture comes back where.
test('the pictures of a text are sent as marks, and come back in their place or at its end', async () => {
  const one = '<img src="data:image/png;base64,AAAA" width="40">';
  const two = '<img src="data:image/png;base64,BBBB">';
  const description = `<p>a${one}b${two}</p>`;
  const sent = { ...content, guideDescription: description, steps: [step('a', description)] };
  const marked = '<p>a<img alt="[1]">b<img alt="[2]"></p>';
  // The description returns its marks in swapped order, and the pictures follow them. The step has
  // lost both marks, so its pictures are added at the end, inside the last paragraph.
  answerJson({
    guideDescription: '<p><img alt="[2]">B <img alt="[1]">A</p>',
    steps: [step('A', '<p>AB</p>')],
  });
  expect(await ai.translateGuide(sent, 'en')).toMatchObject({
    guideDescription: `<p>${two}B ${one}A</p>`,
    steps: [step('A', `<p>AB${one}${two}</p>`)],
  });
  expect(relay.mock.lastCall?.[1]).toMatchObject({
    guideContent: { guideDescription: marked, steps: [step('a', marked)] },
  });
  // An answer without any text would wipe out the description, so the original stays, pictures
  // included. The new step title is still taken.
  answerJson({ guideDescription: '<p></p>', steps: [step('A', ' ')] });
  expect(await ai.changeGuideStyle(sent, 's', 'en')).toMatchObject({
    guideDescription: description,
    steps: [step('A', description)],
  });
  relay.mockResolvedValue('AB');
  expect(await ai.askAIToModifyText(description, 'improve')).toBe(`AB${one}${two}`);
  // For a title the pictures are left out altogether, marks included, since no text comes back to
  // put them into.
  await ai.generateGuideTitle({ ...guide, description, steps: sent.steps });
  expect(JSON.stringify(relay.mock.lastCall)).not.toContain('img');
});

test('a Blob is sent as Base64', async () => {
  relay.mockResolvedValue('');
  await ai.askAIAboutImage(new Blob(['abc']), 'q', 'en');
  expect(relay.mock.lastCall?.[1]).toMatchObject({ image: 'YWJj' });
});

test('photos go to a real AI service only: the embedded one counts them, and reads PDFs', async () => {
  answerJson(content);
  // At 3 MiB the photo is above the 1 MiB limit in base64.ts, so this also covers encoding in the
  // worker.
  const photo = new Blob([new Uint8Array(3 * 2 ** 20).fill(7)]);
  // Three bytes of 7 make the four characters "BwcH". The size is a multiple of three, so there
  // are 2 ** 20 such groups and no padding.
  const base64 = 'BwcH'.repeat(2 ** 20);
  const page = { title: '', textContent: '', images: [{ data: photo, mimeType: '' }] };
  const sendAll = async () => {
    relay.mockClear();
    await ai.generateGuideFromImages([photo], 'en');
    await ai.generateVideoChunk([photo], 'en', '', true);
    await ai.generateGuideFromWebpage(page, 'en');
    await ai.generateGuideFromPdf(photo, 'en');
    return relay.mock.calls.map(([, payload]) => payload);
  };
  // The PDF is sent in full in either case; only the pictures depend on the service.
  const requests = (picture: string) => [
    { images: [picture], language: 'en' },
    { frames: [picture], language: 'en', transcript: '', isFirstChunk: true },
    { pageContent: { ...page, images: [{ data: picture, mimeType: '' }] }, language: 'en' },
    { pdfData: base64, language: 'en' },
  ];
  expect(await sendAll()).toEqual(requests(base64));
  const cloud = { apiKey: '', authDomain: '', projectId: '' };
  globalThis.veldoConfiguration = { cloud, aiService: { url: '', isEmbedded: true } };
  // Each picture becomes an empty string instead of being removed, so the lists keep the length
  // that the embedded service counts.
  expect(await sendAll()).toEqual(requests(''));
});

describe('failures', () => {
  // Stands for an ordinary failure, which is neither a missing service nor a wrong address.
  // Operations with a message of their own hide it, and the others let it through.
  const relayed = 'Proxy Error (413): Payload too large';
  const operations: [string, (signal?: AbortSignal) => Promise<unknown>, string][] = [
    ['a draft', (signal) => ai.generateGuideFromPdf('', 'en', signal), relayed],
    [
      'a description',
      (signal) => ai.generateGuideDescription(guide, signal),
      'Failed to generate description from AI.',
    ],
    [
      'a title',
      (signal) => ai.generateGuideTitle(guide, signal),
      'Failed to generate title from AI.',
    ],
    [
      'tags',
      (signal) => ai.generateTagsForGuide(guide, signal),
      'Failed to generate tags from AI.',
    ],
    [
      'an image',
      (signal) => ai.generateImageFromPrompt('p', 's', signal),
      'Failed to generate image from AI.',
    ],
    [
      'an embedding',
      (signal) => ai.generateEmbedding('t', signal),
      'Failed to generate embedding from AI.',
    ],
    ['speech', (signal) => ai.synthesizeSpeech('t', voice, 'token', signal), relayed],
    ['a transcript', (signal) => ai.transcribeAudio(new File([], 'a'), 'en', signal), relayed],
    ['the stream', (signal) => ai.streamAssistantAnswer(question, vi.fn(), signal), relayed],
  ];

  test.each(operations)(
    '%s: its own message, except after a wrong set-up or a cancel',
    async (_, call, message) => {
      relay.mockRejectedValue(new Error(relayed));
      await expect(call()).rejects.toThrow(message);

      setLanguage('es');
      // The messages are translated when the error is made, so the Spanish texts have to be loaded
      // first.
      await languageLoaded();
      relay.mockRejectedValue(new Error('Proxy Error (501): no'));
      await expect(call()).rejects.toSatisfy(ai.isAiUnavailable);
      await expect(call()).rejects.toThrow('Esto necesita un servicio de IA');
      relay.mockRejectedValue(new Error(WEB_PAGE_ANSWER));
      await expect(call()).rejects.toThrow('La dirección del servicio de IA es incorrecta');

      const controller = new AbortController();
      // The cancel comes during the bridge call, which itself resolves as if all were well. The
      // caller must get an AbortError all the same, not an undefined answer.
      relay.mockImplementation(async () => controller.abort());
      await expect(call(controller.signal)).rejects.toMatchObject({ name: 'AbortError' });
    },
  );

  // These two only polish a text, so a failing service costs nothing but the polish. A missing
  // token is still an error.
  test.each([ai.improveTranscription, ai.summarizeText])(
    '%o returns its input, but needs a token',
    async (call) => {
      relay.mockRejectedValue(new Error('Proxy Error (501): no'));
      expect(await call('input', 'en')).toBe('input');
      vi.mocked(getCurrentUserToken).mockResolvedValue(undefined);
      await expect(call('input', 'en')).rejects.toThrow('Authentication token is missing.');
    },
  );
});

test('the events of a stopped answer do not join the next', async () => {
  relay.mockResolvedValue(undefined);
  const pieces: string[] = [];
  const controller = new AbortController();
  // The first start never settles, so only the cancel can end that answer. The second start gets
  // the resolved default.
  relay.mockReturnValueOnce(new Promise(() => undefined));
  const stopped = ai.streamAssistantAnswer(
    question,
    (text) => pieces.push(text),
    controller.signal,
  );
  // The token is awaited before the bridge is called. A cancel before that would end the function
  // early, with no stream to stop.
  await expect.poll(() => relay.mock.calls).toHaveLength(1);
  controller.abort();
  await expect(stopped).rejects.toMatchObject({ name: 'AbortError' });

  const next = ai.streamAssistantAnswer(question, (text) => pieces.push(text));
  await expect.poll(() => relay.mock.calls).toHaveLength(2);
  // The third argument of each start is the id of its stream.
  const [oldId, newId] = relay.mock.calls.map((values) => values[2]);
  // Stragglers of the stopped stream arrive while the next one is listening. Matched without the
  // id, the piece would join the new answer and the error would reject it.
  emit('onAIStreamChunk', 'old', oldId);
  emit('onAIStreamError', { message: 'aborted' }, oldId);
  emit('onAIStreamChunk', 'new', newId);
  emit('onAIStreamEnd', newId);
  await next;
  expect(pieces).toEqual(['new']);
  // Both the cancelled and the completed answer have removed their listeners.
  expect(listeners.size).toBe(0);
});

describe('speech', () => {
  test('needs a text, a token and audio in the answer', async () => {
    // The token is empty here too, so this also shows that the text is checked first.
    await expect(ai.synthesizeSpeech(' ', voice, '')).rejects.toThrow('Text cannot be empty');
    await expect(ai.synthesizeSpeech('a', voice, '')).rejects.toThrow('token is required for TTS');
    relay.mockResolvedValue('');
    await expect(ai.synthesizeSpeech('a', voice, 'token')).rejects.toThrow('No audio content');
  });

  test('a clip that cannot be decoded keeps its bytes, and is measured by its size', async () => {
    vi.spyOn(console, 'warn').mockImplementation(() => undefined);
    // 33 zero bytes are no audio format, so the length can only be estimated from their number.
    relay.mockResolvedValue({ audioContent: new Uint8Array(33).toBase64() });
    const clip = await ai.synthesizeSpeech('a', voice, 'token');
    expect(clip).toMatchObject({ audioBuffer: new Uint8Array(33), durationMs: 3 });
  });

  // Only en-GB has voices of its own here. The others fall back: en-AU to en-US, pt to pt-BR,
  // zh-TW to cmn-CN, and eu-ES to es-ES, which shares its region but not its language.
  test.each([
    ['en-GB', 'en-GB-Neural2-A', 'en-GB-Neural2-B'],
    ['en-AU', 'en-US-Neural2-C', 'en-US-Neural2-D'],
    ['pt', 'pt-BR-Neural2-A', 'pt-BR-Neural2-B'],
    ['zh-TW', 'cmn-CN-Standard-A', 'cmn-CN-Standard-B'],
    ['eu-ES', 'es-ES-Wavenet-C', 'es-ES-Neural2-B'],
  ])('%s is spoken by %s or %s', (locale, female, male) => {
    expect(ai.getDefaultVoice(locale)).toBe(female);
    expect(ai.getDefaultVoice(locale, 'male')).toBe(male);
    // The list offered to the user has to begin with the default voice.
    expect(ai.getVoicesForLanguage(locale)[0]?.id).toBe(female);
  });

  // A title gets a full stop to make a pause, unless it ends in punctuation, as "Ready?" does, or
  // nothing follows it. Paragraphs are joined by a space, and the line break in "Two\n three"
  // shrinks to one.
  test.each([
    [' Open ', '<p>One.</p><p>Two\n three</p>', {}, 'Open. One. Two three'],
    ['Ready?', 'Go', {}, 'Ready? Go'],
    ['Open', '<p></p>', {}, 'Open'],
    ['Open', '<b>Go</b>', { includeTitle: false, stripHtml: false }, '<b>Go</b>'],
  ])('%j with %j and %j is spoken as %j', (title, description, options, spoken) => {
    expect(ai.prepareTextForSpeech(title, description, options)).toBe(spoken);
  });
});
