/*
 * Mounts the rich text editor in a browser page and returns handles that drive it by its text
 * instead of by nodes. An owner component keeps the value in state, so a change is first recorded
 * by a mock and then comes back to the editor as its new value. The selection helpers build a new
 * text map on each call, so they see the DOM as it is at that moment. The remaining exports supply
 * a filled `DataTransfer` and a small image.
 */
import { StrictMode, useState } from 'react';
import { vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { setLanguage } from '#page/ui/text/translation';
import '#page/ui/theme.css';
import { RichTextEditor } from '../RichTextEditor';
import { TextMap } from '../text-map';

/** Renders an editor whose owner hands every change back, as the real ones do. */
export async function openEditor(initialHtml: string, lang?: string) {
  const onChange = vi.fn<(html: string) => void>();
  const onCancel = vi.fn();
  function Owner() {
    const [value, setValue] = useState(initialHtml);
    function handleChange(html: string) {
      onChange(html);
      setValue(html);
    }
    // In development, strict mode runs effects a second time on mounting, so an effect that does
    // not clean up after itself shows in the tests.
    return (
      <StrictMode>
        <RichTextEditor value={value} onChange={handleChange} onCancel={onCancel} lang={lang} />
        <button onClick={() => setValue('<p>New</p><img onerror="fail()">')}>Replace</button>
      </StrictMode>
    );
  }
  setLanguage('en');
  await page.viewport(900, 700);
  const screen = await render(<Owner />);
  const element = screen.getByLabelText('Description').element() as HTMLElement;

  /** The range of the last occurrence of `text`. */
  function rangeOf(text: string): Range {
    const map = new TextMap(element);
    // In "a b a", looking for "a" finds offset 4, not 0. A miss gives -1 and ends in an error that
    // shows the current HTML.
    const start = map.text.lastIndexOf(text);
    const range = start < 0 ? undefined : map.rangeOf(start, start + text.length);
    if (!range) throw new Error(`"${text}" is not in ${element.innerHTML}`);
    return range;
  }
  function select(text: string): void {
    element.focus();
    getSelection()?.removeAllRanges();
    getSelection()?.addRange(rangeOf(text));
  }
  return {
    screen,
    element,
    onChange,
    onCancel,
    select,
    /** The HTML last reported, with non-breaking spaces as plain ones. */
    reported: () => onChange.mock.lastCall?.[0].replaceAll('&nbsp;', ' '),
    press: (name: string) => screen.getByRole('button', { name, exact: true }).last().click(),
    caretAfter(text: string) {
      select(text);
      getSelection()?.collapseToEnd();
    },
    /** Mouse event coordinates of the caret position before `text`. */
    pointBefore(text: string) {
      // One pixel inside the first box, at half its height, so that the point lies on the first
      // character and not on the edge before it.
      const [box] = rangeOf(text).getClientRects();
      if (!box) throw new Error(`"${text}" is not visible`);
      return { clientX: box.left + 1, clientY: box.top + box.height / 2 };
    },
  };
}

export function transferOf(data: Record<string, string>, ...files: File[]): DataTransfer {
  const transfer = new DataTransfer();
  for (const [type, value] of Object.entries(data)) transfer.setData(type, value);
  for (const file of files) transfer.items.add(file);
  return transfer;
}

const svg = '<svg xmlns="http://www.w3.org/2000/svg" width="100" height="50"/>';
export const imageFile = new File([svg], 'a.svg', { type: 'image/svg+xml' });
export const imageHtml = `<img src="data:image/svg+xml;base64,${btoa(svg)}">`;
