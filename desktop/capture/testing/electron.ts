// The Electron fake for unit tests, extended with windows that track their visibility.
import type { Rect } from '#model/geometry';
import { BrowserWindow as Plain, dialog as plainDialog } from '../../shell/testing/electron';

export * from '../../shell/testing/electron';

export class BrowserWindow extends Plain {
  private shown = true;
  private shape: readonly Rect[] = [];
  private bounds: Rect;
  private opacity = 1;

  constructor({ x = 0, y = 0, width = 800, height = 600 }: Partial<Rect>) {
    super();
    this.bounds = { x, y, width, height };
  }

  /** Whether the user sees any of it. */
  get visible() {
    return this.shown && this.opacity > 0 && this.shape.every(({ x }) => x >= 0);
  }
  override isVisible() {
    return this.shown;
  }
  override show() {
    this.shown = true;
  }
  showInactive() {
    this.shown = true;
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
    this.bounds = bounds;
  }
  setPosition(x: number, y: number) {
    this.bounds = { ...this.bounds, x, y };
  }
  setOpacity(opacity: number) {
    this.opacity = opacity;
  }
  getMediaSourceId() {
    return 'window:1:0';
  }
  isAlwaysOnTop() {
    return true;
  }
  setAlwaysOnTop() {}
  setShape(shape: readonly Rect[]) {
    this.shape = shape;
  }
  setIgnoreMouseEvents() {}
}

const bounds = { x: 0, y: 0, width: 1920, height: 1080 };
const display = { id: 1, bounds, workArea: bounds, scaleFactor: 1 };
const same = (point: unknown) => point;
export const screen = {
  getAllDisplays: () => [display],
  getPrimaryDisplay: () => display,
  dipToScreenPoint: same,
  screenToDipPoint: same,
};

export const desktopCapturer = {
  getSources: async () => [{ id: 'screen:1:0', display_id: '1' }],
};

export const dialog = {
  ...plainDialog,
  errors: [] as string[],
  showErrorBox(_title: string, text: string) {
    dialog.errors.push(text);
  },
};
