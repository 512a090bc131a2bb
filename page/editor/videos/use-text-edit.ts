import { useRef, useState } from 'react';

/** A text that is edited in place. `draft` is undefined while its box is closed. */
export function useTextEdit(text: string, onSave: (text: string) => void) {
  const [draft, setDraft] = useState<string>();
  // A box that closes loses the focus, which must not save it again.
  const isOpen = useRef(false);
  function cancel() {
    isOpen.current = false;
    setDraft(undefined);
  }
  function start() {
    isOpen.current = true;
    setDraft(text);
  }
  function save() {
    if (isOpen.current && draft !== undefined) onSave(draft);
    cancel();
  }
  return { draft, setDraft, start, save, cancel };
}
