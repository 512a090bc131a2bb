import { afterEach, expect, test, vi } from 'vitest';
import { cdp, page, userEvent } from 'vitest/browser';
import type { SpellcheckData } from '#page/outside/desktop';
import { answerModal } from '#page/ui/testing/modals';
import { imageHtml, openEditor } from '../testing/open-editor';

afterEach(() => {
  globalThis.desktopApi = undefined;
  vi.restoreAllMocks();
});

const item = (name: string) => page.getByRole('menuitem', { name, exact: true });

function fakeSpellChecker() {
  const listeners = new Set<(data: SpellcheckData) => void>();
  const api = { setSpellCheckLanguage: vi.fn(), addWordToDictionary: vi.fn() };
  globalThis.desktopApi = {
    ...api,
    onSpellcheckData(listener) {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
  };
  function report(misspelledWord: string, suggestions: string[]) {
    for (const listener of listeners) listener({ misspelledWord, suggestions, x: 0, y: 0 });
  }
  return { ...api, report };
}

async function rightClick(element: Element, point: MouseEventInit) {
  element.dispatchEvent(new MouseEvent('contextmenu', { ...point, bubbles: true }));
  await expect.element(item('Copy')).toBeVisible();
}

test('a suggestion replaces the clicked word only, even across formatting, and is undone', async () => {
  const checker = fakeSpellChecker();
  const html = '<p>teh tehran</p><p>te<b>h</b> end</p>';
  const editor = await openEditor(html, 'en-US');
  expect(checker.setSpellCheckLanguage).toHaveBeenCalledWith('en-US');
  await rightClick(editor.element, editor.pointBefore('eh end'));
  checker.report('teh', ['the', 'b', 'c', 'd', 'fifth', 'sixth']);
  checker.report('', []);
  await expect.element(item('fifth')).toBeVisible();
  await expect.element(item('sixth')).not.toBeInTheDocument();
  await item('the').click();
  expect(editor.reported()).toBe('<p>teh tehran</p><p>the end</p>');

  await rightClick(editor.element, editor.pointBefore('end'));
  await expect.element(item('the')).not.toBeInTheDocument();
  await item('Undo').click();
  expect(editor.reported()).toBe(html);
});

test('a word without suggestions can be added to the dictionary', async () => {
  const checker = fakeSpellChecker();
  const editor = await openEditor('<p>xqz</p>', 'en-US');
  await rightClick(editor.element, editor.pointBefore('qz'));
  checker.report('xqz', []);
  await expect.element(page.getByText('No suggestions')).toBeVisible();
  await item('Add to dictionary').click();
  expect(checker.addWordToDictionary).toHaveBeenCalledWith('xqz');
  expect(editor.onChange).not.toHaveBeenCalled();
});

test('Cut takes a selected image alone', async () => {
  const editor = await openEditor(`<p>a${imageHtml}b</p>`, 'en-US');
  const image = page.getByLabelText('Description').getByRole('img');
  await image.click();
  await userEvent.click(image, { button: 'right' });
  await item('Cut').click();
  expect(editor.reported()).toBe('<p>ab</p>');
  await userEvent.paste();
  expect(editor.reported()).toBe(`<p>a${imageHtml}b</p>`);
});

test('the keys copy and cut a clicked image, and the caret stays where it was', async () => {
  const editor = await openEditor(`<p>a${imageHtml}b</p><p>c</p>`);
  const image = page.getByLabelText('Description').getByRole('img');
  editor.select('b');
  await userEvent.copy();
  editor.caretAfter('c');
  await image.click();
  await userEvent.copy();
  await userEvent.paste();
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
  await userEvent.dragAndDrop(text.getByText('c'), page.getByRole('button', { name: 'Replace' }), {
    sourcePosition: { x: 1, y: 5 },
  });
  await userEvent.cut();
  expect(editor.reported()).toBe(`<p>a${imageHtml}b</p><p><br></p>`);
});

test('Paste says when the clipboard cannot be read, and does nothing once the editor has closed', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const read = vi.spyOn(navigator.clipboard, 'read').mockRejectedValueOnce(new Error('Denied'));
  const editor = await openEditor('<p>one</p>');
  await rightClick(editor.element, editor.pointBefore('ne'));
  await item('Paste').click();
  expect((await answerModal('confirm')).message).toContain('Could not access the clipboard');

  const late = Promise.withResolvers<string>();
  read.mockResolvedValue([]);
  vi.spyOn(navigator.clipboard, 'readText').mockReturnValue(late.promise);
  await rightClick(editor.element, editor.pointBefore('ne'));
  await item('Paste').click();
  await editor.screen.unmount();
  editor.onChange.mockClear();
  const next = await openEditor('<p>two</p>');
  next.caretAfter('two');
  late.resolve('late');
  await late.promise;
  expect(editor.onChange).not.toHaveBeenCalled();
  expect(next.element.innerHTML).toBe('<p>two</p>');
});
