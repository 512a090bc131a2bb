import { useEffectEvent, useLayoutEffect, useState, type RefObject } from 'react';
import { EditingArea } from './editing-area';

/** Binds an editable element to a controlled value. The area exists once the element is mounted. */
export function useEditingArea(
  element: RefObject<HTMLElement | null>,
  value: string,
  onChange: (html: string) => void,
): EditingArea | undefined {
  const [area, setArea] = useState<EditingArea>();
  const handleChange = useEffectEvent(onChange);
  useLayoutEffect(() => {
    if (!element.current) return;
    const opened = new EditingArea(element.current, (html) => handleChange(html));
    // oxlint-disable-next-line react/set-state-in-effect -- the area needs the mounted element
    setArea(opened);
    return () => opened.close();
  }, [element]);
  useLayoutEffect(() => area?.load(value), [area, value]);
  useLayoutEffect(() => {
    // This lays out the page: without the text, a shorter one, which would lose its scroll position.
    if (area) document.execCommand('defaultParagraphSeparator', false, 'p');
  }, [area]);
  return area;
}
