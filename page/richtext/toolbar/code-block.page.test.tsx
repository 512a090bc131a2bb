/*
 * Checks in a browser how code blocks are made, left and turned into other blocks. The tests open
 * an editor with some HTML, place the selection by text, press a toolbar button or type, and
 * compare the HTML last reported. Selected text that runs over a block edge is written with two
 * newlines, because the text map adds one where a block ends and one where the next begins.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { openEditor } from '../testing/open-editor';

/**
 * Lines of code may be reported with `<br>` or with line feeds, and the tests accept either. The
 * default covers an editor that has reported nothing yet.
 */
const lines = (html = '') => html.replaceAll('<br>', '\n');

test.each([
  [
    'list items',
    '<ul><li>a</li><li>b</li><li>c</li><li>d</li></ul>',
    'b\n\nc',
    '<ul><li>a</li></ul><pre>b\nc</pre><ul><li>d</li></ul>',
  ],
  [
    'a nested item',
    '<ol><li>a<ul><li>b</li></ul></li></ol>',
    'b',
    '<ol><li>a</li></ol><pre>b</pre>',
  ],
  [
    'paragraphs in a wrapper',
    '<div><p><b>a</b></p><p>b</p></div><p>c</p>',
    'a\n\nb',
    '<div><pre><b>a\n</b>b</pre></div><p>c</p>',
  ],
  [
    'code among paragraphs',
    '<p>x</p><pre>a</pre><p>b</p><pre>c</pre>',
    'x\n\na\n\nb\n\nc',
    '<pre>x\na\nb\nc</pre>',
  ],
])('%s become one code block', async (_what, html, chosen, expected) => {
  const editor = await openEditor(html);
  editor.select(chosen);
  await editor.press('Code block');
  expect(lines(editor.reported())).toBe(expected);
});

// One `<br>` and two line feeds make four lines. The bold text that runs over the first break is
// closed and opened again, and the empty third line gets a `<br>` so that it keeps its height.
test('the code button turns the whole block back into paragraphs', async () => {
  const editor = await openEditor(
    '<p>x</p><pre>a <b>b<br>c</b>\n\n<a href="https://example.org/">d</a></pre><p>y</p>',
  );
  editor.caretAfter('c');
  await editor.press('Code block');
  expect(editor.reported()).toBe(
    '<p>x</p><p>a <b>b</b></p><p><b>c</b></p><p><br></p><p><a href="https://example.org/">d</a></p><p>y</p>',
  );
});

test.each([
  ['<div><p>a</p><pre>b\nc</pre></div>', '<p>a</p><p>b</p><p>c</p>'],
  ['<h1>a</h1><pre>b</pre>', '<p>a<br>b</p>'],
])('everything becomes normal text, with code among it: %s', async (html, normal) => {
  const editor = await openEditor(html);
  await userEvent.click(editor.element);
  await userEvent.keyboard('{Control>}a{/Control}');
  // The button of the style menu is named after the block at the selection, which differs between
  // the two rows.
  await editor.screen.getByRole('button', { name: /^(Normal|Heading 1)$/ }).click();
  await editor.screen.getByRole('menuitem', { name: 'Normal' }).click();
  expect(editor.reported()).toBe(normal);
});

test('a list is made of the lines of a code block', async () => {
  const editor = await openEditor('<pre>a\nb</pre>');
  editor.caretAfter('a');
  await editor.press('Bulleted list');
  expect(editor.reported()).toBe('<ul><li>a</li><li>b</li></ul>');
});

// Enter leaves the caret on an empty last line, where a block button starts a new block below
// instead of converting the code. In the first row code is already active, so the button asks for
// a normal paragraph.
test.each([
  ['Code block', '<p>go on</p>'],
  ['Bulleted list', '<ul><li>go on</li></ul>'],
  ['Numbered list', '<ol><li>go on</li></ol>'],
  ['Quote', '<blockquote>go on</blockquote>'],
])('after Enter in code, %s goes on below it', async (name, below) => {
  const editor = await openEditor('<p>x</p>');
  editor.caretAfter('x');
  await userEvent.keyboard('{Enter}');
  await editor.press('Code block');
  await userEvent.keyboard('npm start{Enter}');
  await editor.press(name);
  await userEvent.keyboard('go on');
  expect(lines(editor.reported())).toBe(`<p>x</p><pre>npm start\n</pre>${below}`);
});

// The typed letter would replace the lines if they were still selected. Its place after `b` shows
// that the caret came back.
test('a quotation of several lines of code is stored as one, and nothing of it is selected', async () => {
  const editor = await openEditor('<pre>a\nb\nc</pre><p>z</p>');
  editor.caretAfter('b');
  await editor.press('Quote');
  await userEvent.keyboard('!');
  expect(lines(editor.reported())).toBe('<blockquote>a\nb!\nc</blockquote><p>z</p>');
});

// The three line feeds end three lines: `a` and two empty ones. Nothing follows the last line
// feed, so there is no fourth paragraph.
test('empty lines at the end of a code block become paragraphs too, and what follows it stays', async () => {
  const editor = await openEditor('<pre>a\n\n\n</pre><p>z</p>');
  editor.caretAfter('a');
  await editor.press('Code block');
  expect(editor.reported()).toBe('<p>a</p><p><br></p><p><br></p><p>z</p>');
});

test('a list of everything includes each line of the code in it', async () => {
  const editor = await openEditor('<p>a</p><pre>b\nc</pre><p>d</p>');
  await userEvent.click(editor.element);
  await userEvent.keyboard('{Control>}a{/Control}');
  await editor.press('Numbered list');
  expect(editor.reported()).toBe('<ol><li>a</li><li>b</li><li>c</li><li>d</li></ol>');
});

// The Enter after `b` opens an empty last line, and the next one leaves the block. After `a` there
// is still code behind the caret, so two Enters just add two line feeds to the one already there.
test('a second Enter at the end goes on below the code block, and an empty line within it stays', async () => {
  const editor = await openEditor('<pre>a</pre><p>z</p>');
  editor.caretAfter('a');
  await userEvent.keyboard('{Enter}b{Enter}{Enter}c{Enter}d');
  expect(lines(editor.reported())).toBe('<pre>a\nb\n</pre><p>c</p><p>d</p><p>z</p>');
  editor.caretAfter('a');
  await userEvent.keyboard('{Enter}{Enter}');
  expect(lines(editor.reported())).toContain('<pre>a\n\n\nb\n</pre>');
});

test('what is pasted into code becomes lines of it', async () => {
  const editor = await openEditor('<pre>a</pre><p>z</p>');
  editor.caretAfter('a');
  const clipboardData = new DataTransfer();
  const html =
    '<div style="white-space: pre; border: 1px solid red"><div><span style="color: rgb(255, 0, 0)">b</span>;</div><br><div>  <b>c</b></div></div>';
  clipboardData.setData('text/html', html);
  // A dispatched paste event makes the browser insert nothing by itself, so the result comes from
  // the editor's own handler.
  editor.element.dispatchEvent(
    new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }),
  );
  expect(lines(editor.reported())).toBe(
    '<pre>a<font color="#ff0000">b</font>;\n\n  <b>c</b></pre><p>z</p>',
  );
});
