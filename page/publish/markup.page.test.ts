import { expect, test } from 'vitest';
import type { GuideStep } from '#model/guide/guide';
import { sampleGuide } from '#model/guide/testing/sample-guide';
import { htmlToConfluenceStorageFormat, pageBody } from './confluence/storage-format';
import { publishedFrames } from './frames';
import { pageHtml } from './sharepoint/page-html';

const step = (title: string, fields: Partial<GuideStep> = {}): GuideStep => ({
  id: title,
  title,
  description: '',
  ...fields,
});
const embedding = (id: string) => step(id, { stepType: 'embedded_guide', embeddedGuideId: id });
const inner = sampleGuide({
  id: 'inner',
  title: 'Inner',
  steps: [step('a'), step('b', { isNumbered: false }), step('c', { isSubStep: true })],
});
const guide = sampleGuide({
  description: '<p onclick="run()">Intro</p>',
  includeIndex: true,
  renderedFrames: [new Blob(['0']), new Blob(['1']), new Blob(['2']), new Blob([])],
  steps: [
    step('"A" & <B> ]]>', { frameIndex: 2, description: '<script>run()</script>' }),
    step('Hidden', { frameIndex: 1, hiddenFromExport: true }),
    step('Note', { frameIndex: 0, isNumbered: false }),
    embedding('missing'),
    embedding('inner'),
    step('Sub', { frameIndex: 2, isSubStep: true }),
    step('Broken', { frameIndex: 3 }),
  ],
});
const textsOf = (root: Document, selector: string) =>
  [...root.querySelectorAll(selector)].map((element) => element.lastChild?.textContent);

test('each rendered frame of a visible step is published once', () => {
  expect(publishedFrames(guide).map(([index]) => index)).toEqual([2, 0]);
});

test('Confluence: steps are numbered in one sequence, and a missing guide uses its number up', () => {
  const body = pageBody({ guide, allGuides: [inner] }, new Map([[2, 'a&b.png']]));
  const page = new DOMParser().parseFromString(
    `<page xmlns:ac="a" xmlns:ri="r">${body}</page>`,
    'text/xml',
  );
  expect(page.querySelector('parsererror')).toBeNull();
  expect(textsOf(page, 'h2, h3')).toEqual([
    'Índice',
    '1. "A" & <B> ]]>',
    '•. Note',
    '3. Inner',
    '3.1. a',
    '•. b',
    '3.2. c',
    '4. Sub',
    '5. Broken',
  ]);
  expect(textsOf(page, 'li')).toEqual([
    '"A" & <B> ]]>',
    'Guía no encontrada',
    'Inner',
    'Sub',
    'Broken',
  ]);
  expect(page.querySelectorAll('attachment')).toHaveLength(2);
});

test.each([
  [
    '<B>a</B><i title="<&quot;">b</i><br><hr>',
    '<strong>a</strong><em title="&lt;&quot;">b</em><br /><hr />',
  ],
  [
    '<p>a&nbsp;b<p><img src="https://a.example/?a&b" onerror="x">',
    '<p>a\u00a0b</p><p><img src="https://a.example/?a&amp;b" /></p>',
  ],
  ['<p data-é·="1">a&#1;<!-- -- --><script>x</script></p>', '<p>a</p>'],
])('Confluence: %s becomes XHTML', (html, expected) => {
  expect(htmlToConfluenceStorageFormat(html)).toBe(expected);
});

test('SharePoint: titles show as typed, descriptions are sanitized, and embedded guides stay closed', () => {
  const html = pageHtml(guide, new Map([[2, 'https://a.example/2.png']]));
  const page = new DOMParser().parseFromString(html, 'text/html');
  expect(textsOf(page, 'h2')).toEqual([
    '1. "A" & <B> ]]>',
    'Note',
    '2. missing',
    '3. inner',
    '4. Sub',
    '5. Broken',
  ]);
  expect([...page.images].map(({ alt }) => alt)).toEqual(['"A" & <B> ]]>', 'Sub']);
  expect(html).toContain('<div><p>Intro</p></div><hr>');
  expect(html).not.toContain('run()');
});
