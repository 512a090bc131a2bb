// The Electron fake for unit tests, extended with windows that track their visibility.
import type { BrowserWindowConstructorOptions, IgnoreMouseEventsOptions } from 'electron';
import type { Rect, Size } from '#model/geometry';
import { BrowserWindow as Plain, dialog as plainDialog } from '../../shell/testing/electron';

export * from '../../shell/testing/electron';

export class BrowserWindow extends Plain {
  private shown: boolean;
  private shape: readonly Rect[] = [];
  private bounds: Rect;
  /**
   * Stays undefined until the first `setOpacity`, which is how that call is told from later ones.
   * `visible` counts undefined as opaque, because only 0 hides the window.
   */
  private opacity: number | undefined;
  private minimum = { width: 0, height: 0 };
  private maximum: Size;
  private isProtected = false;
  level = '';
  spaces: unknown;

  constructor(readonly options: BrowserWindowConstructorOptions) {
    super();
    const { x = 0, y = 0, width = 800, height = 600 } = options;
    this.maximum = { width: options.maxWidth ?? Infinity, height: options.maxHeight ?? Infinity };
    this.bounds = { x, y, width, height };
    // Only an explicit `show: false` starts the window hidden, as in Electron itself.
    this.shown = options.show ?? true;
  }

  /** Whether the user sees any of it. */
  get visible() {
    // An empty shape hides nothing, because `every` is true for an empty list. One rectangle with
    // a negative x is enough to make the window count as unseen, although `isVisible` still
    // returns true.
    return this.shown && this.opacity !== 0 && this.shape.every(({ x }) => x >= 0);
  }
  override isVisible() {
    return this.shown;
  }
  override show() {
    this.shown = true;
  }
  showInactive() {
    this.shown = true;
    // Listeners for `show` run here, while `show()` above only sets the flag.
    this.emit('show');
  }
  hide() {
    this.shown = false;
  }
  isFocused() {
    return false;
  }
  getBounds() {
    return this.bounds;
  }
  setBounds(bounds: Rect) {
    // The maximum is applied last, so it wins over a larger minimum. With a minimum of 200, a
    // requested width of 145 becomes 200, so code that shrinks a window has to lower the minimum
    // first.
    const limit = (side: keyof Size) =>
      Math.min(this.maximum[side], Math.max(this.minimum[side], bounds[side]));
    this.bounds = { ...bounds, width: limit('width'), height: limit('height') };
  }
  setPosition(x: number, y: number) {
    this.bounds = { ...this.bounds, x, y };
  }
  /** On Windows 10, the first call can cost a window its protection. */
  setOpacity(opacity: number) {
    // After `setContentProtection(true)`, the first `setOpacity(1)` leaves `isContentProtected()`
    // false. Protection that is then set again survives later calls.
    if (this.opacity === undefined) this.isProtected = false;
    this.opacity = opacity;
  }
  setContentProtection(enable: boolean) {
    this.isProtected = enable;
  }
  isContentProtected() {
    return this.isProtected;
  }
  getMediaSourceId() {
    return 'window:1:0';
  }
  isAlwaysOnTop() {
    return true;
  }
  setAlwaysOnTop(_isOn: boolean, level: string) {
    this.level = level;
  }
  isMaximized() {
    return false;
  }
  override isMinimized() {
    // Makes a test fail if an event handler asks a destroyed window for its state without checking
    // `isDestroyed` first.
    if (this.isDestroyed()) throw new TypeError('Object has been destroyed');
    return super.isMinimized();
  }
  /** Electron reports the lost focus a little later. */
  override destroy() {
    super.destroy();
    this.emit('blur');
  }
  setVisibleOnAllWorkspaces(visible: boolean, options: object) {
    this.spaces = { visible, ...options };
  }
  setResizable() {}
  /** On Linux it shows a hidden window. */
  setFullScreen() {
    this.shown = true;
  }
  setMinimumSize(width: number, height: number) {
    this.minimum = { width, height };
  }
  setMaximumSize(width: number, height: number) {
    this.maximum = { width, height };
  }
  setShape(shape: readonly Rect[]) {
    this.shape = shape;
  }
  setIgnoreMouseEvents(_ignore: boolean, _options?: IgnoreMouseEventsOptions) {}
}

const bounds = { x: 0, y: 0, width: 1920, height: 1080 };
/**
 * The work area fills the display, so expected positions are simple sums: a tag of 145 by 56 at
 * the middle of the right edge lands at x 1775, y 512.
 */
const display = { id: 1, bounds, workArea: bounds, scaleFactor: 1 };
const same = (point: unknown) => point;
export const screen = {
  getAllDisplays: () => [display],
  getPrimaryDisplay: () => display,
  getCursorScreenPoint: () => ({ x: 500, y: 10 }),
  getDisplayMatching: () => display,
  getDisplayNearestPoint: (_point: unknown) => display,
  dipToScreenPoint: same,
  screenToDipPoint: same,
};

/**
 * Ignores the requested types and offers one screen, whose `display_id` is the id of the display
 * above as a string.
 */
export const desktopCapturer = {
  getSources: async (_options: { readonly thumbnailSize: Size }) => [
    { id: 'screen:1:0', display_id: '1' },
  ],
};

export const dialog = {
  ...plainDialog,
  errors: [] as string[],
  showErrorBox(_title: string, text: string) {
    dialog.errors.push(text);
  },
};
