/** Longer than most people take between two keys. */
const PAUSE_MS = 300;

/** The field in which a letter or a word is being composed, as with a dead key or an input method. */
let composingIn: EventTarget | null = null;
let lastKeyAt = -PAUSE_MS;

document.addEventListener('compositionstart', ({ target }) => (composingIn = target));
document.addEventListener('compositionend', () => (composingIn = null));
document.addEventListener('keydown', () => (lastKeyAt = performance.now()), { capture: true });

/**
 * Whether somebody is in the middle of a word. If the focus moved now, even for a moment, the browser would break off
 * what is being composed, or what the next key begins to compose.
 */
export function isTyping(pause = PAUSE_MS): boolean {
  const isComposing = composingIn !== null && composingIn === document.activeElement;
  return isComposing || performance.now() - lastKeyAt < pause;
}

/** Also waits while the editor is covered and takes no text, as under the card of a job. */
export async function typingPause(editor: Element, signal: AbortSignal): Promise<void> {
  while (isTyping() || editor.closest('[inert]')) {
    await new Promise(requestAnimationFrame);
    signal.throwIfAborted();
  }
}
