/*
 * Checks the markup meant for Confluence and SharePoint, and the choice of frames to publish,
 * without sending a request. One guide with hidden, unnumbered, embedded, missing and broken parts
 * serves the tests of frames, numbers and titles, while short pieces of rich text go through
 * storageFormat with two known attachments. Results are parsed again where structure counts and
 * compared as text where the exact markup does.
 */
import { expect, test } from 'vitest';
import type { GuideStep } from '#model/guide/guide';
import { sampleGuide } from '#model/guide/testing/sample-guide';
import { htmlToConfluenceStorageFormat } from './confluence/rich-text';
import { pageBody } from './confluence/storage-format';
import { publishedFrames } from './frames';
import { pageHtml } from './sharepoint/page-html';

const step = (title: string, fields: Partial<GuideStep> = {}): GuideStep => ({
  id: title,
  title,
  description: '',
  ...fields,
});
/**
 * The step is titled with the guide's id, so the results show whose title was used: Confluence
 * prints "Inner" from the guide, SharePoint "inner" from the step.
 */
const embedding = (id: string) => step(id, { stepType: 'embedded_guide', embeddedGuideId: id });
const inner = sampleGuide({
  id: 'inner',
  title: 'Inner',
  steps: [step('a'), step('b', { isNumbered: false }), step('c', { isSubStep: true })],
});
/**
 * Frame 2 serves two visible steps, frame 1 only a hidden one, and frame 3 is an empty blob.
 */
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
/**
 * Reads the last child alone, so nodes ahead of the text in a heading or list item don't mix with
 * it.
 */
const textsOf = (root: Document, selector: string) =>
  [...root.querySelectorAll(selector)].map((element) => element.lastChild?.textContent);

test('each rendered frame of a visible step is published once', () => {
  // The Map keeps the place of the first insertion, so the second use of frame 2 changes nothing.
  // The empty frame 3 drops out.
  expect(publishedFrames(guide).map(([index]) => index)).toEqual([2, 0]);
});

test('Confluence: steps are numbered in one sequence, and a missing guide uses its number up', () => {
  const attachments = new Map([[2, { fileName: 'a&b.png', size: undefined }]]);
  const body = pageBody({ guide, allGuides: [inner] }, { isCloud: true, attachments });
  // The prefixes must be bound to a namespace, or the XML parser reports an error for a correct
  // body.
  const page = new DOMParser().parseFromString(
    `<page xmlns:ac="a" xmlns:ri="r">${body}</page>`,
    'text/xml',
  );
  expect(page.querySelector('parsererror')).toBeNull();
  // Number 2 goes to the guide that isn't found, which gets no heading, so "Inner" is 3.
  // Unnumbered steps show a bullet and use no number: c follows a as 3.2.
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
  // The missing guide keeps an entry, so the five items line up with the numbers 1 to 5. The
  // hidden step, the unnumbered one and the steps of the embedded guide are left out.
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
    '<p>a&nbsp;b<p>c<img src="https://a.example/?a&b" width="16" onerror="x">',
    '<p>a\u00a0b</p><p>c<ac:image ac:width="16"><ri:url ri:value="https://a.example/?a&amp;b" /></ac:image></p>',
  ],
  ['<p data-é·="1">a&#1;<!-- -- --><script>x</script></p>', '<p>a</p>'],
])('Confluence: %s becomes XHTML', (html, expected) => {
  // storageFormat is declared further down, which works because this callback runs after the
  // module has been evaluated.
  expect(storageFormat(html, false)).toBe(expected);
});

const icon = 'data:image/png;base64,aWNvbg==';
const large = 'data:image/png;base64,bGFyZ2U=';
const attachments = new Map([
  [icon, { fileName: 'icon.png', size: { width: 80, height: 80 } }],
  [large, { fileName: 'large.png', size: { width: 1600, height: 400 } }],
]);
const storageFormat = (html: string, isCloud: boolean) =>
  htmlToConfluenceStorageFormat(html, { isCloud, attachments }).pieces.join('');
/** Leaves of each picture its name: "[large]" for a block, and "(icon)" in a line. */
const placesIn = (html: string) =>
  storageFormat(html, true)
    .replaceAll(
      /<ac:image ac:inline="true"><ri:attachment ri:filename="(\w+).png" \/><\/ac:image>/g,
      '($1)',
    )
    .replaceAll(/<ac:image [^>]+><ri:attachment ri:filename="(\w+).png" \/><\/ac:image>/g, '[$1]');

// The height as shown decides. The icon of 80 by 80 stays in the line at a width of 40 or 20, but
// becomes a block at its own size. Blocks go behind the paragraph, or ahead of a nested list, a
// paragraph left empty vanishes, and a picture without an attachment is dropped.
test.each([
  [
    `<p>a <img src="${icon}" style="width: 40px"> b <b><img src="${large}"></b> c <img src="${icon}"></p><p>d</p>`,
    '<p>a (icon) b <strong></strong> c </p>[large][icon]<p>d</p>',
  ],
  [`<h2>a<img src="${large}"></h2><p><img src="${large}"><br></p>`, '<h2>a</h2>[large][large]'],
  [
    `<ul><li>a <img src="${large}"> b <img src="${icon}" width="20"><img src="${icon}"> c<ul><li>d</li></ul></li></ul>`,
    '<ul><li>a  b (icon) c[large][icon]<ul><li>d</li></ul></li></ul>',
  ],
  [
    `a <img src="${large}"> b<table><tbody><tr><td>c <img src="${large}"> d</td></tr></tbody></table>`,
    'a  b[large]<table><tbody><tr><td>c  d[large]</td></tr></tbody></table>',
  ],
  ['<p>a<img src="data:image/png;base64,bWlzc2luZw=="></p>', '<p>a</p>'],
])(
  'Confluence: pictures higher than a line stand behind the text that holds them: %#',
  (html, expected) => {
    expect(placesIn(html)).toBe(expected);
  },
);

// The width of 1600 is cut to 760 in both forms. Only Cloud gets the layout and the original size,
// and no paragraph around the picture.
test.each([
  [
    true,
    '<ac:image ac:align="center" ac:layout="center" ac:original-width="1600" ac:original-height="400" ac:custom-width="true" ac:width="760" ac:alt="&lt;a&gt;"><ri:attachment ri:filename="large.png" /></ac:image>',
  ],
  [
    false,
    '<p><ac:image ac:width="760" ac:alt="&lt;a&gt;"><ri:attachment ri:filename="large.png" /></ac:image></p>',
  ],
])('Confluence: a wide picture fills the column (Cloud: %s)', (isCloud, expected) => {
  expect(storageFormat(`<p><img src="${large}" alt="<a>"></p>`, isCloud)).toBe(expected);
  // A width in the style wins over that of the column and is rounded: 300.4 gives 300.
  const narrower = storageFormat(`<p><img src="${large}" style="width: 300.4px"></p>`, isCloud);
  expect(narrower).toContain(' ac:width="300"');
});

test('SharePoint: titles show as typed, descriptions are sanitized, and embedded guides stay closed', () => {
  const html = pageHtml(guide, new Map([[2, 'https://a.example/2.png']]));
  const page = new DOMParser().parseFromString(html, 'text/html');
  // pageHtml receives no other guides, so an embedded one counts as a single step under the step's
  // own title, found or not. The unnumbered step has no bullet here.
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
  // The call stands in an onclick of the guide's description and in a script of the first step;
  // neither may survive.
  expect(html).not.toContain('run()');
});
