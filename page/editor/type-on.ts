import type { KeyboardEvent } from 'react';
import { pendingTexts } from '#page/guides/edit-box-texts';
import { currentHub } from '#page/hub/store';

/**
 * For the element around an edit box. Whoever presses Tab to indent gets from the text to a button, mostly Cancel, and
 * types on. A letter, which no button takes, then goes on in the text, and so do the spaces behind it.
 */
export function typeOn(event: KeyboardEvent): void {
  const { key, target, currentTarget, ctrlKey, altKey, metaKey } = event;
  if (key.length > 1 || ctrlKey || altKey || metaKey) return;
  // The dialog for a link has buttons of its own.
  if (!(target instanceof HTMLButtonElement) || target.closest('[role="dialog"]')) return;
  // The space bar presses buttons, but not one that would throw away what was typed in the text.
  if (key === ' ' && !(target.matches('[data-discards]') && isTextChanged())) return;
  // The browser has not typed the key yet, and does so where the focus is then.
  currentTarget.querySelector<HTMLElement>('[contenteditable]')?.focus();
  getSelection()?.collapseToEnd();
}

/** Whether the text has been changed. A changed title is no reason to go on typing there. */
function isTextChanged(): boolean {
  const hub = currentHub();
  const editStepTitle = hub.editingStepSnapshot?.title ?? '';
  return pendingTexts({ ...hub, editStepTitle }) !== undefined;
}
