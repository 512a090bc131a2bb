import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import type { SpellcheckData } from '#page/outside/desktop';
import { answerModal } from '#page/ui/testing/modals';
import { openEditor } from '../testing/open-editor';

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
