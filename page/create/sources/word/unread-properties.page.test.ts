import JSZip from 'jszip';
import { expect, test } from 'vitest';
import { wordTasks } from './tasks';

const styles = `
  <w:style w:type="character" w:styleId="Child"><w:basedOn w:val="Secret"/></w:style>
  <w:style w:type="character" w:styleId="Secret"><w:rPr><w:vanish/></w:rPr></w:style>
  <w:style w:type="character" w:styleId="Circle"><w:basedOn w:val="Circle"/></w:style>
  <w:style w:type="paragraph" w:styleId="z-TopofForm"><w:rPr><w:vanish/></w:rPr></w:style>`;

const restart = (level: number, start: number) =>
  `<w:lvlOverride w:ilvl="${level}"><w:startOverride w:val="${start}"/></w:lvlOverride>`;
const numbering = `
  <w:abstractNum w:abstractNumId="0">
    <w:lvl w:ilvl="0" w:tplc="0409000F"><w:start w:val="1"/><w:numFmt w:val="decimal"/></w:lvl>
    <w:lvl w:ilvl="1" w:tplc="04090019"><w:start w:val="1"/></w:lvl>
  </w:abstractNum>
  <w:abstractNum w:abstractNumId="1"><w:lvl w:ilvl="0"><w:start w:val="5"/></w:lvl></w:abstractNum>
  <w:abstractNum w:abstractNumId="2">
    <w:lvl w:ilvl="0"><w:start w:val="1"/><w:pStyle w:val="ListNumber"/></w:lvl>
  </w:abstractNum>
  <w:num w:numId="1"><w:abstractNumId w:val="0"/></w:num>
  <w:num w:numId="2"><w:abstractNumId w:val="0"/></w:num>
  <w:num w:numId="3"><w:abstractNumId w:val="0"/>${restart(0, 1)}${restart(1, 1)}</w:num>
  <w:num w:numId="4"><w:abstractNumId w:val="0"/>${restart(1, 4)}</w:num>
  <w:num w:numId="5"><w:abstractNumId w:val="1"/></w:num>`;

/** Converts a document whose styles and lists are those above. */
async function htmlOf(body: string, footnotes = ''): Promise<string> {
  const namespace = 'xmlns:w="http://schemas.openxmlformats.org/wordprocessingml/2006/main"';
  const parts = { document: `<w:body>${body}</w:body>`, styles, numbering, footnotes };
  const zip = new JSZip();
  for (const [name, content] of Object.entries(parts))
    zip.file(`word/${name}.xml`, `<w:${name} ${namespace}>${content}</w:${name}>`);
  const file = await zip.generateAsync({ type: 'blob' });
  return (await wordTasks.toHtml({ file, missingPicture: '' })) ?? '';
}

const run = (text: string, properties = '') =>
  `<w:r><w:rPr>${properties}</w:rPr><w:t>${text}</w:t></w:r>`;
const paragraph = (content: string, properties = '') =>
  `<w:p><w:pPr>${properties}</w:pPr>${content}</w:p>`;

const shown = run('shown');
const secret = '<w:rStyle w:val="Secret"/>';
const topOfForm = '<w:pStyle w:val="z-TopofForm"/>';

test.each([
  ['itself, in another spelling', run('hidden', `<w:vanish w:val='on' ></w:vanish>`) + shown],
  ['itself, and highlighted', run('hidden', '<w:highlight w:val="red"/><w:vanish/>') + shown],
  ['by its style', run('hidden', secret) + shown],
  ['by the base of its style', run('hidden', '<w:rStyle w:val="Child"/>') + shown],
  ['by its style only', run('shown', `${secret}<w:vanish w:val="0"/>`)],
  ['nowhere', run('shown', '<w:rStyle w:val="Circle"/><w:highlight w:val="red"/>')],
])('text that is hidden %s', async (_where, content) => {
  expect(await htmlOf(paragraph(content))).toBe('<p>shown</p>');
});

test('nothing stays of a hidden paragraph, and hidden text of a footnote is left out', async () => {
  const bookmark = '<w:bookmarkStart w:id="0" w:name="_Toc1"/>';
  const body =
    paragraph(bookmark + run('hidden', '<w:vanish/>')) +
    paragraph(run('hidden'), topOfForm) +
    paragraph('<w:r><w:footnoteReference w:id="2"/></w:r>');
  const note = `<w:footnote w:id="2">${paragraph(run('hidden', '<w:vanish/>') + shown)}</w:footnote>`;
  const html = await htmlOf(body, note);
  expect(html).not.toContain('hidden');
  expect(html).toContain('shown');
  expect(html).toMatch(/^<p><sup>/);
});

/** Each item's text is the number that it has in Word. Its list and level follow. */
test.each([
  ['lists of one definition', '1 - 2/2 - 3'],
  ['a list that starts anew', '1 - 2 - 1/3 - 2/3 - 3/3'],
  ['levels', '1 1/1/1 - 2/1/1 2 1/1/1 - 2/1/1 - 3'],
  ['a list of which one level starts anew', '1 2/4 4/4/1 - 5/4/1 - 3/4'],
  ['a list between that starts with 5', '1 - 5/5 - 2 - 6/5'],
  ['a list of a style', '1/ListNumber - 1 - 2/ListNumber'],
])('the numbers of %s', async (_name, items) => {
  const body = items.split(' ').map((item) => {
    const [text = '', list = '1', level = 0] = item.split('/');
    if (text === '-') return paragraph(shown);
    const number = `<w:numPr><w:ilvl w:val="${level}"/><w:numId w:val="${list}"/></w:numPr>`;
    return paragraph(run(text), /^\d/.test(list) ? number : `<w:pStyle w:val="${list}"/>`);
  });
  const page = new DOMParser().parseFromString(await htmlOf(body.join('')), 'text/html');
  const numbered = Array.from(page.querySelectorAll('ol > li'), (item) => {
    const { start, children } = item.parentElement as HTMLOListElement;
    return { text: item.firstChild?.textContent, number: `${start + [...children].indexOf(item)}` };
  });
  expect(numbered).toHaveLength(items.split(' ').filter((item) => item !== '-').length);
  for (const { text, number } of numbered) expect(number).toBe(text);
});
