import { execFileSync } from 'node:child_process';
import { mkdtempSync, readdirSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { build } from 'esbuild';
import { PNG } from 'pngjs';
import { afterAll, describe, expect, onTestFinished, test, vi } from 'vitest';
import type { Account } from '../accounts/store';
import { Tokens } from '../accounts/tokens';
import { startAiService } from './service';
import {
  clickAfterChange,
  clickWithStrip,
  coveredWordFrame,
  highlightedMenuFrame,
  labelledFrame,
  pdfWithPages,
  touchingLettersFrame,
} from './testing/samples';

const readerScript = resolve('.cache/ai-reader.cjs');
await build({
  entryPoints: ['cloud/server/ai/readers/reader.worker.ts'],
  outfile: readerScript,
  bundle: true,
  platform: 'node',
  packages: 'external',
});
const account = { uid: 'u', email: 'ann@example.org', session: 1 } as Account;
const tokens = new Tokens(Buffer.from('key'), 'project');
const service = await startAiService(tokens, readerScript, () => undefined);
const url = `http://127.0.0.1:${service.port}/`;
afterAll(() => service.close());

function post(action: string, payload: object = {}, token = tokens.idToken(account)) {
  const body = JSON.stringify({ action, language: 'en-US', ...payload });
  return fetch(url, { method: 'POST', headers: { 'X-Firebase-Token': token }, body });
}

interface Draft {
  readonly guideTitle: string;
  readonly steps: readonly { title: string; description: string; frameIndex?: number }[];
}

async function draft(action: string, payload: object): Promise<Draft> {
  const { text } = await (await post(action, payload)).json();
  return JSON.parse(text);
}

test('operations need a valid ID token; the connectivity check needs none', async () => {
  const foreign = new Tokens(Buffer.from('other key'), 'project').idToken(account);
  for (const token of ['', 'a.b.c', foreign, tokens.refreshToken(account)])
    expect((await post('generateEmbedding', {}, token)).status).toBe(401);
  expect(await (await post('generateEmbedding')).json()).toEqual([]);
  expect((await fetch(`${url}generate_204`, { method: 'HEAD' })).status).toBe(204);
});

test('a request may be as large as a PDF of 61 MB', async () => {
  expect((await post('generateEmbedding', { pdfData: 'x'.repeat(82e6) })).status).toBe(200);
});

test.each([
  ['translateGuide', {}, 501],
  ['summarizeText', { text: 'a' }, 501],
  ['generateTranscriptFromAudio', {}, 501],
  ['generateGuideFromPdf', { pdfData: pdfWithPages([[], [' ']]) }, 501],
  ['generateGuideFromPdf', { pdfData: btoa('no PDF') }, 400],
  ['generateGuideFromWebpage', { pageContent: { textContent: ' ', images: [] } }, 400],
  ['generateGuideChunk', { frames: 'none' }, 400],
])('case %#: %s is refused, with a reason', async (action, payload, status) => {
  const response = await post(action, payload);
  expect(response.status).toBe(status);
  expect(await response.json()).toEqual({ error: expect.any(String) });
});

test.each([
  ['en-US', 'Click “Clipboard”', 'Click here', 'Press Enter', 'Right-click “Clipboard”'],
  [
    'es-MX',
    'Haz clic en “Clipboard”',
    'Hacer clic aquí',
    'Pulsar Intro',
    'Haz clic con el botón derecho en “Clipboard”',
  ],
  ['ja-JP', '“Clipboard”', 'Click here', 'Press Enter', '“Clipboard”'],
])(
  'a recording in %s gets %s, %s where nothing is read, %s and %s',
  async (language, named, plain, enter, right) => {
    const frame = labelledFrame();
    const frames = [
      { ...frame, image: 'bm8gSlBFRw==' },
      frame,
      { ...frame, clickPoint: null },
      { ...frame, clickPoint: { x: 9000, y: 102 } },
      null,
      { ...frame, clickPoint: null, isEnterPress: true },
      { ...frame, isRightClick: true },
    ];
    const { guideTitle, steps } = await draft('generateGuideChunk', { frames, language });
    expect(guideTitle).toBe('');
    expect(steps.map(({ title }) => title)).toEqual([
      plain,
      named,
      plain,
      plain,
      plain,
      enter,
      right,
    ]);
  },
);

test.each([
  ['a highlighted menu title, whose neighbours are easier to read', highlightedMenuFrame],
  ['a label with a short word under the pointer', coveredWordFrame],
])('no name is guessed for %s', async (_what, frame) => {
  const { steps } = await draft('generateGuideChunk', { frames: [frame()], language: 'en-US' });
  expect(steps).toMatchObject([{ title: 'Click here' }]);
});

test('two stems side by side are no border that would cut the label', async () => {
  const frames = [touchingLettersFrame()];
  const { steps } = await draft('generateGuideChunk', { frames, language: 'en-US' });
  expect(steps).toMatchObject([{ title: 'Click “Upload”' }]);
});

test('with the pointer on it, a label is read from before the pointer came', async () => {
  const labels = {
    'menu-title': 'File',
    'highlighted-menu-title': 'View',
    'menu-entry-with-keys': 'Automatic Spell Checking',
    'ticked-menu-entry': 'Show Hidden Files',
    'context-menu-entry': 'Rename…',
    'one-letter-word': 'In a window',
    'narrow-spaces': 'Go to Location…',
    'underlined-key': 'Zoom Out',
    'radio-button': 'Icon View',
    'box-and-capital': 'Split View',
    'small-first-letter': 'The receipt shows VAT',
    'small-word': 'Table of Contents, Index or Bibliography…',
    'ok-button': 'OK',
    tab: 'Indents & Spacing',
    'list-row': 'Meeting notes.txt',
    'folder-icon': 'Images',
    'cut-off-icon': 'Invoices',
    'dotted-frame': 'Language settings',
    'tall-dotted-frame': 'Team members',
    'link-in-text': 'annotated source code',
    'dark-button': 'Parse',
    'highlighted-link': 'My extensions',
    'german-button': 'Größe anpassen',
    'french-menu-entry': 'Fenêtre',
    'catalan-button': 'Opcions avançades',
    'accented-button': 'Invertir la máscara',
    'spanish-menu-entry': 'Ver el menú',
  };
  const unnamed = [
    'font-field',
    'size-field',
    'dark-field',
    'text',
    'toolbar-icon',
    'joined-letters',
  ];
  const frames = [...Object.keys(labels), ...unnamed].map(clickWithStrip);
  const { steps } = await draft('generateGuideChunk', { frames, language: 'en-US' });
  expect(steps.map(({ title }) => title)).toEqual([
    ...Object.values(labels).map((label) => `Click “${label}”`),
    ...unnamed.map(() => 'Click here'),
  ]);
});

test('for development, label strips are kept as pictures, in the order of their steps', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'strips-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  vi.stubEnv('VELDO_LABEL_STRIPS', folder);
  onTestFinished(() => void vi.unstubAllEnvs());
  const frames = [clickWithStrip('tab'), labelledFrame(), clickWithStrip('menu-title')];
  await draft('generateGuideChunk', { frames });
  const kept = readdirSync(folder).map((name) => {
    const file = execFileSync('convert', [join(folder, name), 'png24:-'], { maxBuffer: Infinity });
    const { data } = PNG.sync.read(file);
    return Buffer.from(data.filter((_, index) => index % 4 === 0)).toString('base64');
  });
  expect(kept).toEqual([frames[0]?.labelStrip, frames[2]?.labelStrip]);
});

test('a label that was replaced, or was not there, before the click names no step: the picture is read', async () => {
  const frames = [
    clickAfterChange('list-row', 'dark-button'),
    clickAfterChange(undefined, 'dark-button'),
  ];
  const { steps } = await draft('generateGuideChunk', { frames, language: 'en-US' });
  expect(steps.map(({ title }) => title)).toEqual(frames.map(() => 'Click “Clipboard”'));
});

test('each frame of a video and each picture gets a step', async () => {
  const video = await draft('generateVideoChunk', { frames: ['a', 'b'] });
  expect(video.steps.map(({ frameIndex }) => frameIndex)).toEqual([0, 1]);
  const pictures = await draft('generateGuideFromImages', { images: ['a', 'b'] });
  expect(pictures.steps.map(({ title }) => title)).toEqual(['Picture 1', 'Picture 2']);
});

describe('a web page', () => {
  test('gives its title, its escaped text and its pictures', async () => {
    const pageContent = { title: 'A & B', textContent: '<script>x\ny', images: [{}, {}] };
    expect(await draft('generateGuideFromWebpage', { pageContent })).toMatchObject({
      guideTitle: 'A & B',
      steps: [{ description: '<p>&lt;script&gt;x<br>y</p>' }, { frameIndex: 0 }, { frameIndex: 1 }],
    });
  });

  test.each([
    ['sentences', 'Pour in 1.5 litres of water. ', /water\.$/],
    ['words without sentences', 'water ', /water$/],
  ])('of many %s is split into at most 50 steps, and loses nothing', async (_, unit, ending) => {
    const textContent = unit.repeat(20_000).trim();
    const { steps } = await draft('generateGuideFromWebpage', { pageContent: { textContent } });
    const passages = steps.map(({ description }) => description.replace(/<\/?p>/g, ''));
    expect(passages.length).toBeGreaterThan(40);
    expect(passages.length).toBeLessThanOrEqual(50);
    for (const passage of passages) expect(passage).toMatch(ending);
    expect(passages.join(' ')).toBe(textContent);
  });
});

test('a PDF gives a step for each page, with its paragraphs escaped', async () => {
  const pdfData = pdfWithPages([['One <b>', 'two', '', 'Three'], [], ['~ Four', '~ Five']]);
  expect((await draft('generateGuideFromPdf', { pdfData })).steps).toEqual([
    { title: 'Page 1', description: '<p>One &lt;b&gt;<br>two</p><p>Three</p>' },
    { title: 'Page 2', description: '' },
    { title: 'Page 3', description: '<p>• Four<br>• Five</p>' },
  ]);
});

describe('the assistant', () => {
  const guide = (id: string, title: string, description: string) => ({
    id,
    title,
    description: '',
    tags: [],
    steps: [{ title: 'Open the menu', description }],
  });
  const guides = [
    guide('scan', 'Scan', '<p>Use the <strong>printer</strong></p>'),
    guide('print', 'Printer set-up', ''),
    guide('mail', 'Mail', '<p>Configuración</p>'),
  ];
  const ask = async (payload: object) =>
    (await post('startAIStream', { guides, ...payload })).text();

  test.each([
    ['Where is the printer?', ['print', 'scan']],
    ['CONFIGURACION', ['mail']],
    ['strong', []],
    ['?', []],
  ])('finds for %j the guides %j, and says that it only searches', async (query, ids) => {
    const [notice, ...markers] = (await ask({ query })).split('\n');
    expect(notice).toContain('word search');
    expect(markers).toEqual(ids.map((id) => `[GUIDE:${id}]`));
  });

  test("searches the open guide's current text, and answers in the user's language", async () => {
    const answer = await ask({
      query: 'fax',
      currentGuide: guide('mail', 'Fax', ''),
      language: 'es',
    });
    expect(answer).toMatch(/búsqueda de palabras.*\n\[GUIDE:mail]$/);
  });
});
