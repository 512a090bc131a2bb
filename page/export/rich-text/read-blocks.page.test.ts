/*
 * Feeds small pieces of HTML to `readBlocks` and checks the blocks that come back. For the table
 * of cases, `outline` turns each block into one short string, with `cellOutline` doing the same
 * for table cells, so a whole result reads as a list of lines. That notation leaves out colours,
 * marks and links, so the last test compares complete objects instead.
 */
import { expect, test } from 'vitest';
import type { Block, TableCell } from './blocks';
import { readBlocks } from './read-blocks';

function outline(block: Block): string {
  if (block.kind === 'table')
    return block.rows.map((row) => row.map(cellOutline).join('|')).join('/');
  if (block.kind !== 'paragraph') return block.kind === 'rule' ? '---' : `pre ${block.text}`;
  const { listItem: item, headingLevel = 0, isQuote } = block;
  // Without an item this yields '-' too, but the next line uses the marker only where there is an
  // item.
  const marker = item?.type === 'ol' ? `${item.counter}.` : '-';
  // Two blanks stand for each list level, and '+' replaces the marker where an item goes on after
  // a nested block, as in '1. a', '  - b', '+ c'.
  const prefix = item ? `${'  '.repeat(item.level)}${item.isContinuation ? '+' : marker} ` : '';
  const text = block.runs.map((run) => (run.kind === 'text' ? run.text : `[${run.kind}]`)).join('');
  return `${isQuote ? '>' : ''}${'#'.repeat(headingLevel)}${prefix}${text}`;
}

/**
 * Each '<' is one more column that the cell covers, so a cell of span 2 holding "e" reads '<e'. An
 * empty cell of span 1 gives an empty string, and '+' is any run that is not text, such as the
 * break between two paragraphs.
 */
function cellOutline({ runs, span }: TableCell): string {
  return '<'.repeat(span - 1) + runs.map((run) => (run.kind === 'text' ? run.text : '+')).join('');
}

// In the case with `rowspan=2` the widest row has three cells. The second row starts with an empty
// cell below "a", and its `colspan=9` is cut to the two columns that are left, hence '|<d'.
test.each([
  ['a<b>b</b><p>c</p><p> </p><hr>d<br>e', ['ab', 'c', '---', 'd[break]e']],
  ['<div>a<div>b</div><h2>c</h2>d</div><h4>e</h4>', ['a', 'b', '##c', 'd', 'e']],
  ['<blockquote><p>a</p><p>b</p></blockquote>', ['>a', '>b']],
  ['<ol><li>a<ul><li>b</li></ul>c</li><li><h1>d</h1></li></ol>', ['1. a', '  - b', '+ c', '2. d']],
  ['<ol><li>a</li><ol><li>b</li></ol><li>c</li></ol>', ['1. a', '  1. b', '2. c']],
  [
    '<table><caption>a</caption><tr><th>b<th><p>c</p><p>d</p></tr><tr><td>e</td></tr></table>',
    ['a', 'b|c+d/e|'],
  ],
  [
    '<table><tr><td rowspan=2>a<td>b<td>c<tr><td colspan=9>d<tr><td colspan=2>e<td>f</table>',
    ['a|b|c/|<d/<e|f'],
  ],
  ['<table><tr><td>\n<p>a</p>\n</td>\n<td><img src="b"></td></tr></table>', ['a [image]']],
  ['<ul><li><table><tr><td>a<td>b<tr><td>c</table></li></ul>', ['- a b', '+ c']],
  ['<pre>a<br><b>b</b>\n</pre>', ['pre a\nb']],
  ['<pre><div>a</div><br><div> <b>b</b><br></div><p>c</p>d</pre>', ['pre a\n\n b\nc\nd']],
  ['<pre><ul><li>a</li></ul><ul><li>b</li></ul><img src="c"></pre>', ['pre a\nb', '[image]']],
  [
    '<pre>a<table><colgroup><col></colgroup><tr><td>b</td><td>c</td></tr></table></pre>',
    ['pre a\nb\tc'],
  ],
  ['<ol start="3"><li>a</li></ol>', ['3. a']],
  ['<p><img src="data:image/png;base64,AA"><img></p><script>run()</script>', ['[image]']],
])('%s', (html, expected) => {
  expect(readBlocks(html).map(outline)).toEqual(expected);
});

test('styles are inherited, and a link that runs script is no link', () => {
  // The colour of a `font` element is kept as written, while one from a `style` attribute comes
  // back as the browser serializes it: `#0f0` becomes `rgb(0, 255, 0)`.
  const html =
    '<font color="#ff0000"><span style="font-weight: bolder; text-decoration: line-through">a</span><a href="https://example.org">b</a></font>' +
    '<span style="color:#0f0"><strike>c</strike></span><a href="javascript:run()">d</a>';
  expect(readBlocks(html)).toEqual([
    {
      kind: 'paragraph',
      runs: [
        { kind: 'text', text: 'a', color: '#ff0000', isBold: true, isStrike: true },
        { kind: 'text', text: 'b', color: '#ff0000', link: 'https://example.org' },
        { kind: 'text', text: 'c', color: 'rgb(0, 255, 0)', isStrike: true },
        { kind: 'text', text: 'd' },
      ],
    },
  ]);
});
