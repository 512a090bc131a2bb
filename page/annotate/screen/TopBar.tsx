/*
 * Renders the editor's upper bar: the caller's controls, undo and redo, the view controls, then
 * Cancel and Save. A command button reads its enabled state from the store and, when clicked,
 * passes the current state through `runCommand` in a store update. Cancel and Save go to the
 * caller's callbacks instead. The components need an `EditorContext` around them, or
 * `useEditorStore` throws.
 */
import type { ReactNode } from 'react';
import { Button, IconButton } from '#page/ui/controls/Button';
import { useTranslation } from '#page/ui/text/translation';
import { commands, runCommand, type Command } from '../commands';
import { fitViewToImage } from '../state/view';
import { useEditor, useEditorStore } from './context';

interface TopBarProps {
  readonly isRecorderMode: boolean;
  onCancel(): void;
  onSave(): void;
  /** The controls on the left. */
  readonly children: ReactNode;
}

/** In the recording window it is also the handle that moves the window. */
export function TopBar({ isRecorderMode, onCancel, onSave, children }: TopBarProps) {
  const { t } = useTranslation();
  // While saving, Cancel is disabled and Save shows that it is busy. The value 'picture' disables
  // Save but leaves Cancel usable.
  const busy = useEditor((state) => state.busy);
  // Buttons are taken out of the drag region, because the window would otherwise take their clicks
  // as the start of a move.
  const dragRegion = isRecorderMode ? '[app-region:drag] [&_button]:[app-region:no-drag]' : '';
  return (
    <header
      className={`flex flex-wrap items-center gap-1 border-b bg-surface px-3 py-2 ${dragRegion}`}
    >
      {children}
      <span className="flex-1" />
      <Separator />
      <CommandButton command={commands.undo} />
      <CommandButton command={commands.redo} />
      <Separator />
      {!isRecorderMode && (
        <>
          <ViewControls />
          <Separator />
        </>
      )}
      <Button kind="quiet" disabled={busy === 'saving'} onClick={onCancel}>
        {t('common.cancel')}
      </Button>
      <Button
        kind="primary"
        icon="check_circle"
        className="ml-1"
        disabled={busy === 'picture'}
        busy={busy === 'saving'}
        onClick={onSave}
      >
        {t('common.save')}
      </Button>
    </header>
  );
}

/** Select all, and the zoom. */
export function ViewControls() {
  const { t } = useTranslation();
  const store = useEditorStore();
  // Rounded inside the selector, so a zoom step from 0.501 to 0.502 stays at 50 and causes no
  // render.
  const percentage = useEditor((state) => Math.round(state.viewTransform.scale * 100));
  return (
    <>
      <CommandButton command={commands.selectAll} />
      <Separator />
      <CommandButton command={commands.zoomOut} />
      <CommandButton command={commands.zoomIn} />
      <Button
        kind="quiet"
        title={t('imageEditor.tools.fitToScreen')}
        className="w-16 px-0 tabular-nums"
        onClick={() => store.update(fitViewToImage)}
      >
        {percentage}%
      </Button>
    </>
  );
}

export function Separator() {
  return <hr aria-orientation="vertical" className="h-6 border-t-0 border-l lg:mx-1" />;
}

function CommandButton({ command }: { readonly command: Command }) {
  const { t } = useTranslation();
  const store = useEditorStore();
  const isEnabled = useEditor(command.isEnabled);
  return (
    <IconButton
      icon={command.icon}
      title={t(command.label)}
      disabled={!isEnabled}
      onClick={() => store.update((state) => runCommand(state, command))}
    />
  );
}
