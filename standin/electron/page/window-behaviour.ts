// Makes a browser window behave like an Electron window.
import { isInDragRegion } from './drag-regions';
import { ask } from './messages';
import { checkedWordAt } from './word-at-point';

export function emulateElectronWindow() {
  guardUnload();
  forwardContextMenu();
  ignoreStrayFiles();
  ignoreBrowserShortcuts();
  moveByTitleBar();
  reportTitle();
}

/** Blocks every unload with Chromium's beforeunload prompt, which the desktop process answers for the app. */
function guardUnload() {
  let destination: string | null = null;
  navigation.addEventListener('navigate', (event) => {
    destination = event.destination.url;
    // The page is asked to unload within the same task, or not at all.
    setTimeout(() => {
      destination = null;
    });
  });
  addEventListener('beforeunload', (event) => {
    void ask('leave', destination);
    event.preventDefault();
  });
}

function forwardContextMenu() {
  addEventListener('contextmenu', (event) => {
    if (event.defaultPrevented) return;
    event.preventDefault();
    void ask('contextMenu', {
      x: event.clientX,
      y: event.clientY,
      selectionText: String(getSelection()),
      isEditable: isEditable(event.target),
      word: checkedWordAt(event.clientX, event.clientY),
    });
  });
}

/** A browser would navigate to a file that is dropped outside a drop zone. */
function ignoreStrayFiles() {
  for (const type of ['dragover', 'drop'] as const)
    addEventListener(type, (event) => {
      const { dataTransfer, target } = event;
      if (event.defaultPrevented || !dataTransfer?.types.includes('Files')) return;
      if (target instanceof HTMLInputElement && target.type === 'file') return;
      event.preventDefault();
      dataTransfer.dropEffect = 'none';
    });
}

const browserKeys = new Set(['F1', 'F3', 'F5', 'F6', 'F7', 'F11', 'F12']);
const browserKeysWithControl = new Set([...'degfhjklopr', 'F5', '0', '+', '-', '=']);
const browserKeysWithControlOutsideText = new Set('bisu');

function ignoreBrowserShortcuts() {
  addEventListener('keydown', (event) => {
    if (event.defaultPrevented) return;
    const key = event.key.length === 1 ? event.key.toLowerCase() : event.key;
    const taken = event.ctrlKey
      ? browserKeysWithControl.has(key) ||
        (browserKeysWithControlOutsideText.has(key) && !isEditable(event.target))
      : browserKeys.has(key) || (event.altKey && ['ArrowLeft', 'ArrowRight', 'Home'].includes(key));
    if (taken) event.preventDefault();
    if (event.isTrusted && event.ctrlKey && key === 'r') void ask('reloadKey');
  });
}

/** Dragging in a drag region moves the window; the page gets no mouse events there. */
function moveByTitleBar() {
  for (const type of ['mousedown', 'mouseup', 'click', 'dblclick'] as const)
    addEventListener(
      type,
      (event) => {
        // A click made with Enter or Space has no position: it reports the window's corner.
        if (type === 'click' && event.detail === 0) return;
        if (!event.isTrusted || !isInDragRegion(event.clientX, event.clientY)) return;
        event.preventDefault();
        event.stopImmediatePropagation();
        if (type === 'mousedown' && event.button === 0) followMouse(event);
      },
      true,
    );
}

function followMouse({ screenX, screenY }: MouseEvent) {
  void ask('startMove');
  const follow = (move: MouseEvent) => {
    if (move.buttons & 1) void ask('moveBy', move.screenX - screenX, move.screenY - screenY);
    else removeEventListener('mousemove', follow, true);
  };
  addEventListener('mousemove', follow, true);
}

function isEditable(target: EventTarget | null): boolean {
  if (target instanceof HTMLElement && target.isContentEditable) return true;
  return target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement;
}

/** Chromium reports title changes late or not at all. */
function reportTitle() {
  let reported = '';
  const report = () => {
    if (document.title === reported) return;
    reported = document.title;
    void ask('title', reported);
  };
  addEventListener('DOMContentLoaded', () => {
    report();
    const changes = { childList: true, characterData: true, subtree: true };
    new MutationObserver(report).observe(document.head, changes);
  });
}
