/** The page's half of the test that writes descriptions at random, and reads them in the exported files. */
import { useState } from 'react';
import { createRoot } from 'react-dom/client';
import { RichTextEditor } from '#page/richtext/RichTextEditor';
import { RichText } from '#page/ui/text/Html';
import { setLanguage } from '#page/ui/text/translation';
import '#page/ui/theme.css';

export { exportAs } from './documents';

/**
 * One value feeds all three: the editor changes it, `RichText` shows it as a reader sees it, and
 * the text area exposes the stored HTML to `read`. `html` is only the initial value.
 */
function Page({ html }: { readonly html: string }) {
  const [value, setValue] = useState(html);
  return (
    <>
      <RichTextEditor value={value} onChange={setValue} />
      <RichText text={value} />
      <textarea readOnly value={value} />
    </>
  );
}

const root = createRoot(document.body.appendChild(document.createElement('div')));
let opened = 0;

/**
 * Looked up on each call, because every `open` mounts a new editor and an element kept from before
 * would be detached.
 */
const area = () => document.querySelector<HTMLElement>('[contenteditable]') ?? document.body;

export async function open(html: string): Promise<void> {
  setLanguage('en');
  document.documentElement.className = 'dark';
  // The new key makes React mount a fresh page. With the same key, `useState` would keep the
  // previous text and ignore `html`.
  root.render(<Page key={++opened} html={html} />);
  // `render` may return before the editor is in the document, so focusing has to wait.
  await nextFrame();
  area().focus();
}

/**
 * The button is found by its title, and a title that matches nothing is passed over silently. Only
 * `mousedown` is sent; no click follows.
 */
export function press(button: string): void {
  const element = document.querySelector(`[title="${button}"]`);
  element?.dispatchEvent(new MouseEvent('mousedown', { bubbles: true, cancelable: true }));
}

/**
 * The keys are MIME types such as "text/html". A browser inserts nothing for an event made by a
 * script, so the content arrives only through the page's own paste handler.
 */
export function paste(data: Record<string, string>): void {
  const clipboardData = new DataTransfer();
  for (const [type, value] of Object.entries(data)) clipboardData.setData(type, value);
  const event = new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true });
  area().dispatchEvent(event);
}

/** Selects a part of the text. Both are shares of its length. */
export function select(start: number, end: number): void {
  const texts: Text[] = [];
  const walker = document.createTreeWalker(area(), NodeFilter.SHOW_TEXT);
  while (walker.nextNode()) texts.push(walker.currentNode as Text);
  const length = texts.reduce((sum, { data }) => sum + data.length, 0);
  // With texts of 3 and 5 characters, a share of 0.5 is offset 4, which is place 1 in the second
  // text. Offset 3 still counts as the end of the first. An editor without text gives its own
  // start.
  const place = (share: number): [Node, number] => {
    let offset = Math.round(share * length);
    for (const text of texts) {
      if (offset <= text.length) return [text, offset];
      offset -= text.length;
    }
    return [area(), 0];
  };
  getSelection()?.setBaseAndExtent(...place(start), ...place(end));
}

/** What the editor and a card show, line by line, and what is stored. */
export async function read() {
  await nextFrame();
  // The editor is ruled out by its attribute, which leaves the card.
  const card = document.querySelector<HTMLElement>('.rte-content:not([contenteditable])');
  const stored = document.querySelector('textarea');
  return { edited: area().innerText, shown: card?.innerText ?? '', stored: stored?.value ?? '' };
}

export async function textOfMarkdown(markdown: string): Promise<string> {
  const { marked } = await import('marked');
  // The element has to be in the document, since `innerText` breaks lines by layout only for what
  // is rendered.
  const element = document.body.appendChild(document.createElement('div'));
  element.innerHTML = marked(markdown, { async: false });
  const text = element.innerText;
  element.remove();
  return text;
}

function nextFrame(): Promise<void> {
  // The callback of an animation frame runs before painting, and the timeout inside it lets that
  // frame finish first.
  return new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
}
