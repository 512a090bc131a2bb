/*
 * Shows the tool palette beside the canvas and, in the main window, the options that go with the
 * chosen tool or the selection. The recorder gets the compact palette instead. Tool choice and
 * tool order live in the editor store, so the palette and the options follow the same state. Only
 * the visibility of the column is local.
 */
import { useState } from 'react';
import { clickPointOf, frameOf } from '#model/annotation/editor-entry';
import { canRemoveFocus } from '#model/guide/frames/focus';
import { Button, IconButton } from '#page/ui/controls/Button';
import { useTranslation } from '#page/ui/text/translation';
import { MassCropSwitch } from '../all-pictures/MassCropSwitch';
import { handleFocus, handleRemoveFocus } from '../picture-actions';
import { chooseTool } from '../state/options';
import { currentEntry, selectedObjects, type EditorState } from '../state/state';
import { getOptionsCategory, reorderTools, tools, type Tool } from '../tools';
import { CompactPalette } from './CompactPalette';
import { useEditor, useEditorStore } from './context';
import { useDragToReorder } from './drag-to-reorder';
import { OptionsPanel } from './OptionsPanel';

/** The tools and their options, with the tab that hides them. */
export function ToolColumn({ isRecorderMode }: { readonly isRecorderMode: boolean }) {
  const { t } = useTranslation();
  // Lasts as long as this component is mounted. Hiding unmounts the palette and the options, but
  // the tool and its order remain in the store.
  const [isVisible, setVisible] = useState(true);
  return (
    <aside className="relative z-10 flex flex-none">
      {isVisible && (isRecorderMode ? <CompactPalette /> : <FullColumn />)}
      <IconButton
        icon={isVisible ? 'chevron_left' : 'chevron_right'}
        title={t(isVisible ? 'imageEditor.tools.hideToolbar' : 'imageEditor.tools.showToolbar')}
        className="absolute top-1/2 left-full h-12 w-5 -translate-y-1/2 rounded-l-none border-l-0 border-line [--ground:var(--surface-color)]"
        onClick={() => setVisible(!isVisible)}
      />
    </aside>
  );
}

function FullColumn() {
  const isCropping = useEditor((state) => state.activeTool === 'crop');
  // Depends on the selection as well as the tool, so selecting an annotation can change which
  // options appear. Without a category the panel is left out.
  const category = useEditor((state) =>
    getOptionsCategory(state.activeTool, selectedObjects(state)),
  );
  // The crop tool adds its two controls above any options. The recorder mode is fixed at false
  // because only the main window uses this column.
  return (
    <div className="w-56 overflow-y-auto border-r bg-surface">
      <Palette />
      <div className="grid grid-cols-1 gap-4 border-t p-4">
        {isCropping && <FocusButton />}
        {isCropping && <MassCropSwitch />}
        {category && <OptionsPanel category={category} isRecorderMode={false} />}
      </div>
    </div>
  );
}

function Palette() {
  const { t } = useTranslation();
  const store = useEditorStore();
  const order = useEditor((state) => state.toolOrder);
  const activeTool = useEditor((state) => state.activeTool);
  // The dragged tool and the target are named by the tools themselves, not by position. The new
  // order is worked out from the one last rendered and replaces toolOrder in the state.
  const dragProps = useDragToReorder<Tool>((dragged, target) =>
    store.update({ toolOrder: reorderTools(order, dragged, target) }),
  );
  return (
    <div className="grid grid-cols-2 gap-1 p-2">
      {order.map((tool) => (
        <Button
          {...dragProps(tool)}
          key={tool}
          kind="quiet"
          icon={tools[tool].icon}
          title={t(tools[tool].label)}
          aria-pressed={tool === activeTool}
          className="h-14 cursor-grab flex-col gap-1 px-1 text-xs font-normal ring-primary aria-pressed:font-semibold data-dragged:scale-90 data-dragged:opacity-40 data-drop-target:ring-2"
          onClick={() => store.update((state) => chooseTool(state, tool))}
        >
          <span className="max-w-full truncate">{t(tools[tool].label)}</span>
        </Button>
      ))}
    </div>
  );
}

/**
 * Icon, label and handler are kept together, so the button can't show one action and run the
 * other. Being constants, they also let focusActionOf return the same object for the same choice.
 */
const focusActions = {
  focus: { icon: 'center_focus_strong', label: 'imageEditor.tools.focus', run: handleFocus },
  remove: {
    icon: 'center_focus_weak',
    label: 'imageEditor.tools.removeFocus',
    run: handleRemoveFocus,
  },
} as const;

/**
 * Chooses at most one action. Removal is asked about first, so it wins where both might apply.
 * Focusing is offered only for an entry that isn't focused yet and has a click point to focus on;
 * without a click point, or without an entry, there is no action.
 */
function focusActionOf(state: EditorState) {
  const entry = currentEntry(state);
  if (!entry) return undefined;
  if (canRemoveFocus(frameOf(entry))) return focusActions.remove;
  return !entry.isFocused && clickPointOf(entry) ? focusActions.focus : undefined;
}

function FocusButton() {
  const { t } = useTranslation();
  const store = useEditorStore();
  const action = useEditor(focusActionOf);
  // With no action to offer, the button is left out and not merely disabled.
  if (!action) return null;
  return (
    <Button
      icon={action.icon}
      title={t(action.label)}
      className="whitespace-normal"
      onClick={() => action.run(store)}
    >
      {t(action.label)}
    </Button>
  );
}
