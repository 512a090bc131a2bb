/*
 * Puts the editor's screen together and connects it to its caller. Each mounted editor has one
 * store and one set of decoded pictures; the store reaches the controls through `EditorContext`,
 * the pictures go to `Stage`. A new input is loaded into that same store, and edits stay there
 * until a save passes them to `onSave`. The `mode` decides which controls appear and what happens
 * around closing: a guide can be told of a cancel, a recorder can switch between frames.
 */
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { layerEvents, useLayer } from '#page/ui/overlays/layers';
import { showModal } from '#page/ui/overlays/modals';
import { message } from '#page/ui/text/message';
import { useTranslation } from '#page/ui/text/translation';
import { AutoBlurPrompt } from './all-pictures/AutoBlurPrompt';
import { DecodedPictures } from './canvas/decoded-pictures';
import { isSameInput, loadFrame, type EditorInput } from './loading';
import type { EditorMode } from './mode';
import { checkUnsavedChanges, handleFinalSave, saveIfDirty, type SaveHandler } from './output';
import { rememberTools, storedTools } from './preferences';
import { EditorContext } from './screen/context';
import { FrameStrip } from './screen/FrameStrip';
import { useEditorKeys } from './screen/keys';
import { PictureControls } from './screen/PictureControls';
import { RecorderControls } from './screen/RecorderControls';
import { Stage } from './screen/Stage';
import { ToolColumn } from './screen/ToolColumn';
import { TopBar, ViewControls } from './screen/TopBar';
import { createEditorStore } from './state/store';

/**
 * The inherited input is the frame with its click point. A change in its values loads it anew,
 * while changed callbacks or flags leave the edits alone.
 */
export interface ImageEditorProps extends EditorInput {
  readonly mode: EditorMode;
  readonly onSave: SaveHandler;
  /** Called by Cancel, which asks nothing, and after a successful Save. */
  onClose(): void;
  /** Called once the user has confirmed it. */
  onDelete(): void;
  /** Plays the closing animation, which takes `CLOSING_MS`. */
  readonly isClosing?: boolean;
  /** Saves the changes if the editor is removed before the user has closed it, as by a forced sign-out. */
  readonly savesIfInterrupted?: boolean;
}

/**
 * The editor does not report the end of its animation, so a caller that wants to remove it
 * afterwards has to wait this long after setting `isClosing`.
 */
export const CLOSING_MS = 200;

/** Edits one frame, over the whole window. Nothing reaches the caller before `onSave`. */
export function ImageEditor(props: ImageEditorProps) {
  const { mode, onSave, onClose, onDelete, isClosing, savesIfInterrupted } = props;
  // At most one of these two is set, and the rest of the component tests them instead of
  // `mode.kind`.
  const recorder = mode.kind === 'recorder' ? mode : undefined;
  const guide = mode.kind === 'guide' ? mode : undefined;
  const { t } = useTranslation();
  // Created once per mount by the initializer, so a rerender or another frame keeps the store, and
  // with it the chosen tools.
  const [store] = useState(() => createEditorStore(storedTools()));
  const [pictures] = useState(() => new DecodedPictures());
  const [isStripVisible, setStripVisible] = useState(false);
  const layer = useRef<HTMLDivElement>(null);
  useLayer(layer, { modal: true });
  useEditorKeys(store, layer);
  useEffect(() => rememberTools(store), [store]);
  // An effect event sees the props of the latest render. A plain closure in the effect below would
  // keep the first `isClosing` and save even while the user is closing the editor.
  const handleRemoval = useEffectEvent(() => {
    if (savesIfInterrupted && !isClosing) void saveIfDirty(store, onSave);
  });
  // The empty list makes the cleanup run at the removal, not at each change of the props.
  useEffect(() => () => handleRemoval(), []);

  const input = useStableInput(props);
  useEffect(() => {
    const replaced = new AbortController();
    void loadFrame(store, pictures, input, replaced.signal);
    // Runs before the next input is loaded and at the removal, so that a slow load can be told
    // that its result is no longer wanted.
    return () => replaced.abort();
  }, [store, pictures, input]);

  async function handleSaveAndClose() {
    // Without a history no frame has been loaded. A recorder may then close although nothing was
    // saved; a guide stays open, as it does after a save that fails. It is read before the save,
    // so it describes the moment of the click.
    const isEmpty = !store.getState().history;
    if ((await handleFinalSave(store, onSave)) || (recorder && isEmpty)) onClose();
  }
  function handleCancel() {
    guide?.onCancel();
    onClose();
  }
  // The frame shown already is ignored. For another one, unsaved changes are settled first, and if
  // that does not succeed the recorder stays where it is. The new picture then arrives through the
  // props.
  async function showFrame(index: number) {
    if (!recorder || index === recorder.index) return;
    if (await checkUnsavedChanges(store, onSave)) recorder.onSelectFrame(index);
  }
  // Only asks; the deletion itself is left to `onDelete`. The index counts from 0, so the message
  // for index 0 names step 1.
  function handleDeleteClick() {
    showModal({
      type: 'warning',
      isDestructive: true,
      title: t(recorder ? 'recorder.confirmDeleteStepTitle' : 'modals.confirmDelete.imageTitle'),
      message: recorder
        ? message(t, 'recorder.confirmDeleteStepMessage', recorder.index + 1)
        : message(t, 'stepGuide.confirmDeleteImage'),
      confirmText: t('modals.confirmDelete.confirmText'),
      onConfirm: onDelete,
    });
  }

  return (
    <EditorContext value={store}>
      <div
        {...layerEvents()}
        ref={layer}
        popover="manual"
        role="dialog"
        aria-modal
        aria-label={t('stepGuide.tooltips.editImage')}
        inert={isClosing}
        style={{ transitionDuration: `${CLOSING_MS}ms` }}
        className={`dark inset-x-0 top-(--titlebar-height) bottom-0 flex flex-col overflow-hidden bg-page transition-[opacity,scale] starting:scale-[0.98] starting:opacity-0 ${isClosing ? 'scale-[0.98] opacity-0' : ''}`}
      >
        <TopBar
          isRecorderMode={Boolean(recorder)}
          onCancel={handleCancel}
          onSave={handleSaveAndClose}
        >
          {guide && <PictureControls mode={guide} onDelete={handleDeleteClick} />}
          {recorder && (
            <RecorderControls
              mode={recorder}
              isStripVisible={isStripVisible}
              onToggleStrip={() => setStripVisible(!isStripVisible)}
              onShowFrame={showFrame}
              onDelete={handleDeleteClick}
            />
          )}
        </TopBar>
        <div className="relative flex min-h-0 flex-1">
          {guide && <AutoBlurPrompt onAutoBlur={guide.onAutoBlur} />}
          {recorder && isStripVisible && <FrameStrip mode={recorder} onShowFrame={showFrame} />}
          <ToolColumn isRecorderMode={Boolean(recorder)} />
          <div className="flex min-w-0 flex-1 flex-col">
            <Stage pictures={pictures} onAutoCrop={guide?.onAutoCrop} />
            {recorder && (
              <footer className="flex items-center justify-center gap-1 border-t bg-surface p-1">
                <ViewControls />
              </footer>
            )}
          </div>
        </div>
      </div>
    </EditorContext>
  );
}

/** Keeps its identity until its values change. */
function useStableInput({ frame, initialClickPoint }: EditorInput): EditorInput {
  const given = { frame, initialClickPoint };
  const [input, setInput] = useState(given);
  // Setting state while rendering makes React render again at once, before the children, so they
  // never see the old input with new props. With equal values the older object is returned, and
  // the loading effect, which compares by identity, does not run again.
  if (!isSameInput(input, given)) setInput(given);
  return input;
}
