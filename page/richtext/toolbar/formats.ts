/*
 * Reads which formats apply at the selection and keeps the toolbar informed of them. The hook
 * listens for selection changes in the document and for events on the area, reads the state from
 * the browser's commands and the surrounding elements, and renders again only if something
 * differs. Colours are read separately, on request.
 */
import { useEffect, useState } from 'react';
import { shallow } from 'zustand/shallow';
import type { EditingArea } from '../editing-area';
import { toHexColor } from '../to-hex-color';

const BLOCK_TYPES = ['p', 'h1', 'h2', 'h3', 'pre', 'blockquote'] as const;
export type BlockType = (typeof BLOCK_TYPES)[number];

const NO_FORMATS = {
  bold: false,
  italic: false,
  underline: false,
  strikeThrough: false,
  insertUnorderedList: false,
  insertOrderedList: false,
  isLink: false,
  blockType: 'p' as BlockType,
};
export type ActiveFormats = Readonly<typeof NO_FORMATS>;

/** Returns the nearest element around the selection's anchor that matches, within the area. */
export function closestAtSelection(area: EditingArea, selector: string): Element | undefined {
  return area.closest(selector, getSelection()?.anchorNode ?? null);
}

function readFormats(area: EditingArea): ActiveFormats {
  // `join()` puts commas between the names, which makes them a selector list. The nearest match
  // counts, so a paragraph inside a quotation gives `p`, as does text in no listed block.
  const block = closestAtSelection(area, BLOCK_TYPES.join());
  return {
    bold: document.queryCommandState('bold'),
    italic: document.queryCommandState('italic'),
    underline: document.queryCommandState('underline'),
    strikeThrough: document.queryCommandState('strikeThrough'),
    insertUnorderedList: document.queryCommandState('insertUnorderedList'),
    insertOrderedList: document.queryCommandState('insertOrderedList'),
    isLink: closestAtSelection(area, 'a') !== undefined,
    blockType: BLOCK_TYPES.find((type) => type === block?.localName) ?? 'p',
  };
}

/** Tracks the formats at the selection. They keep their last state while it is elsewhere. */
export function useActiveFormats(area: EditingArea): ActiveFormats {
  const [formats, setFormats] = useState<ActiveFormats>(NO_FORMATS);
  useEffect(() => {
    function update() {
      if (!area.element.contains(getSelection()?.anchorNode ?? null)) return;
      const next = readFormats(area);
      // Handing back the previous object lets React skip the render, which matters because the
      // event fires for every move of the caret.
      setFormats((previous) => (shallow(previous, next) ? previous : next));
    }
    const listeners = new AbortController();
    const { signal } = listeners;
    document.addEventListener('selectionchange', update, { signal });
    // Formats can change while the selection stays where it is, so `selectionchange` alone is not
    // enough.
    for (const type of ['input', 'keyup', 'mouseup', 'focus'])
      area.element.addEventListener(type, update, { signal });
    return () => listeners.abort();
  }, [area]);
  return formats;
}

export type ColorCommand = 'foreColor' | 'hiliteColor';

/** Returns the selection's text or highlight colour as `#rrggbb`, if it has a plain one. */
export function colorAtSelection(command: ColorCommand): string | undefined {
  // A transparent background is reported as `rgba(0, 0, 0, 0)`, which the conversion rejects, so
  // text without a highlight gives undefined.
  return toHexColor(document.queryCommandValue(command === 'foreColor' ? command : 'backColor'));
}
