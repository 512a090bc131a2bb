import { release } from 'node:os';
import type { BrowserWindow } from 'electron';
import { displayAt, type Display, type ScreenPoint } from '#model/capture/displays';
import {
  isSettled,
  screenMessage,
  windowMessage,
  type Press,
  type Verdict,
} from '#model/capture/message';
import { toEpochTime } from '#model/capture/moment';
import { refuseClick, refuseEnter, silentRefusals, type CaptureState } from '#model/capture/press';
import {
  kindOf,
  windowIdOf,
  type Overlay,
  type RecorderConfig,
  type ScreenSource,
} from '#model/capture/records';
import { timingOf, type Timing } from '#model/capture/timing';
import { messageOf } from '#model/errors';
import { grow, intersection, type Rect } from '#model/geometry';
import { send } from '../shell/bridge';
import { log } from '../shell/log';
import { conceal, isOnScreen, reveal } from '../windows/conceal';
import { activeWindow } from './active-window';
import { cursor, fromHook, readDisplays, toHook } from './displays';
import { startHook } from './input-hook';
import { ownWindows } from './own-windows';
import { showsTransparency } from './platform-rules';
import { PointerPath } from './pointer-path';
import { isInCaptures, shadowWidth } from './recording-window';
import { ClickRipple } from './ripple';
import { displayOfSource } from './sources';
import { WindowStates } from './window-states';

/** The recording window is shown again after this time, even if its page has not responded. */
const captureTimeoutMs = 3000;

/**
 * One recording, from the opening of its window to its end. It owns the input hook, the source and all flags,
 * so that no state leaks into the next recording.
 */
export class RecordingSession {
  paused = false;
  /** The page may hold pictures: the window must not close by accident. */
  hasPictures = false;
  #shiftHeld = false;
  /** The source that the page records. `#recorded` follows once its display has been looked up. */
  #source: ScreenSource | undefined;
  #recorded: { readonly source: ScreenSource; readonly displayId: string } | undefined;
  #lastAccepted = -Infinity;
  /** The number of presses for which the window is concealed. */
  #pendingCaptures = 0;
  #concealedAt = 0;
  #captureTimer: NodeJS.Timeout | undefined;
  #ripple: ClickRipple | undefined;
  #ripplePosition: ScreenPoint | undefined;
  readonly #pointerPath = new PointerPath();
  #ended = false;
  readonly windowStates: WindowStates;
  readonly #hook: Promise<() => void>;

  constructor(
    readonly config: RecorderConfig,
    readonly window: BrowserWindow,
  ) {
    this.windowStates = new WindowStates(window);
    // The hook tells only of moves.
    this.#pointerPath.add(toHook(cursor()), performance.now());
    this.#hook = startHook({
      move: (to, movedAt) => this.#pointerPath.add(to, movedAt),
      press: (at, pressedAt, isRightClick) =>
        void this.#press(
          { kind: 'click', ...fromHook(at), ...(isRightClick && { isRightClick }) },
          pressedAt,
        ),
      enter: (pressedAt) => {
        if (config.captureWithEnter) void this.#press({ kind: 'enter', ...cursor() }, pressedAt);
      },
      shift: (held) => {
        this.#shiftHeld = held;
        send('onShiftStateChanged', window, held);
      },
    });
  }

  /** Sets the recorded source. Presses are ignored until its display has been looked up. */
  async track(source: ScreenSource): Promise<void> {
    this.#recorded = undefined;
    this.#source = source;
    if (showsTransparency(process.platform, release())) this.#ripple ??= new ClickRipple();
    const [{ id }] = await Promise.all([displayOfSource(source), this.#ripple?.ready]);
    const displayId = String(id);
    if (this.#source !== source) return;
    this.#recorded = { source, displayId };
    log(`Recording ${source.id} on display ${displayId}.`);
  }

  stopTracking(): void {
    this.#source = undefined;
    this.#recorded = undefined;
    this.paused = false;
    this.#shiftHeld = false;
  }

  /** Called when the page has taken its picture or failed to. */
  captureComplete(): void {
    this.#release();
    const position = this.#ripplePosition;
    this.#ripplePosition = undefined;
    if (position && !this.#pendingCaptures && !this.#ended) this.#ripple?.show(position.logical);
  }

  async end(): Promise<void> {
    if (this.#ended) return;
    this.#ended = true;
    this.stopTracking();
    clearTimeout(this.#captureTimer);
    this.#ripple?.close();
    if (!this.window.isDestroyed()) this.window.destroy();
    (await this.#hook)();
  }

  #state(): CaptureState {
    const windows = ownWindows();
    return {
      ownWindows: windows.map((window) => window.getBounds()),
      ownFocus: windows.some((window) => window.isFocused()),
      shiftHeld: this.#shiftHeld,
      paused: this.paused,
      tracking: this.#recorded !== undefined,
      editorOpen: this.windowStates.isInEditorMode,
      lastAccepted: this.#lastAccepted,
    };
  }

  async #press(press: Press, pressedAt: number): Promise<void> {
    const state = this.#state();
    const refusal =
      press.kind === 'click'
        ? refuseClick(press.logical, pressedAt, state)
        : refuseEnter(pressedAt, state);
    if (refusal) {
      if (!silentRefusals.has(refusal)) log(`A press was ignored: ${refusal}.`);
      return;
    }
    const previous = this.#lastAccepted;
    // Set now, so that the second press of a double click is ignored while this one is being checked.
    this.#lastAccepted = pressedAt;
    const refused = await this.#capture(press, pressedAt);
    if (refused === undefined) return;
    log(`A press was ignored: ${refused}.`);
    if (press.kind === 'click' && this.#lastAccepted === pressedAt) this.#lastAccepted = previous;
  }

  /** Asks the page to take a picture for a press. Returns the reason if the press is refused. */
  async #capture(press: Press, pressedAt: number): Promise<string | undefined> {
    const recorded = this.#recorded;
    if (!recorded) return 'nothing is recorded';
    const { source, displayId } = recorded;
    const kind = kindOf(source);
    // Read for every press, since displays change. The recorded display wins over one that mirrors it.
    const displays = readDisplays();
    const recordedFirst = [...displays.filter(({ id }) => id === displayId), ...displays];
    const display = displayAt(recordedFirst, press.logical);
    if (!display || (kind === 'screen' && display.id !== displayId))
      return 'it was on another display';

    const timing = timingOf(process.platform, press.kind);
    const overlays = this.#hideOverlays(display, timing);
    // The stream of a single window never shows other windows.
    const moment = toEpochTime({
      pressedAt,
      overlays: kind === 'screen' ? overlays : [],
      pointerPath: press.kind === 'click' ? this.#pathTo(press, pressedAt, display) : undefined,
    });
    try {
      // The page keeps few frames, so it starts on the picture while the press is still being checked.
      send('onPrepareCapture', this.window, moment);
      await delay(timing.focusDelayMs);
      const verdict = await this.#check(press, pressedAt, source, display, timing.retryDelaysMs);
      if ('refused' in verdict) {
        this.#release();
        return verdict.refused;
      }
      if (this.#ended) return undefined;
      this.hasPictures = true;
      if (press.kind === 'click') this.#ripplePosition = press;
      send('onGlobalClick', this.window, verdict.message, moment);
      return undefined;
    } catch (error) {
      this.#release();
      return messageOf(error);
    }
  }

  #pathTo(press: ScreenPoint, pressedAt: number, { scaleFactor }: Display) {
    const scale = process.platform === 'darwin' ? scaleFactor : 1;
    return this.#pointerPath.before(toHook(press), pressedAt, scale);
  }

  async #check(
    press: Press,
    pressedAt: number,
    source: ScreenSource,
    display: Display,
    retries: readonly number[],
  ): Promise<Verdict> {
    const kind = kindOf(source);
    if (kind === 'screen' && !this.config.captureActiveWindow)
      return screenMessage(press, display, undefined, process.platform);
    let active = await activeWindow(kind, pressedAt);
    for (const wait of retries) {
      if (isSettled(press, active, process.platform)) break;
      await delay(wait);
      active = await activeWindow(kind, pressedAt);
    }
    return kind === 'screen'
      ? screenMessage(press, display, active, process.platform)
      : windowMessage(press, windowIdOf(source.id), active, display.scaleFactor, process.platform);
  }

  /** Takes our windows off the screen until `#release`. Returns those that frames of the display may show. */
  #hideOverlays(display: Display, { hideMs }: Timing): Overlay[] {
    this.#pendingCaptures++;
    clearTimeout(this.#captureTimer);
    this.#captureTimer = setTimeout(() => {
      log('The recording page did not respond.');
      this.#pendingCaptures = 0;
      reveal(this.window);
    }, captureTimeoutMs);
    const ripple = this.#ripple?.end();
    if (conceal(this.window)) this.#concealedAt = performance.now();

    const overlays: Overlay[] = [];
    const areaOf = (bounds: Rect) => {
      const visible = intersection(bounds, display.bounds);
      return visible && toFractions(display.bounds, visible);
    };
    const rippleArea = ripple && areaOf(ripple.bounds);
    if (rippleArea) {
      const { shownAt, hiddenAt } = ripple;
      overlays.push({ kind: 'ripple', area: rippleArea, shownAt, goneAt: hiddenAt + hideMs });
    }
    const bounds = this.window.getBounds();
    const area = isOnScreen(this.window) && isInCaptures(this.window) ? areaOf(bounds) : undefined;
    if (area) {
      const areaWithShadow = areaOf(grow(bounds, shadowWidth()));
      const goneAt = this.#concealedAt + hideMs;
      overlays.push({ kind: 'window', area, areaWithShadow, shownAt: 0, goneAt });
    }
    return overlays;
  }

  #release(): void {
    this.#pendingCaptures = Math.max(0, this.#pendingCaptures - 1);
    if (this.#pendingCaptures) return;
    clearTimeout(this.#captureTimer);
    reveal(this.window);
  }
}

/** Expresses a rectangle in fractions of an area. */
const toFractions = (area: Rect, { x, y, width, height }: Rect): Rect => ({
  x: (x - area.x) / area.width,
  y: (y - area.y) / area.height,
  width: width / area.width,
  height: height / area.height,
});

const delay = (milliseconds: number) =>
  new Promise<void>((resolve) => {
    if (milliseconds) setTimeout(resolve, milliseconds);
    else resolve();
  });
