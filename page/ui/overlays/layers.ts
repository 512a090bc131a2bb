import {
  useEffectEvent,
  useLayoutEffect,
  useState,
  type KeyboardEvent,
  type KeyboardEventHandler,
  type RefObject,
  type SyntheticEvent,
} from 'react';
import { type FocusableElement, tabbable } from 'tabbable';

/*
 * Overlays: menus, popups and dialogs. They render in the browser's top layer, which stacks them in
 * opening order and never clips them, but keep their place in the DOM. A menu nested in a dialog or
 * another menu therefore counts as part of it.
 */

type NativeKeyboardEvent = globalThis.KeyboardEvent;

interface LayerOptions {
  /** Blocks keyboard and pointer input to everything below. */
  readonly modal?: boolean;
  /** The element the layer is positioned against. Clicking it is not an outside click. */
  readonly anchor?: RefObject<HTMLElement | null>;
  onEscape?(): void;
  /** Called on an outside pointerdown, unless a modal is on top. The event is not cancelled. */
  onPressOutside?(): void;
}

interface Layer {
  readonly element: HTMLElement;
  readonly modal: boolean;
  readonly anchor: HTMLElement | undefined;
  /** Candidates for restoring the focus, best first. */
  readonly openers: readonly HTMLElement[];
  escape(): void;
  pressOutside(): void;
}

const layers: Layer[] = [];

/** Shows `ref` as a layer while it is mounted. The element needs `popover="manual"`. */
export function useLayer(ref: RefObject<HTMLElement | null>, options: LayerOptions): void {
  const { modal = false, anchor } = options;
  // Captured during render: by the time effects run, a field in the layer may have the focus.
  const [openers] = useState(possibleOpeners);
  const escape = useEffectEvent(() => options.onEscape?.());
  const pressOutside = useEffectEvent(() => options.onPressOutside?.());

  useLayoutEffect(() => {
    const element = ref.current;
    if (!element) return;
    const source = anchor?.current ?? undefined;
    const layer: Layer = {
      element,
      modal,
      anchor: source,
      openers,
      escape: () => escape(),
      pressOutside: () => pressOutside(),
    };
    element.showPopover({ source });
    layers.push(layer);
    if (!element.contains(document.activeElement)) initialFocusTarget(element).focus();
    return () => {
      const { activeElement } = document;
      const hadFocus = activeElement === document.body || element.contains(activeElement);
      layers.splice(layers.indexOf(layer), 1);
      element.hidePopover();
      if (hadFocus) openers.find(canTakeFocus)?.focus({ preventScroll: true });
    };
  }, [ref, modal, anchor, openers]);
}

/** Whether no menu, popup or dialog lies above this layer. */
export function isTopLayer(element: HTMLElement | null): boolean {
  return layers.at(-1)?.element === element;
}

/**
 * Closes a panel that lies in the page's flow as popups close: on Escape or a press outside it. It stays until the
 * button is released, or the page would shift under the pointer and the click would miss its target.
 */
export function useInlineLayer(ref: RefObject<HTMLElement | null>, onClose: () => void): void {
  const close = useEffectEvent(onClose);
  useLayoutEffect(() => {
    const element = ref.current;
    if (!element) return;
    const dismiss = () => close();
    const layer: Layer = {
      element,
      modal: false,
      anchor: undefined,
      openers: [],
      escape: dismiss,
      pressOutside: () => window.addEventListener('pointerup', dismiss, { once: true }),
    };
    layers.push(layer);
    return () => {
      layers.splice(layers.indexOf(layer), 1);
      window.removeEventListener('pointerup', dismiss);
    };
  }, [ref]);
}

/** Whether a dialog covers the page. */
export function isModalOpen(): boolean {
  return topDialog() !== undefined;
}

/** The dialog that takes the input. */
export function topDialog(): HTMLElement | undefined {
  return layers.findLast((layer) => layer.modal)?.element;
}

/** Returns the focused element, then the openers of open layers in case it unmounts with one. */
function possibleOpeners(): readonly HTMLElement[] {
  const { activeElement } = document;
  const focused = activeElement instanceof HTMLElement ? [activeElement] : [];
  return [...focused, ...layers.toReversed().flatMap((layer) => layer.openers)];
}

function canTakeFocus(element: HTMLElement): boolean {
  return element !== document.body && element.checkVisibility() && !element.matches(':disabled');
}

/** In order of preference: `data-autofocus`, a field, the dialog itself, the first control. */
function initialFocusTarget(element: HTMLElement): HTMLOrSVGElement {
  const controls = tabbable(element);
  return (
    element.querySelector<HTMLElement>('[data-autofocus]') ??
    controls.find((control) => control.matches('input, select, textarea, [contenteditable]')) ??
    element.querySelector<HTMLElement>('[role="dialog"]') ??
    controls[0] ??
    element
  );
}

/**
 * Event handlers to spread on a layer's element. They stop events from bubbling to ancestors (such
 * as a clickable card) and page shortcuts. `onKeyDown` runs first and can consume a key with
 * `preventDefault`.
 */
export function layerEvents(onKeyDown?: KeyboardEventHandler<HTMLDivElement>) {
  return {
    onKeyDown(event: KeyboardEvent<HTMLDivElement>) {
      onKeyDown?.(event);
      handleKey(event.nativeEvent);
      event.stopPropagation();
    },
    onClick: stop,
    onDoubleClick: stop,
    onMouseDown: stop,
    onPointerDown: stop,
    onContextMenu: stop,
    onDragStart: stop,
  };
}

function stop(event: SyntheticEvent) {
  event.stopPropagation();
}

function handleKey(event: NativeKeyboardEvent) {
  const top = layers.at(-1);
  if (!top || event.defaultPrevented || event.isComposing) return;
  if (event.key === 'Escape') {
    event.preventDefault();
    top.escape();
  }
  const dialog = layers.findLast((layer) => layer.modal);
  if (event.key === 'Tab' && dialog) trapFocus(dialog.element, event);
}

/** What stays above all layers, such as the tutorial's card. A press on it closes none, and Tab reaches it. */
function aboveLayers(): HTMLElement | null {
  return document.querySelector('[data-above-layers]');
}

/** Wraps Tab and Shift+Tab around at the ends of a dialog. */
function trapFocus(element: HTMLElement, event: NativeKeyboardEvent) {
  const above = aboveLayers();
  const parts = above && !above.contains(element) ? [element, above] : [element];
  const controls = parts.flatMap((part) => tabbable(part));
  const end = event.shiftKey ? controls[0] : controls.at(-1);
  const focused = document.activeElement;
  // The dialog element itself can be focused; Shift+Tab from there goes to the last control.
  const within =
    parts.some((part) => part.contains(focused)) &&
    (!event.shiftKey || focused?.matches(':not([tabindex="-1"])'));
  if (within && focused !== end) return;
  event.preventDefault();
  const ahead = focused === document.body ? beyondLostFocus(controls, event.shiftKey) : [];
  (ahead.length ? ahead : controls).at(event.shiftKey ? -1 : 0)?.focus();
}

/** The element that had the focus last, then its ancestors. Weak, so that no closed screen stays in memory. */
let focusPath: readonly WeakRef<EventTarget>[] = [];

/** A button that is removed or disabled drops the focus. Returns the controls after, or before, the place where it was. */
function beyondLostFocus(controls: readonly FocusableElement[], backwards: boolean) {
  const place = focusPath
    .map((target) => target.deref())
    .find((target): target is Element => target instanceof Element && target.isConnected);
  if (!place) return [];
  const side = backwards ? Node.DOCUMENT_POSITION_PRECEDING : Node.DOCUMENT_POSITION_FOLLOWING;
  return controls.filter((control) => place.compareDocumentPosition(control) & side);
}

function handlePress(target: EventTarget | null) {
  if (!(target instanceof Node) || aboveLayers()?.contains(target)) return;
  for (const layer of layers.toReversed()) {
    if (layer.modal || layer.element.contains(target) || layer.anchor?.contains(target)) return;
    layer.pressOutside();
  }
}

document.addEventListener('keydown', handleKey);
document.addEventListener('focusin', (event) => {
  focusPath = event.composedPath().map((target) => new WeakRef(target));
});
document.addEventListener('pointerdown', (event) => handlePress(event.target), { capture: true });
// A click inside an iframe, such as a video, is only observable as a window blur.
window.addEventListener('blur', () =>
  setTimeout(() => {
    if (document.activeElement?.matches('iframe')) handlePress(document.activeElement);
  }),
);
