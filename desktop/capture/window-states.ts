import { type BrowserWindow, screen } from 'electron';
import { clamp } from '#model/clamp';
import type { Rect, Size } from '#model/geometry';

const margin = 20;
const editorSize = { width: 850, height: 600 };
const tagSize = { width: 145, height: 56 };
const smallestPanel = { width: 200, height: 100 };
const largestSide = 10_000;
/** A restored window is placed as if it had this size. */
const restoredSize = { width: 300, height: 340 };
/** Clicks are ignored this long after the editor has closed, so that the one that closed it is no step. */
const editorGraceMs = 500;

/** The editor reopens where it was left, in later recordings too. */
let lastEditorBounds: Rect | undefined;

/** Moves a recording window between the compact panel, the frame editor and the tag at the screen's edge. */
export class WindowStates {
  /** The editor is open, or has only just closed. */
  isInEditorMode = false;
  /** Set while the editor is open. */
  #boundsBeforeEditor: Rect | undefined;
  /** Set while the tag shows. */
  #boundsBeforeTag: Rect | undefined;
  #graceTimer: NodeJS.Timeout | undefined;

  constructor(private readonly window: BrowserWindow) {
    // Both events can arrive after the window was destroyed.
    window.on('restore', () => {
      if (window.isDestroyed()) return;
      window.setBounds(restoredBounds(window.getBounds(), this.#workArea()));
      this.stayOnTop();
    });
    window.on('blur', () => {
      if (!window.isDestroyed() && !window.isMinimized())
        window.setAlwaysOnTop(true, 'screen-saver');
    });
    this.stayOnTop();
  }

  expandToEditor(): void {
    const { window } = this;
    clearTimeout(this.#graceTimer);
    this.isInEditorMode = true;
    this.#boundsBeforeEditor ??= window.getBounds();
    const bounds = editorBoundsFor(window.getBounds());
    // Electron restores earlier size limits when a window becomes resizable, so this comes first.
    window.setResizable(true);
    window.setMaximumSize(largestSide, largestSide);
    window.setMinimumSize(editorSize.width, editorSize.height);
    window.setBounds(bounds);
    this.stayOnTop();
  }

  shrinkFromEditor(): void {
    const bounds = this.#boundsBeforeEditor;
    if (!bounds) return;
    this.#boundsBeforeEditor = undefined;
    lastEditorBounds = this.window.getBounds();
    this.#graceTimer = setTimeout(() => (this.isInEditorMode = false), editorGraceMs);
    if (this.window.isMaximized()) this.window.unmaximize();
    this.#fixAt(bounds, smallestPanel);
  }

  collapseToTag(): void {
    this.#boundsBeforeTag ??= this.window.getBounds();
    const area = this.#workArea();
    const x = area.x + area.width - tagSize.width;
    const y = area.y + Math.floor((area.height - tagSize.height) / 2);
    this.#fixAt({ x, y, ...tagSize }, tagSize);
  }

  expandFromTag(): void {
    const bounds = this.#boundsBeforeTag;
    this.#boundsBeforeTag = undefined;
    if (bounds) this.#fixAt(bounds, smallestPanel);
  }

  /** "screen-saver" is above full-screen windows too, but disturbs the editor's drag and drop on macOS. */
  stayOnTop(): void {
    this.window.setAlwaysOnTop(true, this.#boundsBeforeEditor ? 'floating' : 'screen-saver');
  }

  #fixAt(bounds: Rect, minimum: Size): void {
    // The previous state's minimum would clamp the new bounds.
    this.window.setMinimumSize(minimum.width, minimum.height);
    this.window.setBounds(bounds);
    this.window.setResizable(false);
    this.stayOnTop();
  }

  #workArea(): Rect {
    return screen.getDisplayMatching(this.window.getBounds()).workArea;
  }
}

/** Returns the bounds of a window of this size in the bottom right corner of a work area. */
export function inCorner(area: Rect, { width, height }: Size): Rect {
  const x = area.x + area.width - width - margin;
  const y = area.y + area.height - height - margin;
  return pushInside(area, { x, y, width, height });
}

function restoredBounds({ width, height }: Size, area: Rect): Rect {
  return pushInside(area, { ...inCorner(area, restoredSize), width, height });
}

function editorBoundsFor(panel: Rect): Rect {
  const displayOf = ({ x, y }: Rect) => screen.getDisplayNearestPoint({ x, y });
  const { id, workArea } = displayOf(panel);
  if (lastEditorBounds && displayOf(lastEditorBounds).id === id) return lastEditorBounds;
  return inCorner(workArea, editorSize);
}

/** Bounds larger than the area keep their top left corner inside it. */
function pushInside(area: Rect, bounds: Rect): Rect {
  return {
    ...bounds,
    x: clamp(bounds.x, area.x, area.x + area.width - bounds.width),
    y: clamp(bounds.y, area.y, area.y + area.height - bounds.height),
  };
}
