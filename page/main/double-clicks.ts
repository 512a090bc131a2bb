import type { Rewriting } from '#page/hub/guide-state';
import { currentHub } from '#page/hub/store';
import { topDialog } from '#page/ui/overlays/layers';

/** What a click can put in the place of what was clicked. */
interface Screen {
  readonly view: string;
  readonly guideId: string | undefined;
  readonly dialog: HTMLElement | undefined;
  /** The step whose edit box is open, or the guide's description. */
  readonly editBox: string;
  /** What "Undo" above the guide takes back. */
  readonly rewriting: Rewriting | undefined;
}

/**
 * Everything here takes one click, yet people double-click. If the first click has opened a guide, a dialog or an edit
 * box, closed the menu, dialog or box that it was in, or undone a rewriting, the second must not press what lies there
 * now. Returns the function that stops it.
 */
export function ignoreSecondClicks(): () => void {
  let first: { readonly screen: Screen; readonly popover: Element | null } | undefined;
  function filter(event: MouseEvent) {
    // The browser counts the clicks of a series, and the presses and releases that they consist of.
    if (event.detail <= 1) {
      const { target, type } = event;
      if (type === 'mousedown' && target instanceof Element)
        first = { screen: currentScreen(), popover: target.closest('[popover]') };
      return;
    }
    const hasChanged =
      first && (first.popover?.isConnected === false || !isSame(first.screen, currentScreen()));
    if (!hasChanged) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  }
  const types = ['mousedown', 'mouseup', 'click', 'dblclick'] as const;
  for (const type of types) window.addEventListener(type, filter, { capture: true });
  return () => {
    for (const type of types) window.removeEventListener(type, filter, { capture: true });
  };
}

function currentScreen(): Screen {
  const { view, currentGuide, editingStepId, isEditingGuideDescription, guideUndoState } =
    currentHub();
  const editBox = editingStepId ?? (isEditingGuideDescription ? 'description' : '');
  const dialog = topDialog();
  return { view, guideId: currentGuide?.id, dialog, editBox, rewriting: guideUndoState };
}

function isSame(one: Screen, other: Screen): boolean {
  return (
    one.view === other.view &&
    one.guideId === other.guideId &&
    one.dialog === other.dialog &&
    one.editBox === other.editBox &&
    one.rewriting === other.rewriting
  );
}
