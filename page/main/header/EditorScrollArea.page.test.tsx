/*
 * Walks the caret up through a long description, with the real header, editor and scroll area
 * together, and checks that no toolbar ever covers it.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { sampleGuide } from '#model/guide/testing/sample-guide';
import { Editor } from '#page/editor/Editor';
import { pretendOpen } from '#page/guides/testing/open-guide';
import { pretendSignIn } from '#page/session/testing/sign-in';
import { setLanguage } from '#page/ui/text/translation';
import '#page/ui/theme.css';
import { EditorScrollArea } from './EditorScrollArea';
import { Header } from './Header';

test('the arrow keys never move the caret behind a toolbar', async () => {
  // Answers any call to the desktop with null, so the page runs without the desktop program.
  vi.stubGlobal('desktopApi', new Proxy({}, { get: () => async () => null }));
  pretendSignIn('anna');
  setLanguage('en');
  const description = '<p>a line</p>'.repeat(40);
  pretendOpen(sampleGuide({ steps: [{ id: 'a', title: 'Long', description }] }));
  await page.viewport(1000, 700);
  await render(
    <div className="flex h-screen flex-col">
      <Header />
      <EditorScrollArea>
        <Editor />
      </EditorScrollArea>
    </div>,
  );
  await userEvent.click(page.getByRole('heading', { name: 'Long' }));
  await userEvent.keyboard('{Tab}{Control>}{End}{/Control}');
  // The topmost element at the caret is a paragraph only while nothing lies over it.
  const elementAtCaret = () => {
    const caret = getSelection()?.getRangeAt(0).getBoundingClientRect();
    return document.elementFromPoint(caret?.x ?? 0, caret?.y ?? 0)?.localName;
  };
  for (let line = 40; line > 1; line--) {
    await userEvent.keyboard('{ArrowUp}');
    await expect.poll(elementAtCaret, { timeout: 5_000 }).toBe('p');
  }
});
