/*
 * Runs the publishing services, and the listing of guides from Drive, against a stubbed desktopApi
 * and checks what they send, return and throw. WordPress and SharePoint go through
 * webServiceRequest, whose answers carry a status and a body in bytes; Confluence has calls of its
 * own. The stub is set once for the module, and most tests merely queue answers, which are used up
 * in order, so the number and sequence of requests matter. A refused picture leaves WordPress with
 * a shortfall, but ends the SharePoint export.
 */
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import type { GuideStep } from '#model/guide/guide';
import { sampleGuide, samplePicture } from '#model/guide/testing/sample-guide';
import { paint, readPixels } from '#page/drawing/testing/pixels';
import { setLanguage, languageLoaded } from '#page/ui/text/translation';
import { listGuidesFromDrive } from '#page/outside/drive/files';
import { getSpaces, publishContentToPage, searchPages } from './confluence/service';
import { exportGuideWithGraphDelegated } from './sharepoint/service';
import { fetchCategories, publishPost } from './wordpress/service';

interface AttachmentRequest {
  readonly fileNameBase: string;
  readonly frameData: { readonly type: string };
}
interface WebRequest {
  readonly url: string;
  readonly headers: Readonly<Record<string, string>>;
  readonly body?: string | Uint8Array<ArrayBuffer>;
}
/**
 * A request without a queued answer fails with "Sent". A test that asks only for the requested URL
 * can thus stop at the first request and expect this error.
 */
const webServiceRequest = vi.fn<(request: WebRequest) => Promise<object>>(() =>
  Promise.reject(new Error('Sent')),
);
/**
 * Null answers each request for which nothing is queued. The Confluence case of the last test
 * rests on it, as null isn't a list of spaces.
 */
const confluenceApiRequest = vi.fn<(request: { options?: { body?: string } }) => Promise<unknown>>(
  async () => null,
);
vi.stubGlobal('desktopApi', {
  webServiceRequest,
  findConfluenceSite: async () => ({ apiBase: 'https://firm.example/rest/api' }),
  confluenceApiRequest,
  // The extension is the media type without "image/": a PNG ends in ".png", whereas an SVG passed
  // on as it is would end in ".svg+xml" and fail the test of attached names.
  confluenceUploadAttachment: async (request: AttachmentRequest) => ({
    response: {},
    fileName: `${request.fileNameBase}.${request.frameData.type.slice('image/'.length)}`,
  }),
});
// Drops answers left in the queue and brings back the rejection with "Sent", which matters after
// the test that sets an implementation of its own.
afterEach(() => void webServiceRequest.mockReset());

const fetchFrom = (url: string) => fetchCategories({ url, username: 'a', appPassword: 'b' });
const publishTo = (siteUrl: string) =>
  exportGuideWithGraphDelegated(sampleGuide(), { siteUrl, clientId: 'a', tenantId: 'b' }, 'token');

// SharePoint is asked for a site by host and path, joined with a colon, so the typed URL itself
// doesn't appear in the request.
test.each([
  [
    'WordPress',
    fetchFrom,
    ' https://blog.example/ ',
    'https://blog.example/wp-json/wp/v2/categories',
  ],
  [
    'SharePoint',
    publishTo,
    ' https://firm.example/sites/docs/ ',
    '/sites/firm.example:/sites/docs',
  ],
])('%s: blanks around a pasted URL are ignored', async (_target, send, typed, requested) => {
  await expect(send(typed)).rejects.toThrow('Sent');
  expect(webServiceRequest.mock.lastCall?.[0].url).toContain(requested);
});

test.each([
  ['WordPress', fetchFrom, 'blog.example'],
  ['SharePoint', publishTo, 'firm.example/sites/docs'],
])('%s: a URL without a scheme is refused with what to correct', async (_target, send, typed) => {
  await expect(send(typed)).rejects.toThrow('must begin with "https://"');
  // The URL has to be checked before the first request goes out.
  expect(webServiceRequest).not.toHaveBeenCalled();
});

// The reason comes from the message in the JSON, without its tags, or from the title if the answer
// is a web page.
test.each([
  ['{"message":"<strong>Error:</strong> Unknown username."}', 'Error: Unknown username.'],
  ['<title>Page not found</title>', 'Page not found'],
])('WordPress refuses with %s', async (answer, shown) => {
  const body = new TextEncoder().encode(answer);
  webServiceRequest.mockResolvedValueOnce({ status: 404, statusText: '', headers: {}, body });
  await expect(fetchFrom('https://blog.example')).rejects.toThrow(`WordPress API Error: ${shown}`);
});

/**
 * Each colour gives a different data URL, so the same colour twice is one picture. The single
 * quotes inside keep the src attribute from ending early.
 */
const drawing = (color: string) =>
  `<img src="data:image/svg+xml,<svg xmlns='http://www.w3.org/2000/svg' width='90' height='60' fill='${color}'/>">`;

test('WordPress: a post without some of its pictures says how many are missing, and why', async () => {
  // 12 characters taken 20 times make 240, far more than the 50 that the file name keeps.
  const title = 'Überschrift '.repeat(20);
  const steps = ['red', 'blue', 'green'].map((color) => ({
    id: color,
    title: color,
    description: drawing(color),
  }));
  const answer = (status: number, value: object) => ({
    status,
    statusText: '',
    headers: {},
    body: new TextEncoder().encode(JSON.stringify(value)),
  });
  // Three uploads and then the post. The first and the third picture are refused for different
  // reasons: the shortfall counts both and quotes the first.
  webServiceRequest
    .mockResolvedValueOnce(answer(500, { message: 'No space left.' }))
    .mockResolvedValueOnce(answer(201, { source_url: 'https://blog.example/2.png' }))
    .mockResolvedValueOnce(answer(413, { message: 'Too large.' }))
    .mockResolvedValueOnce(answer(201, { link: 'https://blog.example/post' }));
  const settings = { url: 'https://blog.example', username: 'a', appPassword: 'b' };
  const guide = sampleGuide({ title, steps });
  expect(await publishPost({ guide, allGuides: [] }, [], settings, vi.fn())).toEqual({
    url: 'https://blog.example/post',
    shortfall: '2 of 3 images could not be uploaded: WordPress API Error: No space left.',
  });
  // The third upload keeps number 3 although the first one failed. The umlaut is lost and blanks
  // become underscores; five repeats of 12 characters give 60, cut to 50.
  expect(webServiceRequest.mock.calls[2]?.[0].headers).toMatchObject({
    'Content-Disposition': `attachment; filename="guide-${'Uberschrift_'.repeat(5).slice(0, 50)}-image-3.png"`,
    'Content-Type': 'image/png',
  });
});

test('WordPress: each picture holds its click marker, and a video is an address that becomes a player', async () => {
  const uploads: Blob[] = [];
  let content = '';
  webServiceRequest.mockImplementation(async ({ url, body = '' }) => {
    if (url.endsWith('/media')) uploads.push(new Blob([body]));
    else content = JSON.parse(String(body)).content;
    // One answer serves both kinds of request: an upload needs source_url, the post needs link.
    const answer = { source_url: 'https://blog.example/1.jpg', link: 'https://blog.example/post' };
    const bytes = new TextEncoder().encode(JSON.stringify(answer));
    return { status: 201, statusText: '', headers: {}, body: bytes };
  });
  const step = (id: string, fields: Partial<GuideStep>) => ({
    id,
    title: id,
    description: '',
    ...fields,
  });
  // Three steps share frame 0 but differ in their click point, so three pictures have to be
  // uploaded, in the order of the steps.
  const guide = sampleGuide({
    steps: [
      step('left', { frameIndex: 0, clickPoint: { x: 0.25, y: 0.5 } }),
      step('right', { frameIndex: 0, clickPoint: { x: 0.75, y: 0.5 } }),
      step('none', { frameIndex: 0, isSubStep: true, description: '<p>שלום PDF</p>' }),
      step('video', { youtubeVideoId: 'abcdefghijk' }),
    ],
    renderedFrames: [await paint(400, 200, '#ffffff')],
  });
  const settings = { url: 'https://blog.example', username: 'a', appPassword: 'b' };
  await publishPost({ guide, allGuides: [] }, [], settings, vi.fn());

  // On a frame of 400 by 200, the points 0.25 and 0.75 at half the height are (100, 100) and (300,
  // 100). The frame is white, so another colour there is a marker.
  const marked = uploads.map(async (picture) => {
    const { at } = await readPixels(picture);
    return [at(100, 100), at(300, 100)].map((color) => color !== '#ffffff');
  });
  expect(await Promise.all(marked)).toEqual([
    [true, false],
    [false, true],
    [false, false],
  ]);
  const post = new DOMParser().parseFromString(content, 'text/html');
  // Only the substep is indented, by a margin on its number and one on its content.
  const indented = Array.from(post.querySelectorAll('[style*=margin]'), (part) => part.className);
  expect(indented).toEqual(['step-number-wrapper', 'step-content']);
  // The markers are part of the uploaded pixels, so no overlay may repeat them in the post.
  expect(post.querySelector('.click-ripple, iframe')).toBeNull();
  // WordPress turns an address that stands alone in a paragraph into a player. With dir="auto" the
  // browser takes the direction from the text, here right to left for the Hebrew.
  expect(Array.from(post.querySelectorAll('p'), ({ outerHTML }) => outerHTML)).toEqual([
    '<p dir="auto">שלום PDF</p>',
    '<p>https://www.youtube.com/watch?v=abcdefghijk</p>',
  ]);
});

const confluenceSettings = { url: 'https://firm.example', email: 'a', apiToken: 'b' };

test('Confluence: pictures in the descriptions of embedded guides are attached too, each once', async () => {
  const step = (id: string, description: string) => ({ id, title: id, description });
  const inner = sampleGuide({ id: 'inner', steps: [step('a', drawing('red') + drawing('blue'))] });
  const guide = sampleGuide({
    id: 'outer',
    steps: [
      step('b', drawing('red')),
      { ...step('c', ''), stepType: 'embedded_guide', embeddedGuideId: 'inner' },
      { ...step('d', drawing('green')), hiddenFromExport: true },
    ],
  });
  // Answers the saving of the page; the uploads use a call of their own. The relative link is then
  // joined to the address of the site.
  confluenceApiRequest.mockResolvedValueOnce({ _links: { webui: '/display/DOC/1' } });
  const page = { id: '1', title: '', version: 1 };
  const source = { guide, allGuides: [inner] };
  const url = await publishContentToPage(page, source, confluenceSettings, vi.fn());
  expect(url).toBe('https://firm.example/display/DOC/1');
  const body = confluenceApiRequest.mock.lastCall?.[0].options?.body ?? '';
  // The body is JSON, hence the backslashes before the quotes. Red occurs in both guides but is
  // one attachment, named twice; blue is the second, and green belongs to a hidden step.
  expect([...body.matchAll(/ri:filename=\\"([^"]+)\\"/g)].map(([, name]) => name)).toEqual([
    'guide_outer_text_1.png',
    'guide_outer_text_1.png',
    'guide_outer_text_2.png',
  ]);
});

test('Confluence: pages are offered whose title begins with the text, whatever its accents', async () => {
  const titles = ['Über uns', 'Alles über uns', 'UBER'];
  // All three titles come back, so it is searchPages that drops the one with the text in its
  // middle. "UBER" stays, since neither case nor accents count.
  confluenceApiRequest.mockResolvedValueOnce({
    results: titles.map((title) => ({ id: title, title })),
  });
  const found = await searchPages('DOC', 'über', confluenceSettings);
  expect(found.map(({ title }) => title)).toEqual(['Über uns', 'UBER']);
});

test('SharePoint: a refused picture is reported without the JSON around the reason', async () => {
  const answer = (status: number, value: object) => ({
    status,
    statusText: 'Status',
    headers: {},
    body: new TextEncoder().encode(JSON.stringify(value)),
  });
  // The first answer is for the site, the second refuses the picture.
  webServiceRequest
    .mockResolvedValueOnce(answer(200, { id: 'site' }))
    .mockResolvedValueOnce(answer(507, { error: { code: 'quota', message: 'No space left.' } }));
  const guide = sampleGuide({
    steps: [{ id: 'a', title: 'a', description: '', frameIndex: 0 }],
    renderedFrames: [samplePicture('a')],
  });
  const settings = { siteUrl: 'https://firm.example', clientId: 'a', tenantId: 'b' };
  // The pattern is anchored at both ends, so JSON left around the reason would fail it.
  await expect(exportGuideWithGraphDelegated(guide, settings, 'token')).rejects.toThrow(
    /^Upload image failed: 507 Status No space left\.$/,
  );
});

// The calls are wrapped in functions because the table is built before the language and the answer
// are set.
test.each([
  [
    'WordPress',
    () => fetchFrom('https://blog.example'),
    'https://blog.example no ha respondido como WordPress.',
  ],
  [
    'Confluence',
    () => getSpaces(confluenceSettings),
    'https://firm.example no ha respondido como Confluence.',
  ],
  [
    'SharePoint',
    () => publishTo('https://firm.example/sites/docs'),
    'SharePoint no ha respondido como se esperaba.',
  ],
  [
    'Google Drive',
    () => listGuidesFromDrive(async () => 'token', 'folder'),
    'Google Drive no ha respondido como se esperaba.',
  ],
])(
  '%s: a web page instead of an answer is reported in the user’s language',
  async (_service, send, message) => {
    setLanguage('es');
    // The texts of a language load asynchronously; without the wait the message could come in
    // another one.
    await languageLoaded();
    // Registered ahead of the check, so English returns even if the check fails.
    onTestFinished(() => setLanguage('en'));
    // The status is 200, so only the body shows that the service didn't answer.
    const body = new TextEncoder().encode('<!doctype html><title>Welcome</title>');
    webServiceRequest.mockResolvedValueOnce({ status: 200, statusText: 'OK', headers: {}, body });
    await expect(send()).rejects.toThrow(message);
  },
);
