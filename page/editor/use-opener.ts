import { type RefObject, useEffect, useRef } from 'react';

/** A ref for the button that opens an edit box and gives way to it. It gets the focus back when the box closes. */
export function useOpener(isEditing: boolean): RefObject<HTMLButtonElement | null> {
  const opener = useRef<HTMLButtonElement>(null);
  const wasEditing = useRef(isEditing);
  useEffect(() => {
    const isFocusLost = document.activeElement === document.body;
    if (wasEditing.current && !isEditing && isFocusLost) {
      opener.current?.focus({ preventScroll: true });
    }
    wasEditing.current = isEditing;
  }, [isEditing]);
  return opener;
}

/** A ref callback for the first field of a box. */
export function focusOnMount(field: HTMLElement | null): void {
  field?.focus();
}
