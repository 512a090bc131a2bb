/*
 * Drives a mounted editor in a real browser and compares the HTML it reports with what should be
 * stored. The first tests dispatch paste and drag events with a `DataTransfer` made by hand, so
 * they leave the system clipboard alone. The later ones cut, copy and paste through `userEvent`,
 * and therefore depend on the clipboard's contents and on the order of their steps. Usually a test
 * opens an editor from HTML, places the caret or a selection, sends the input and reads
 * `reported()`, at times again after undoing.
 */
import { expect, test, vi } from 'vitest';
import { cdp, page, userEvent } from 'vitest/browser';
import { imageFile, imageHtml, openEditor, transferOf } from '../testing/open-editor';

/**
 * An event that a script dispatches has no default action, so whatever arrives in the text was put
 * there by the editor's own handler. It has to bubble to reach handlers on ancestors.
 */
function paste(target: Element, clipboardData: DataTransfer) {
  target.dispatchEvent(
    new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }),
  );
}

/**
 * Without a `point` the event lies at 0, 0. Drops pass one because the drop handler looks up the
 * caret under `clientX` and `clientY`.
 */
function drag(target: Element, type: string, dataTransfer: DataTransfer, point = {}) {
  target.dispatchEvent(
    new DragEvent(type, { ...point, dataTransfer, bubbles: true, cancelable: true }),
  );
}

// The yellow background was in the text before and has to survive, while the black ones arrive
// with the paste and have to go. The word "plain" would show up if the text version were taken
// instead of the HTML.
test('pasted HTML keeps its colours, and loses backgrounds, ids and active content', async () => {
  const editor = await openEditor('<p><span style="background-color: yellow;">kept</span></p>');
  editor.caretAfter('kept');
  const html = `<html><head><title>Head</title><style>p { color: blue }</style></head><body>
    <h2 id="step-1" style="position: fixed; color: red; background: black">Title</h2>
    <table><tr><td bgcolor="black" style="background-color: black">cell</td></tr></table>
    <script>fail()</script><img src="x:" onerror="fail()"></body></html>`;
  paste(editor.element, transferOf({ 'text/html': html, 'text/plain': 'plain' }));
  // `<td>cell` matches only if the cell has lost both its `bgcolor` and its `style`. The `s` flag
  // lets the pattern run across line breaks.
  expect(editor.reported()).toMatch(/yellow.*kept.*color: red.*Title.*<td>cell/s);
  expect(editor.reported()).not.toMatch(/Head|blue|step-1|fixed|black|fail|plain/);
});

// Colours chosen for a dark background vanish along with it. The first pattern rejects `#d4d4d4`
// and `#dcdcaa` through `#d`, but demands `#569cd6`, which can be read on either. Silver stays in
// the last case, because its background was light to begin with.
test.each([
  [
    'a code editor',
    '<div style="color: #d4d4d4; background-color: #1e1e1e"><span style="color: #569cd6">if</span> <span style="color: #dcdcaa">a</span></div>',
    /^(?!.*#d).*#569cd6/,
  ],
  [
    'the head of a table',
    '<table><tr><td bgcolor="#1f4e79"><p style="background: transparent"><font color="#ffffff">a</font><span style="color: white">b</span></table>',
    /^(?!.*(white|#fff))/,
  ],
  ['light paper', '<p style="background: white"><span style="color: silver">a</span>', /silver/],
])('text from %s is legible without its background', async (_source, html, stored) => {
  const editor = await openEditor('');
  editor.element.focus();
  paste(editor.element, transferOf({ 'text/html': html }));
  expect(editor.reported()).toMatch(stored);
});

// Near-black colours count as the default and are dropped, so that the text follows the theme.
// Black inside a red paragraph must stay, since "b" would otherwise turn red.
test.each([
  [
    'a web page',
    '<p style="color: rgb(32, 33, 34)">a <span style="color: rgba(0, 0, 0, 0.87)">b</span></p>',
    [],
  ],
  [
    'a word processor',
    '<p><font color="#000000">a</font> <span style="color: windowtext">b</span></p>',
    [],
  ],
  [
    'a red paragraph',
    '<p style="color: rgb(200, 0, 0)">a <span style="color: black">b</span></p>',
    ['rgb(200, 0, 0)', 'black'],
  ],
  ['a navy heading', '<h2><font color="#000080">a</font></h2>', ['#000080']],
])('the default text colour of %s is not stored, others are', async (_source, html, colors) => {
  const editor = await openEditor('<p><br></p>');
  editor.element.focus();
  paste(editor.element, transferOf({ 'text/html': html }));
  // Finds colours in styles as well as in `font` elements: both `color: black` and
  // `color="#000080"` yield the bare value.
  const stored = editor.reported()?.matchAll(/color(?:: |=")([^;"]+)/g) ?? [];
  expect(Array.from(stored, ([, color]) => color)).toEqual(colors);
});

// The expected HTML is written without `tbody`, `tr`, `td` and `div`, which the assertion strips.
// In a paragraph or a list item, "b" gets a paragraph below the table. Inside a table cell it
// stays within the pasted table, and code takes over only the text, giving `a1b`.
test.each([
  ['a paragraph', '<p>a</p>', '<p>a</p><table>1</table><p>b</p>'],
  ['a list', '<ul><li>a</li></ul>', '<ul><li>a<table>1</table><p>b</p></li></ul>'],
  ['a table cell', '<table><tr><td>a</td></tr></table>', '<table>a<table>1b</table></table>'],
  ['code', '<pre>a</pre>', '<pre>a1b</pre>'],
])('after a table pasted into %s, typing goes on below it', async (_place, html, stored) => {
  const editor = await openEditor(html);
  editor.caretAfter('a');
  // The line break behind the table must not be stored as a blank or a line, which the exact
  // comparison below would reveal.
  const table = '<div><table><tbody><tr><td>1</td></tr></tbody></table>\n</div>';
  paste(editor.element, transferOf({ 'text/html': table }));
  await userEvent.keyboard('b');
  expect(editor.reported()?.replaceAll(/<\/?(tbody|tr|td|div)>/g, '')).toBe(stored);
});

// A single pasted paragraph joins the line at the caret instead of splitting it. Its colour has to
// move from the `p` to an inline element, which is a `font` in code and a `span` elsewhere.
test.each(['li', 'td', 'pre'])('what is pasted into the line of a %s continues it', async (tag) => {
  const outer = { li: 'ul', td: 'table', pre: 'div' }[tag];
  const red =
    tag === 'pre'
      ? '<font color="#ff0000">two</font>'
      : '<span style="color: rgb(255, 0, 0);">two</span>';
  for (const [pasted, stored] of [
    ['<p>two </p>', 'two '],
    ['<p style="color: rgb(255, 0, 0);">two</p>', red],
    ['<span style="color: rgb(255, 0, 0);">two</span>', red],
  ]) {
    const editor = await openEditor(`<${outer}><${tag}>one three</${tag}></${outer}>`);
    editor.caretAfter('one ');
    // The line breaks around the fragment markers belong to the clipboard format, and must not end
    // up as blanks between "one " and the pasted text.
    const html = `<body>\n<!--StartFragment-->${pasted}<!--EndFragment-->\n</body>`;
    paste(editor.element, transferOf({ 'text/html': html }));
    expect(editor.reported()).toContain(`<${tag}>one ${stored}three</${tag}>`);
    // The loop opens three editors within one test, so each is closed before the next one is
    // mounted.
    await editor.screen.unmount();
  }
});

// The three tables differ in why they are wide: an address of 210 characters without a blank,
// which has to wrap; a width of 50px that is too small for five columns; and 45 columns at a width
// of 5000.
test('a narrow column keeps its words whole, and only a table wider than the text scrolls', async () => {
  const text = '<td>words of the other column </td>'.repeat(5);
  const address = `<td><a href="https://example.org/">${'example'.repeat(30)}</a></td>`;
  const editor = await openEditor(
    `<table><tr><td>Configuration</td>${text}${address}</tr></table><table style="width: 50px"><tr>${text}</tr></table><table width="5000"><tr>${text.repeat(9)}</tr></table>`,
  );
  editor.select('Configuration');
  // A range has one box for each line it touches, so a single box means that the word was not
  // broken.
  expect(getSelection()?.getRangeAt(0).getClientRects()).toHaveLength(1);
  // The browser clamps `scrollLeft` to what can be scrolled, so it reads 0 again if the table has
  // no overflow.
  const isScrolled = Array.from(editor.element.querySelectorAll('table'), (table) => {
    table.scrollLeft = 50;
    return table.scrollLeft > 0;
  });
  expect(isScrolled).toEqual([false, false, true]);
});

// The break between `</b>` and "two" separates words and becomes one blank. Those at the start of
// the heading and between blocks disappear, and the one in `pre` is kept with its indentation.
test("the line breaks in a word processor's HTML source leave no blanks, except in code", async () => {
  const editor = await openEditor('<p><br></p>');
  editor.element.focus();
  const html =
    '<body><h1>\nTitle</h1>\n<p><b>one</b>\ntwo</p>\n<pre>a\n  b</pre>\n<ul>\n\t<li>c\n</ul>\n</body>';
  paste(editor.element, transferOf({ 'text/html': html }));
  expect(editor.reported()).toBe(
    '<h1>Title</h1><p><b>one</b> two</p><pre>a\n  b</pre><ul><li>c</li></ul>',
  );
});

// In the second case `b` is not bold, as its style says normal, and the link's underline is
// dropped because links have one anyway. In the third, one `b` spans the whole paragraph around
// the `i`, but the heading gets none, being bold already.
test.each([
  [
    'a web page',
    '<strong style="font-weight: bolder;">a</strong> <span style="font-weight: 700; font-style: italic">b</span>',
    '<b>a</b> <b><i>b</i></b>',
  ],
  [
    'a web document',
    '<b style="font-weight: normal;"><span style="font-weight: 400; text-decoration: underline line-through">a</span><a href="https://example.org/"><span style="text-decoration: underline">b</span></a></b>',
    '<u><strike>a</strike></u><a href="https://example.org/">b</a>',
  ],
  [
    'a styled block',
    '<div style="font-weight: bold; border: 1px solid red"><p>a <em>b</em></p><h2>c</h2></div>',
    '<p><b>a <i>b</i></b></p><h2>c</h2>',
  ],
])('marked text from %s is stored as the toolbar makes it', async (_source, html, stored) => {
  const editor = await openEditor('');
  editor.element.focus();
  paste(editor.element, transferOf({ 'text/html': html }));
  // Leftover `div` and `span` wrappers are ignored here; only the marking elements and their
  // nesting count.
  expect(editor.reported()?.replaceAll(/<\/?(div|span)>/g, '')).toMatch(stored);
});

test('lists from Word are real ones, also when a picture parts them', async () => {
  const editor = await openEditor('');
  editor.element.focus();
  // Builds a list paragraph as Word writes it: the level is in `mso-list`, and the marker is typed
  // text inside a span marked `Ignore`. The unquoted attributes and conditional comments are part
  // of that format.
  const item = (text: string, marker: string, level = 1) => `
    <p class=MsoListParagraph style='margin-left:36.0pt;text-indent:-18.0pt;mso-list:l0 level${level} lfo1'><!--[if !supportLists]--><span
    style='font-family:Symbol'><span style='mso-list:Ignore'>${marker}<span style='font:7.0pt "Times New Roman"'>&nbsp;&nbsp;
    </span></span></span><!--[endif]-->${text}<o:p></o:p></p>`;
  // "o" has no full stop or bracket behind it, so it is a bullet and opens a `ul` at level 2
  // inside the item "a". "2." closes that and continues the first list. After the paragraph "d",
  // "3." starts a new `ol` with `start="3"`, and "·" at the same level needs a `ul` of its own.
  const html =
    item('<b>a</b>', '1.') +
    item('b', 'o', 2) +
    item('c', '2.') +
    '<p class=MsoNormal>d</p>' +
    item('e', '3.') +
    item('f', '·');
  paste(
    editor.element,
    transferOf({ 'text/html': `<html><body lang=EN-US>${html}</body></html>` }),
  );
  expect(editor.reported()).toBe(
    '<ol><li><b>a</b><ul><li>b</li></ul></li><li>c</li></ol><p>d</p><ol start="3"><li>e</li></ol><ul><li>f</li></ul>',
  );
});

// When lines are joined across a quotation's border, the browser tends to write the computed look
// into `style` attributes. Delete behind "a" pulls "b" up, the paste goes between the two, and
// Delete behind "b" pulls up "c".
test('lines that move into a quotation or out of it take no colours of the theme along', async () => {
  const editor = await openEditor(
    '<blockquote>a</blockquote><p>b</p><blockquote>c</blockquote><p>d</p>',
  );
  editor.caretAfter('a');
  await userEvent.keyboard('{Delete}');
  paste(editor.element, transferOf({ 'text/html': '<p>1</p><p>2</p>' }));
  editor.caretAfter('b');
  await userEvent.keyboard('{Delete}');
  expect(editor.reported()).not.toContain('style');
  expect(editor.element).toHaveTextContent('a12bcd');
});

test('plain text is pasted as text, and an image alone not at all', async () => {
  const editor = await openEditor('<p>one two</p>');
  editor.select('two');
  // The refused paste must also leave the selection alone, since the next one has to replace
  // "two".
  paste(editor.element, transferOf({}, imageFile));
  expect(editor.onChange).not.toHaveBeenCalled();
  paste(editor.element, transferOf({ 'text/plain': '<b>' }));
  expect(editor.reported()).toBe('<p>one &lt;b&gt;</p>');
});

// In the last case the deletion joins the paragraphs to "adef". The target is found again by its
// distance to the end of the text, one character, so "b" and "c" land in front of "f" with the
// paragraph break between them.
test.each([
  ['forwards', '<p>one two three four</p>', 'two ', 'four', '<p>one three two four</p>'],
  ['backwards', '<p>one two three four</p>', 'three ', 'one', '<p>three one two four</p>'],
  [
    'with its highlight',
    '<p><span style="background-color: yellow;">abc</span></p><p>xy</p>',
    'b',
    'y',
    '<p><span style="background-color: yellow;">ac</span></p><p>x<span style="background-color: yellow;">b</span>y</p>',
  ],
  ['across paragraphs', '<p>ab</p><p>cdef</p>', 'b\n\nc', 'f', '<p>adeb</p><p>cf</p>'],
])('a passage is moved %s, and undone', async (_how, html, passage, target, moved) => {
  const editor = await openEditor(html);
  editor.select(passage);
  const transfer = transferOf({});
  drag(editor.element, 'dragstart', transfer);
  drag(editor.element, 'drop', transfer, editor.pointBefore(target));
  expect(editor.reported()).toBe(moved);
  // A move is a deletion and an insertion, hence two steps to undo.
  await userEvent.keyboard('{Control>}zz{/Control}');
  expect(editor.reported()).toBe(html);
});

test('a passage dropped on itself or abandoned stays, and a later drop brings only its images', async () => {
  const editor = await openEditor('<p>one two three</p>');
  editor.select('two');
  const transfer = transferOf({});
  drag(editor.element, 'dragstart', transfer);
  // The point in front of "wo" lies inside the dragged "two", where a move has nothing to do.
  drag(editor.element, 'drop', transfer, editor.pointBefore('wo'));
  expect(editor.onChange).not.toHaveBeenCalled();

  editor.select('two');
  drag(editor.element, 'dragstart', transferOf({}));
  // `dragend` makes the editor forget the passage. Otherwise the files dropped next would be taken
  // for a move of "two".
  drag(editor.element, 'dragend', transferOf({}));
  const pdf = new File([''], 'a.pdf', { type: 'application/pdf' });
  // Of these three, only the image may arrive: files take precedence over the text, and those
  // whose type is not an image are skipped.
  const files = transferOf({ 'text/plain': 'name' }, pdf, imageFile);
  drag(editor.element, 'dragenter', files);
  await expect.element(editor.screen.getByText('Drop an image here')).toBeVisible();
  drag(editor.element, 'drop', files, editor.pointBefore('ee'));
  // The file is read asynchronously, so the image appears some time after the drop.
  await expect.poll(editor.reported).toBe(`<p>one two thr${imageHtml}ee</p>`);
  await expect.element(editor.screen.getByText('Drop an image here')).not.toBeInTheDocument();
});

test('an image that is read after the editor has closed changes nothing', async () => {
  const closed = await openEditor('<p>one</p>');
  // The first read does nothing, which keeps it pending until the test finishes it by hand. The
  // recorded context is the `FileReader` that the drop created.
  const read = vi.spyOn(FileReader.prototype, 'readAsDataURL').mockImplementationOnce(() => {});
  drag(closed.element, 'drop', transferOf({}, imageFile), closed.pointBefore('one'));
  const reader = read.mock.contexts[0] as FileReader;
  read.mockRestore();
  await closed.screen.unmount();

  const next = await openEditor('<p>two</p>');
  next.caretAfter('two');
  // Now the read of the closed editor completes, while the caret is in another one that must not
  // receive the image.
  reader.readAsDataURL(imageFile);
  await new Promise((resolve) => reader.addEventListener('loadend', resolve));
  expect(closed.onChange).not.toHaveBeenCalled();
  expect(next.element.innerHTML).toBe('<p>two</p>');
});

test('an image is moved, deleted, and brought back along with earlier typing', async () => {
  const editor = await openEditor(`<p>a${imageHtml}b</p><p>cd</p>`);
  editor.caretAfter('d');
  await userEvent.keyboard('e');
  const image = editor.screen.getByLabelText('Description').getByRole('img');
  const transfer = transferOf({});
  // The event starts at the image itself, since the handler takes the image as the source only if
  // it is the target.
  drag(image.element(), 'dragstart', transfer);
  drag(editor.element, 'drop', transfer, editor.pointBefore('d'));
  expect(editor.reported()).toBe(`<p>ab</p><p>c${imageHtml}de</p>`);

  await image.click();
  await userEvent.keyboard('{Backspace}');
  expect(editor.reported()).toBe('<p>ab</p><p>cde</p>');
  // Four steps: the deletion with Backspace, the two halves of the move, and the typed "e".
  await userEvent.keyboard('{Control>}zzzz{/Control}');
  expect(editor.reported()).toBe(`<p>a${imageHtml}b</p><p>cd</p>`);
});

// The image starts 100 px wide. Moving right by 40 px widens it at a right corner, to 140, and
// narrows it at a left one, to 60. Moving the right edge left by 90 px would leave 10 px, and no
// width is written.
test.each([
  ['se', 40, 140],
  ['nw', 40, 60],
  ['ne', -90, undefined],
])('dragging the %s handle by %i px writes the width %s', async (corner, distance, width) => {
  const editor = await openEditor(`<p>${imageHtml}</p>`);
  await editor.screen.getByLabelText('Description').getByRole('img').click();
  const handle = await vi.waitUntil(
    () => document.querySelector(`[data-resize-handle=${corner}]`),
    30_000,
  );
  const { x, y } = handle.getBoundingClientRect();
  const origin = editor.element.getBoundingClientRect();
  // The target position counts from the editor's corner, so its origin is subtracted. The height
  // stays the same, which leaves only the horizontal distance to take effect.
  await userEvent.dragAndDrop(handle, editor.element, {
    targetPosition: { x: x + 6 + distance - origin.x, y: y + 6 - origin.y },
  });
  const size = width ? ` width="${width}" style="width: ${width}px;">` : '>';
  await expect.poll(editor.reported).toBe(`<p>${imageHtml.replace('>', size)}</p>`);
  // Without a new width there is no step to undo.
  if (!width) return;
  await userEvent.keyboard('{Control>}z{/Control}');
  expect(editor.reported()).toBe(`<p>${imageHtml}</p>`);
});

// The clipboard is shared by all test files that run at the same time: all tests that read it stand in this file.

test('text that is cut and pasted takes no styles of the theme along', async () => {
  // The same string is expected after the paste, so any inline style that the browser adds for the
  // link or the bold text fails the test.
  const formatted = '<b>two</b> <a href="https://example.org/">three</a>';
  const editor = await openEditor(`<p>one ${formatted}.</p><p>four-</p>`);
  editor.select('two three');
  await userEvent.cut();
  editor.caretAfter('four-');
  await userEvent.paste();
  expect(editor.reported()).toBe(`<p>one .</p><p>four-${formatted}</p>`);
});

test('Cut takes a selected image alone', async () => {
  // The locale is set because the menu item is looked up by its English name.
  const editor = await openEditor(`<p>a${imageHtml}b</p>`, 'en-US');
  const image = page.getByLabelText('Description').getByRole('img');
  await image.click();
  await userEvent.click(image, { button: 'right' });
  await page.getByRole('menuitem', { name: 'Cut' }).click();
  expect(editor.reported()).toBe('<p>ab</p>');
  await userEvent.paste();
  expect(editor.reported()).toBe(`<p>a${imageHtml}b</p>`);
});

test('the keys copy and cut a clicked image, and the caret stays where it was', async () => {
  const editor = await openEditor(`<p>a${imageHtml}b</p><p>c</p>`);
  const image = page.getByLabelText('Description').getByRole('img');
  // Puts "b" on the clipboard first. If copying the image did nothing, the paste would insert "b"
  // and not an image left over from another test.
  editor.select('b');
  await userEvent.copy();
  editor.caretAfter('c');
  await image.click();
  await userEvent.copy();
  await userEvent.paste();
  // The typed character shows where the caret is after the paste: right behind the new image.
  await userEvent.keyboard('-');
  expect(editor.reported()).toBe(`<p>a${imageHtml}b</p><p>c${imageHtml}-</p>`);

  await image.last().click();
  await userEvent.cut();
  expect(editor.reported()).toBe(`<p>a${imageHtml}b</p><p>c-</p>`);
  editor.caretAfter('a');
  await userEvent.paste();
  expect(editor.reported()).toBe(`<p>a${imageHtml.repeat(2)}b</p><p>c-</p>`);
});

test('a clicked image is copied with a Cyrillic keyboard layout, too', async () => {
  const editor = await openEditor(`<p>a${imageHtml}b</p>`);
  editor.select('b');
  await userEvent.copy();
  editor.caretAfter('b');
  await page.getByLabelText('Description').getByRole('img').click();
  // The key is the Cyrillic letter, which only looks like a Latin "c", while `code` names the
  // physical key. Modifier 2 stands for Ctrl in the DevTools protocol. A handler that compared
  // `key` with "c" would miss it, and the paste would insert the "b" copied before.
  const key = { key: 'с', code: 'KeyC', windowsVirtualKeyCode: 67, modifiers: 2 };
  await cdp().send('Input.dispatchKeyEvent', { type: 'rawKeyDown', ...key });
  await cdp().send('Input.dispatchKeyEvent', { type: 'keyUp', ...key });
  await userEvent.paste();
  expect(editor.reported()).toBe(`<p>a${imageHtml}b${imageHtml}</p>`);
});

test('the keys cut text that is selected after a click on an image, wherever the mouse is let go', async () => {
  const editor = await openEditor(`<p>a${imageHtml}b</p><p>c</p>`);
  const text = page.getByLabelText('Description');
  await text.getByRole('img').click();
  // The drag selects "c" from its left edge and ends on a button outside the text. The cut must
  // then take the new selection and no longer the clicked image.
  await userEvent.dragAndDrop(text.getByText('c'), page.getByRole('button', { name: 'Replace' }), {
    sourcePosition: { x: 1, y: 5 },
  });
  await userEvent.cut();
  expect(editor.reported()).toBe(`<p>a${imageHtml}b</p><p><br></p>`);
});

test.each([
  ['text', 'one'],
  ['a picture in its text', `o${imageHtml}ne`],
])(
  'an item with %s that is cut from a new list and pasted at its end stays in it',
  async (_name, one) => {
    const editor = await openEditor(`<p>${one}</p><p><br></p><p>two</p><p>three</p>`);
    await userEvent.click(editor.element);
    await userEvent.keyboard('{Control>}a{/Control}');
    await editor.press('Numbered list');
    // Shift and the down arrow extend the selection to the start of the empty second item, so the
    // cut takes the item's end along with its text.
    await userEvent.keyboard('{Control>}{Home}{/Control}{Shift>}{ArrowDown}{/Shift}');
    await userEvent.cut();
    await userEvent.keyboard('{Control>}{End}{/Control}{Enter}');
    await userEvent.paste();
    // The picture case is reduced to "one" so that both share a pattern. One empty item stays at
    // the top, and another may follow the pasted one.
    expect(editor.reported()?.replace(one, 'one')).toMatch(
      /^<ol><li><br><\/li><li>two<\/li><li>three<\/li><li>one<\/li>(<li>(<br>)?<\/li>)?<\/ol>$/,
    );
  },
);
