import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { sampleGuide, samplePicture } from '#model/guide/testing/sample-guide';
import { setLanguage, languageLoaded } from '#page/ui/text/translation';
import { listGuidesFromDrive } from '#page/outside/drive/files';
import { getSpaces } from './confluence/service';
import { exportGuideWithGraphDelegated } from './sharepoint/service';
import { fetchCategories } from './wordpress/service';

const webServiceRequest = vi.fn<(request: { readonly url: string }) => Promise<object>>(() =>
  Promise.reject(new Error('Sent')),
);
vi.stubGlobal('desktopApi', {
  webServiceRequest,
  findConfluenceSite: async () => ({ apiBase: 'https://firm.example/rest/api' }),
  confluenceApiRequest: async () => null,
});
afterEach(() => void webServiceRequest.mockClear());

const fetchFrom = (url: string) => fetchCategories({ url, username: 'a', appPassword: 'b' });
const publishTo = (siteUrl: string) =>
  exportGuideWithGraphDelegated(sampleGuide(), { siteUrl, clientId: 'a', tenantId: 'b' }, 'token');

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
  expect(webServiceRequest).not.toHaveBeenCalled();
});

test.each([
  ['{"message":"<strong>Error:</strong> Unknown username."}', 'Error: Unknown username.'],
  ['<title>Page not found</title>', 'Page not found'],
])('WordPress refuses with %s', async (answer, shown) => {
  const body = new TextEncoder().encode(answer);
  webServiceRequest.mockResolvedValueOnce({ status: 404, statusText: '', headers: {}, body });
  await expect(fetchFrom('https://blog.example')).rejects.toThrow(`WordPress API Error: ${shown}`);
});

test('SharePoint: a refused picture is reported without the JSON around the reason', async () => {
  const answer = (status: number, value: object) => ({
    status,
    statusText: 'Status',
    headers: {},
    body: new TextEncoder().encode(JSON.stringify(value)),
  });
  webServiceRequest
    .mockResolvedValueOnce(answer(200, { id: 'site' }))
    .mockResolvedValueOnce(answer(507, { error: { code: 'quota', message: 'No space left.' } }));
  const guide = sampleGuide({
    steps: [{ id: 'a', title: 'a', description: '', frameIndex: 0 }],
    renderedFrames: [samplePicture('a')],
  });
  const settings = { siteUrl: 'https://firm.example', clientId: 'a', tenantId: 'b' };
  await expect(exportGuideWithGraphDelegated(guide, settings, 'token')).rejects.toThrow(
    /^Upload image failed: 507 Status No space left\.$/,
  );
});

test.each([
  [
    'WordPress',
    () => fetchFrom('https://blog.example'),
    'https://blog.example no ha respondido como WordPress.',
  ],
  [
    'Confluence',
    () => getSpaces({ url: 'https://firm.example', email: 'a', apiToken: 'b' }),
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
    await languageLoaded();
    onTestFinished(() => setLanguage('en'));
    const body = new TextEncoder().encode('<!doctype html><title>Welcome</title>');
    webServiceRequest.mockResolvedValueOnce({ status: 200, statusText: 'OK', headers: {}, body });
    await expect(send()).rejects.toThrow(message);
  },
);
