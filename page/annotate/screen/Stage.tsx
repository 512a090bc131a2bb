/*
 * Joins the canvas to the editor store: pointer events become state updates, and the painter draws
 * from the store. Presses, moves and releases form one interaction, kept in the state and not in
 * this component. A release may leave a pending crop, which is then carried out here. A right
 * click selects what is under it and opens the menu, whose position is the only state held
 * locally.
 */
import {
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
  type MouseEvent,
  type PointerEvent,
} from 'react';
import { toPicture } from '#model/annotation/view';
import type { Point } from '#model/geometry';
import { Empty } from '#page/ui/notices';
import { useTranslation } from '#page/ui/text/translation';
import type { DecodedPictures } from '../canvas/decoded-pictures';
import { startPainting } from '../canvas/painter';
import type { GuideMode } from '../mode';
import { performCrop } from '../picture-actions';
import { doubleClick, drag, getCursor, press, release, selectAt } from '../state/pointer';
import { commitText } from '../state/typing';
import { resizeArea } from '../state/view';
import { useEditor, useEditorStore } from './context';
import { EditorMenu, menuEntries, type MenuPosition } from './EditorMenu';
import { TextBox } from './TextBox';

interface StageProps {
  readonly pictures: DecodedPictures;
  readonly onAutoCrop?: GuideMode['onAutoCrop'];
}

/** The editing area: the canvas, with the text box and the context menu over it. */
export function Stage({ pictures, onAutoCrop }: StageProps) {
  const { t } = useTranslation();
  const store = useEditorStore();
  const canvas = useRef<HTMLCanvasElement>(null);
  const cursor = useEditor(getCursor);
  const hasLoadFailed = useEditor((state) => state.hasLoadFailed);
  const [menu, setMenu] = useState<MenuPosition>();

  // The value returned by startPainting is React's cleanup, so the old painter is ended before one
  // starts for another store or set of pictures.
  useEffect(() => {
    if (canvas.current) return startPainting(canvas.current, store, pictures);
  }, [store, pictures]);
  // Observing also reports the first size, so the state learns the area's size without a separate
  // measurement. The size is in CSS pixels, like the pointer positions.
  useLayoutEffect(() => {
    const observer = new ResizeObserver(([observed]) => {
      if (!observed) return;
      const { width, height } = observed.contentRect;
      store.update((state) => resizeArea(state, { width, height }));
    });
    if (canvas.current) observer.observe(canvas.current);
    return () => observer.disconnect();
  }, [store]);

  // The order matters. Typed text is committed before the press works on the state, whichever
  // button is used. The canvas is focused before the press, because the press may open a text box
  // that then takes the focus.
  function handlePointerDown(event: PointerEvent<HTMLCanvasElement>) {
    store.update(commitText);
    event.currentTarget.focus({ preventScroll: true });
    if (event.button !== 0) return;
    // With the capture, a drag goes on outside the area, and a release outside the window ends it.
    event.currentTarget.setPointerCapture(event.pointerId);
    store.update((state) => press(state, positionOf(event), event.shiftKey));
  }
  function handlePointerMove(event: PointerEvent) {
    // Moves without an interaction are dropped here, so mere hovering doesn't update the store.
    if (store.getState().interaction) store.update((state) => drag(state, positionOf(event)));
  }
  // An ordinary release arrives twice, as pointerup with a position and then as a lost capture
  // without one. Once the first has ended the interaction, the second stops at the check. If the
  // capture is lost with no pointerup, the drag ends without a position.
  function endDrag(at?: Point) {
    if (!store.getState().interaction) return;
    store.update((state) => release(state, at));
    // Read again after the update, since it is the release that may set a pending crop.
    const { pendingCrop } = store.getState();
    if (pendingCrop) void performCrop(store, pendingCrop, onAutoCrop);
  }
  function handleContextMenu(event: MouseEvent) {
    event.preventDefault();
    if (store.getState().interaction) return;
    const position = positionOf(event);
    // Selecting comes before reading the state, so that the entries fit the annotation under the
    // pointer. With Shift the selection stays as it was.
    if (!event.shiftKey) store.update((state) => selectAt(state, position));
    const state = store.getState();
    if (!menuEntries(state).length) return;
    // The menu is placed in window coordinates, but pasting needs a point in the picture, so the
    // same click is kept in both.
    const at = { x: event.clientX, y: event.clientY };
    setMenu({ at, pastePos: toPicture(state.viewTransform, position) });
  }

  return (
    // The margin keeps the picture clear of the tab that hides the tools.
    <div className="relative ml-5 min-h-0 flex-1 overflow-clip">
      <canvas
        ref={canvas}
        data-autofocus
        tabIndex={-1}
        aria-label={t('stepGuide.tooltips.editImage')}
        className="absolute size-full touch-none outline-none"
        style={{ cursor }}
        // The press would take the focus back from a text box that it has just opened.
        onMouseDown={(event) => event.preventDefault()}
        onPointerDown={handlePointerDown}
        onPointerMove={handlePointerMove}
        onPointerUp={(event) => endDrag(positionOf(event))}
        onLostPointerCapture={() => endDrag()}
        onDoubleClick={(event) => store.update((state) => doubleClick(state, positionOf(event)))}
        onContextMenu={handleContextMenu}
      />
      <TextBox />
      {hasLoadFailed && (
        <div role="alert" className="absolute inset-0 grid place-items-center">
          <Empty icon="image_not_supported" title={t('imageEditor.errors.load')} />
        </div>
      )}
      {menu && <EditorMenu {...menu} onClose={() => setMenu(undefined)} />}
    </div>
  );
}

/**
 * Turns window coordinates into CSS pixels from the canvas's top left corner. With the canvas at
 * 300, 60, a click at 420, 100 gives 120, 40. It must be called while the event is being handled,
 * as currentTarget is not set afterwards.
 */
function positionOf({ clientX, clientY, currentTarget }: MouseEvent): Point {
  const { left, top } = currentTarget.getBoundingClientRect();
  return { x: clientX - left, y: clientY - top };
}
