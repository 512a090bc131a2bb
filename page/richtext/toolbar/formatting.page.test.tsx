/*
 * Checks formatting in a browser from the user's side: lists, headings, quotations, colours,
 * links, undo and the keyboard. What would be stored is compared through the last reported HTML,
 * and what undo restores through the live DOM, since the two can differ while a list still sits
 * inside a paragraph. Many tests type a character after a command, because the place where it
 * lands shows whether the caret and the focus survived.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { openEditor } from '../testing/open-editor';

// The owner hands the value back after the first letter. If the editor parsed it again, the caret
// would be lost and `b` would not land behind `a`.
test('typing keeps the caret in a new list, whose HTML would change if parsed again', async () => {
  const editor = await openEditor('<p>one</p>');
  editor.caretAfter('on');
  await editor.press('Bulleted list');
  await userEvent.keyboard('ab');
  expect(editor.reported()).toContain('<ul><li>onabe</li></ul>');
});

// The first Enter opens an empty item and the second leaves the list. The stored form splits the
// paragraph around the list, so `after` gets a paragraph of its own, and the line break behind
// `two` stays where it was.
test('a new list and the text written after it are stored beside the paragraphs, not inside one', async () => {
  const editor = await openEditor('<p>one</p><p>two<br>three</p><p>four</p>');
  editor.caretAfter('three');
  await editor.press('Bulleted list');
  await userEvent.keyboard('{Enter}{Enter}after');
  const html = '<p>one</p><p>two<br></p><ul><li>three</li></ul><p>after</p><p>four</p>';
  expect(editor.reported()).toBe(html);
});

// The alignment has to survive both presses. Two undos, one for each press, then lead back to the
// starting DOM.
test('a list that is taken off again leaves the paragraph as it was', async () => {
  const html = '<p style="text-align: center;">one<br>two</p>';
  const editor = await openEditor(html);
  editor.caretAfter('two');
  await editor.press('Bulleted list');
  await editor.press('Bulleted list');
  expect(editor.reported()).toBe(html);
  await userEvent.keyboard('{Control>}zz{/Control}');
  expect(editor.element.innerHTML).toBe(html);
});

// The bar marks the caret. The rows cover places where it is easily lost when blocks are rebuilt:
// edges, split bold text, table cells, a picture without text behind it, and lines divided by
// `<br>` or line feeds.
test.each([
  ['the end of a line', '<p>a</p><p>bcd|</p><p>e</p>'],
  ['the middle of a word', '<p>a</p><p>b <b>c|d</b></p><p>e</p>'],
  ['the start of a table cell', '<table><tbody><tr><td>a</td><td>|bc</td></tr></tbody></table>'],
  ['the middle of a table cell', '<table><tbody><tr><td>a</td><td>bc|d</td></tr></tbody></table>'],
  ['the place after a picture', '<p>a</p><p>b<img alt="">|</p><p>c</p>'],
  ['a line of a paragraph', '<p>a<br>bc|d<br>e</p>'],
  ['code of one line', '<pre>ab|c</pre><p>d</p>'],
  ['a line of code', '<pre>a\nbc|d\ne</pre><p>f</p>'],
])('the next letter goes to %s after each change of the block', async (_place, html) => {
  const typed = new DOMParser().parseFromString(html.replace('|', '!'), 'text/html').body;
  // The commands change the blocks around the text but not the order of the letters, so the
  // letters alone are compared. Line feeds are dropped because code that becomes a list or
  // paragraphs loses them.
  const lettersOf = (element: Element) => element.textContent.replaceAll('\n', '');
  for (const name of ['Bulleted list', 'Numbered list', 'Quote', 'Code block', 'Heading 2']) {
    const editor = await openEditor(html);
    // The bar is loaded as real text, then selected and deleted. That leaves a caret even where
    // there is no other text to find it by.
    editor.select('|');
    await userEvent.keyboard('{Delete}');
    if (name === 'Heading 2') {
      await editor.screen.getByRole('button', { name: /^(Normal|Code)$/ }).click();
      await editor.screen.getByRole('menuitem', { name }).click();
    } else await editor.press(name);
    await userEvent.keyboard('!');
    // The name stands in both strings so that a failure tells which command caused it.
    expect(`${name}: ${lettersOf(editor.element)}`).toBe(`${name}: ${lettersOf(typed)}`);
    // Without this, the next round would find the label and the buttons of two editors.
    await editor.screen.unmount();
  }
});

// Some of these changes take several browser commands, such as leaving a list and then making a
// quotation, yet a single undo has to take all of them back.
test.each([
  ['Numbered list', '<pre>ab</pre>'],
  ['Code block', '<pre>x\nab\n\ny</pre>'],
  ['Bulleted list', '<pre>x\nab\ny</pre>'],
  ['Quote', '<ul><li>x</li><li>ab</li></ul>'],
])('%s is undone and redone at once, and typing goes on at the caret', async (name, html) => {
  const editor = await openEditor(html);
  editor.caretAfter('a');
  await editor.press(name);
  const changed = editor.element.innerHTML;
  await userEvent.keyboard('{Control>}z{/Control}');
  expect(editor.element.innerHTML).toBe(html);
  await userEvent.keyboard('{Control>}{Shift>}z{/Shift}{/Control}!');
  expect(editor.element.innerHTML).toBe(changed.replace('ab', 'a!b'));
  // The first undo removes the exclamation mark and the second the block change. The question mark
  // then shows that the caret is back between `a` and `b`.
  await userEvent.keyboard('{Control>}zz{/Control}?');
  expect(editor.element.innerHTML).toBe(html.replace('ab', 'a?b'));
});

test('normal text stays as it is when it is made normal', async () => {
  const html = '<p>a</p><p>b</p><ol><li>c</li><li>d</li></ol>';
  const editor = await openEditor(html);
  await userEvent.click(editor.element);
  await userEvent.keyboard('{Control>}a{/Control}');
  await editor.press('Normal');
  await editor.screen.getByRole('menuitem', { name: 'Normal' }).click();
  // Compared with the live DOM, because an editor in which nothing changes may have no HTML to
  // report.
  expect(editor.element.innerHTML).toBe(html);
});

const table = '<table><tbody><tr><td>1</td><td>2</td></tr></tbody></table>';

// A heading goes inside the list items, nested ones included, while normal text leaves items
// without a paragraph of their own. In the last row the heading around a list is taken away and
// the list stays.
test.each([
  ['Heading 2', `<h1>a</h1>${table}<h2>b</h2>`, `<h2>a</h2>${table}<h2>b</h2>`],
  [
    'Normal',
    `<h1>a</h1>${table}<ol><li>b</li><li>c</li></ol><h2>d</h2>`,
    `<p>a</p>${table}<ol><li>b</li><li>c</li></ol><p>d</p>`,
  ],
  [
    'Heading 2',
    '<ol><li>a <b>b</b></li><li><br></li><li><p>c</p><ul><li>d</li></ul></li></ol>',
    '<ol><li><h2>a <b>b</b></h2></li><li><h2><br></h2></li><li><h2>c</h2><ul><li><h2>d</h2></li></ul></li></ol>',
  ],
  ['Normal', '<h2><ol><li>a</li><li>b</li></ol></h2>', '<ol><li>a</li><li>b</li></ol>'],
])(
  '%s on everything keeps tables and lists, and is undone at once: %s',
  async (name, html, changed) => {
    const editor = await openEditor(html);
    await userEvent.click(editor.element);
    await userEvent.keyboard('{Control>}a{/Control}');
    await editor.screen.getByRole('button', { name: /^(Normal|Heading \d)$/ }).click();
    await editor.screen.getByRole('menuitem', { name }).click();
    expect(editor.reported()).toBe(changed);
    // One undo must restore all the blocks, although the command changed several of them.
    await userEvent.keyboard('{Control>}z{/Control}');
    expect(editor.element.innerHTML).toBe(html);
  },
);

// The lower item leaves first, which ends the ordered list above it; then the heading leaves as
// well. The nested list and the second paragraph stay with their items. As the whole HTML is
// compared, a single style attribute written by the browser to preserve the look would fail the
// test.
test('a heading that leaves its list takes no styles of the theme along', async () => {
  const editor = await openEditor(
    '<ol><li>a</li><li><h2>b</h2><ul><li>c</li></ul></li><li><blockquote>d</blockquote><p>e</p></li></ol>',
  );
  editor.caretAfter('d');
  await editor.press('Numbered list');
  editor.caretAfter('b');
  await editor.press('Numbered list');
  expect(editor.reported()).toBe(
    '<ol><li>a</li></ol><h2>b</h2><ul><li>c</li></ul><blockquote>d</blockquote><p>e</p>',
  );
});

test('a line that becomes a quotation leaves its paragraph', async () => {
  const editor = await openEditor('<p>one<br>two</p><p>three</p>');
  editor.caretAfter('two');
  await editor.press('Quote');
  expect(editor.reported()).toBe('<p>one<br></p><blockquote>two</blockquote><p>three</p>');
});

// When this is parsed, the list closes the paragraph before it, and the stray end tag makes
// another empty one. Both must go, whereas the paragraph with a `<br>` is a blank line and stays.
// Tidying up on opening does not count as a change.
test('a list that was stored inside a paragraph opens without the empty ones around it', async () => {
  const editor = await openEditor('<p>one</p><p><ul><li>two</li></ul></p><p><br></p>');
  expect(editor.element.innerHTML).toBe('<p>one</p><ul><li>two</li></ul><p><br></p>');
  expect(editor.onChange).not.toHaveBeenCalled();
});

// Typing into an empty editor must put even the first line into a paragraph. "Replace" is the
// owner's button: it sets a new value without going through `onChange`, and the error handler of
// the image in it has to be gone.
test('Enter makes paragraphs, and another value replaces the content, sanitized', async () => {
  const editor = await openEditor('');
  await userEvent.type(editor.element, 'a{Enter}b');
  expect(editor.reported()).toBe('<p>a</p><p>b</p>');
  await editor.press('Replace');
  expect(editor.element.innerHTML).toBe('<p>New</p><img>');
});

// When blocks are joined, the browser may wrap the moved text in a styled element to keep its
// look.
test('joining paragraphs writes no styles of the theme into the text', async () => {
  const editor = await openEditor('<p>one</p><p>two</p>');
  editor.caretAfter('one');
  await userEvent.keyboard('{Delete}');
  expect(editor.reported()).toBe('<p>onetwo</p>');
});

// Text styles apply to the selected word only, but the block commands take the whole paragraph.
// The second press works on the selection that the first one left.
test.each([
  ['Bold', '<p>one <b>two</b></p>'],
  ['Strikethrough', '<p>one <strike>two</strike></p>'],
  ['Quote', '<blockquote>one two</blockquote>'],
  ['Code block', '<pre>one two</pre>'],
])('%s is set, shown as active and taken off again', async (name, html) => {
  const editor = await openEditor('<p>one two</p>');
  editor.select('two');
  await editor.press(name);
  expect(editor.reported()).toBe(html);
  await expect.element(editor.screen.getByRole('button', { name, pressed: true })).toBeVisible();
  await editor.press(name);
  expect(editor.reported()).toBe('<p>one two</p>');
});

test('the style list sets a heading and gives the focus back', async () => {
  const editor = await openEditor('<p>one</p><p>two</p>');
  editor.caretAfter('one');
  await editor.press('Normal');
  await editor.screen.getByRole('menuitem', { name: 'Heading 2' }).click();
  await userEvent.keyboard('!');
  expect(editor.reported()).toBe('<h2>one!</h2><p>two</p>');
  await expect.element(editor.screen.getByRole('button', { name: 'Heading 2' })).toBeVisible();
});

// A colour input sends an event for each colour tried while it is open. The mouse press happens
// while `two` is still selected; after that the selection is cleared before each colour, so the
// text must have been remembered. The second colour replaces the first, which leaves one `<font>`
// element.
test('every colour of one choice goes to the same text', async () => {
  const editor = await openEditor('<p>one two three</p>');
  editor.select('two');
  const chooser = editor.screen.getByLabelText('Text color').element() as HTMLInputElement;
  chooser.dispatchEvent(new MouseEvent('mousedown', { bubbles: true }));
  for (const color of ['#ff0000', '#00ff00']) {
    getSelection()?.removeAllRanges();
    chooser.value = color;
    chooser.dispatchEvent(new Event('input', { bubbles: true }));
  }
  expect(editor.reported()).toBe('<p>one <font color="#00ff00">two</font> three</p>');
});

// The button does three things: without a selection or a link it shows a hint, with selected text
// it opens the dialog, and inside a link it removes the link but keeps the text. Typing `/a` at
// the end of the field gives the full address, so the field starts out with the selected one.
test('a link is made from the selection, and removed at a bare caret', async () => {
  const editor = await openEditor('<p>see example.org now</p>');
  editor.caretAfter('see');
  await editor.press('Insert link');
  await expect.element(editor.screen.getByRole('status')).toHaveTextContent('Please select text');

  editor.select('example.org');
  await editor.press('Insert link');
  await userEvent.keyboard('{End}/a{Enter}');
  expect(editor.reported()).toBe('<p>see <a href="https://example.org/a">example.org</a> now</p>');

  editor.caretAfter('exam');
  await editor.press('Insert link');
  expect(editor.reported()).toBe('<p>see example.org now</p>');
});

test('Escape closes the link dialog or a menu first, and only then cancels', async () => {
  const editor = await openEditor('<p>one</p>');
  editor.select('one');
  await editor.press('Insert link');
  await userEvent.keyboard('{Enter}');
  await expect.element(editor.screen.getByRole('dialog')).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await expect.element(editor.screen.getByRole('dialog')).not.toBeInTheDocument();

  await userEvent.click(editor.element, { button: 'right' });
  await expect.element(editor.screen.getByRole('menu')).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await expect.element(editor.screen.getByRole('menu')).not.toBeInTheDocument();
  // Checked after both have closed, so an Escape that reached the editor in either case would be
  // caught here.
  expect(editor.onCancel).not.toHaveBeenCalled();

  await userEvent.keyboard('{Escape}');
  expect(editor.onCancel).toHaveBeenCalledOnce();
  expect(editor.onChange).not.toHaveBeenCalled();
});

test('the buttons are reached by Tab, and Enter on one changes the text at the caret', async () => {
  const editor = await openEditor('<p>one</p>');
  editor.caretAfter('on');
  // Shift and Tab go backwards from the text, so the last toolbar button comes first.
  const titles = ['Voice Dictation', 'Generate with AI', 'Remove format', 'Numbered list'];
  for (const name of titles) {
    await userEvent.keyboard('{Shift>}{Tab}{/Shift}');
    await expect.element(editor.screen.getByRole('button', { name })).toHaveFocus();
  }
  // Enter presses the button that has the focus, and the exclamation mark shows that the focus
  // went back to the caret after `on`.
  await userEvent.keyboard('{Enter}!');
  expect(editor.reported()).toBe('<ol><li>on!e</li></ol>');
});
