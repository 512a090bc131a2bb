import {
  useEffectEvent,
  useLayoutEffect,
  useState,
  type KeyboardEvent,
  type KeyboardEventHandler,
  type RefObject,
  type SyntheticEvent,
} from 'react';
import { tabbable } from 'tabbable';

/*
 * What lies over the page: menus, popups and dialogs. All are in the browser's top layer, where the
 * last opened lies on top and nothing cuts it off, while in the document they stay where they were
 * written. So a menu inside a dialog or another menu counts as part of it.
 */

type NativeKeyboardEvent = globalThis.KeyboardEvent;

interface LayerOptions {
  /** A dialog: until it closes, keyboard and presses reach nothing below it. */
  readonly modal?: boolean;
  /** What the layer belongs to and stands beside. A press on it is not a press outside. */
  readonly anchor?: RefObject<HTMLElement | null>;
  onEscape?(): void;
  /** The mouse went down outside, with no dialog in between. It does there what it always does. */
  onPressOutside?(): void;
}

interface Layer {
  readonly element: HTMLElement;
  readonly modal: boolean;
  readonly anchor: HTMLElement | undefined;
  /** What may get the focus back, the best first. */
  readonly openers: readonly HTMLElement[];
  escape(): void;
  pressOutside(): void;
}

const layers: Layer[] = [];

/** Makes `ref` a layer from its first to its last moment on the page. It needs the attribute `popover="manual"`. */
export function useLayer(ref: RefObject<HTMLElement | null>, options: LayerOptions): void {
  const { modal = false, anchor } = options;
  // Asked while rendering: later a field of the layer has the focus already.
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
    if (!element.contains(document.activeElement)) startOf(element).focus();
    return () => {
      const { activeElement } = document;
      const hadFocus = activeElement === document.body || element.contains(activeElement);
      layers.splice(layers.indexOf(layer), 1);
      element.hidePopover();
      if (hadFocus) openers.find(canTakeFocus)?.focus({ preventScroll: true });
    };
  }, [ref, modal, anchor, openers]);
}

/** The focused element and, in case it goes away with a menu, what opened that menu. */
function possibleOpeners(): readonly HTMLElement[] {
  const { activeElement } = document;
  const focused = activeElement instanceof HTMLElement ? [activeElement] : [];
  return [...focused, ...layers.toReversed().flatMap((layer) => layer.openers)];
}

function canTakeFocus(element: HTMLElement): boolean {
  return element !== document.body && element.checkVisibility() && !element.matches(':disabled');
}

/** Where the keyboard begins: what asks for it, a field, else a dialog as a whole or the first control. */
function startOf(element: HTMLElement): HTMLOrSVGElement {
  const field =
    ':is(input, select, textarea, [contenteditable="true"]):not(:disabled, [type="hidden"])';
  return (
    element.querySelector<HTMLElement>('[data-autofocus]') ??
    element.querySelector<HTMLElement>(field) ??
    element.querySelector<HTMLElement>('[role="dialog"]') ??
    tabbable(element)[0] ??
    element
  );
}

/**
 * What a layer does with events, to be spread on its element: none of them reaches what the layer
 * stands in, such as a card that opens when it is clicked, nor the shortcuts of the page.
 * `onKeyDown` comes first and keeps a key to itself with `preventDefault`.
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
  if (event.key === 'Tab' && dialog) keepInside(dialog.element, event);
}

/** Goes round in a dialog: from its last control to the first, and back. */
function keepInside(element: HTMLElement, event: NativeKeyboardEvent) {
  const controls = tabbable(element);
  const end = event.shiftKey ? controls[0] : controls.at(-1);
  const focused = document.activeElement;
  // The dialog as a whole can have the focus too. Back from there one comes to the last control.
  const within =
    element.contains(focused) && (!event.shiftKey || focused?.matches(':not([tabindex="-1"])'));
  if (within && focused !== end) return;
  event.preventDefault();
  (event.shiftKey ? controls.at(-1) : controls[0])?.focus();
}

function handlePress(target: EventTarget | null) {
  if (!(target instanceof Node)) return;
  for (const layer of layers.toReversed()) {
    if (layer.modal || layer.element.contains(target) || layer.anchor?.contains(target)) return;
    layer.pressOutside();
  }
}

document.addEventListener('keydown', handleKey);
document.addEventListener('pointerdown', (event) => handlePress(event.target), { capture: true });
// A press in an embedded page, such as a video, is heard here only as the focus going there.
window.addEventListener('blur', () =>
  setTimeout(() => {
    if (document.activeElement?.matches('iframe')) handlePress(document.activeElement);
  }),
);
