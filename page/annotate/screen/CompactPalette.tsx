/*
 * Draws a column of tool buttons and, beside one of them, a popup with its options. Entering a
 * button's wrapper, or reaching the button by keyboard, records the tool and the popup's direction
 * in `hover`; leaving the wrapper clears it after a delay. One timer serves all the buttons, so
 * showing a popup first has to cancel the pending hide. Clicking goes to the store instead, and
 * the active tool comes back from there.
 */
import { useEffect, useRef, useState, type PointerEvent } from 'react';
import { IconButton } from '#page/ui/controls/Button';
import { useTranslation } from '#page/ui/text/translation';
import { chooseTool } from '../state/options';
import { selectedObjects } from '../state/state';
import { getOptionsCategory, tools, type Tool } from '../tools';
import { useEditor, useEditorStore } from './context';
import { OptionsPanel } from './OptionsPanel';

/** Lets the pointer cross the gap between a button and its popup. */
const HIDE_DELAY_MS = 300;
/**
 * An assumed height, used to choose the direction before the popup exists to be measured.
 */
const POPUP_HEIGHT = 300;

interface Hover {
  readonly tool: Tool;
  readonly opensUpwards: boolean;
}

/** The recording window's tools: one column of icons, whose options open beside the one under the pointer. */
export function CompactPalette() {
  const { t } = useTranslation();
  const store = useEditorStore();
  const order = useEditor((state) => state.toolOrder.filter((tool) => !tools[tool].guideOnly));
  const activeTool = useEditor((state) => state.activeTool);
  const [hover, setHover] = useState<Hover>();
  const hideTimer = useRef<number>(undefined);
  // Cancels a pending hide when the palette is unmounted.
  useEffect(() => () => clearTimeout(hideTimer.current), []);

  function show(tool: Tool, element: Element) {
    // Otherwise the timer started on leaving the last button would close this popup within 300 ms.
    clearTimeout(hideTimer.current);
    const { top } = element.getBoundingClientRect();
    // Opens upwards only if there is too little room below and enough above. In a window 800 high,
    // a top of 600 leaves 200 below, so it opens upwards; in one 500 high, a top of 250 has too
    // little either way, so it opens downwards.
    setHover({ tool, opensUpwards: innerHeight - top < POPUP_HEIGHT && top > POPUP_HEIGHT });
  }
  function hideSoon() {
    clearTimeout(hideTimer.current);
    hideTimer.current = window.setTimeout(() => setHover(undefined), HIDE_DELAY_MS);
  }
  // The popup is a child of the wrapper that has the pointer handlers, so moving onto it counts as
  // entering again and keeps it open.
  return (
    <div className="flex w-16 flex-col gap-1 border-r bg-surface py-2">
      {order.map((tool) => (
        <div
          key={tool}
          className="relative flex min-h-0 justify-center"
          onPointerEnter={(event: PointerEvent) => show(tool, event.currentTarget)}
          onPointerLeave={hideSoon}
        >
          <IconButton
            icon={tools[tool].icon}
            title={t(tools[tool].label)}
            aria-pressed={tool === activeTool}
            className="h-10 max-h-full min-h-0"
            onFocus={(event) => event.target.matches(':focus-visible') && show(tool, event.target)}
            onClick={() => store.update((state) => chooseTool(state, tool))}
          />
          {hover?.tool === tool && <OptionsPopup {...hover} />}
        </div>
      ))}
    </div>
  );
}

/** Not a `Popup` of the kit, which would take the focus and the editor's keys as the pointer passes by. */
function OptionsPopup({ tool, opensUpwards }: Hover) {
  const { t } = useTranslation();
  // The category depends on the selection as well as the tool, so the popup can change while it is
  // open. Without a category nothing is shown.
  const category = useEditor((state) => getOptionsCategory(tool, selectedObjects(state)));
  if (!category) return null;
  return (
    <section
      className={`menu absolute left-full z-10 grid w-60 grid-cols-1 gap-3 p-4 ${opensUpwards ? 'bottom-0' : 'top-0'}`}
    >
      <h3 className="text-sm font-semibold text-muted">{t(tools[tool].label)}</h3>
      <OptionsPanel category={category} isRecorderMode />
    </section>
  );
}
