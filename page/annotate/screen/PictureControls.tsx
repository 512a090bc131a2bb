/*
 * Offers the actions on the whole picture: deleting, resizing, adding or replacing an image,
 * copying and saving. Most buttons hand the editor store to an action defined elsewhere, while
 * deletion is left to the caller. The component itself keeps only whether the resize dialog is
 * open and whether its proportions are locked. CopyButton and FileButton add the passing
 * confirmation and the file chooser.
 */
import { useEffect, useRef, useState } from 'react';
import { IconButton } from '#page/ui/controls/Button';
import type { Glyph } from '#page/ui/glyphs';
import { useTranslation } from '#page/ui/text/translation';
import type { GuideMode } from '../mode';
import { handleCopyToClipboard, handleSaveImageToFile } from '../output';
import {
  handleAddImage,
  handleFileReplacement,
  handleReplaceFromClipboard,
  handleResizeImage,
} from '../picture-actions';
import { currentEntry } from '../state/state';
import { useEditor, useEditorStore } from './context';
import { ImageResizeModal } from './ImageResizeModal';
import { Separator } from './TopBar';

/**
 * How long the copy button shows its tick, in milliseconds.
 */
const COPIED_MS = 2000;

interface PictureControlsProps {
  readonly mode: GuideMode;
  onDelete(): void;
}

/** The left of the top bar in the main window: what can be done with the picture as a whole. */
export function PictureControls({ mode, onDelete }: PictureControlsProps) {
  const { t } = useTranslation();
  const store = useEditorStore();
  // Undefined while there is no current entry. The resize button then opens nothing, and a dialog
  // already open disappears.
  const picture = useEditor((state) => currentEntry(state)?.baseImage);
  const [isResizing, setResizing] = useState(false);
  // Kept here and not in the dialog, which is unmounted on closing and would forget the choice.
  const [maintainAspectRatio, setMaintainAspectRatio] = useState(true);
  // The dialog's key holds the picture's size. If that goes from 800x600 to 400x300 while the
  // dialog is open, the key changes and the form starts again from the new size.
  return (
    <>
      <IconButton
        icon="delete"
        title={t('common.delete')}
        className="hover:text-danger"
        onClick={onDelete}
      />
      <Separator />
      <IconButton
        icon="aspect_ratio"
        title={t('imageEditor.resize.title')}
        onClick={() => setResizing(Boolean(picture))}
      />
      <FileButton
        icon="add_photo_alternate"
        title={t('imageEditor.tools.addImage')}
        onChoose={(file) => handleAddImage(store, file)}
      />
      <Separator />
      <CopyButton mode={mode} />
      <IconButton
        icon="save"
        title={t('imageEditor.tools.saveImage')}
        onClick={() => handleSaveImageToFile(store, mode)}
      />
      <Separator />
      <IconButton
        icon="content_paste"
        title={t('imageEditor.tools.paste')}
        onClick={() => handleReplaceFromClipboard(store)}
      />
      <FileButton
        icon="file_upload"
        title={t('imageEditor.tools.upload')}
        onChoose={(file) => handleFileReplacement(store, file)}
      />
      {isResizing && picture && (
        <ImageResizeModal
          key={`${picture.width}x${picture.height}`}
          picture={picture}
          isLocked={maintainAspectRatio}
          onLockChange={setMaintainAspectRatio}
          onResize={(size) => handleResizeImage(store, size)}
          onClose={() => setResizing(false)}
        />
      )}
    </>
  );
}

function CopyButton({ mode }: Pick<PictureControlsProps, 'mode'>) {
  const { t } = useTranslation();
  const store = useEditorStore();
  const [isCopied, setCopied] = useState(false);
  // Takes the tick away after COPIED_MS. The cleanup stops the timer when the button is unmounted
  // or the tick goes early. Another successful copy meanwhile leaves isCopied true, so the first
  // timer runs on.
  useEffect(() => {
    if (!isCopied) return;
    const timer = setTimeout(() => setCopied(false), COPIED_MS);
    return () => clearTimeout(timer);
  }, [isCopied]);
  // The tick waits for the copy to finish and depends on its result; a result of false shows the
  // plain icon.
  return (
    <IconButton
      icon={isCopied ? 'check_circle' : 'content_copy'}
      title={t('imageEditor.tools.copy')}
      className={isCopied ? 'text-success' : ''}
      onClick={async () => setCopied(await handleCopyToClipboard(store, mode))}
    />
  );
}

interface FileButtonProps {
  readonly icon: Glyph;
  readonly title: string;
  onChoose(file: File): void;
}

/**
 * The file input is hidden, and the visible button opens it by a click through the ref. The
 * chooser thus looks like the other icon buttons.
 */
function FileButton({ icon, title, onChoose }: FileButtonProps) {
  const chooser = useRef<HTMLInputElement>(null);
  return (
    <>
      <IconButton icon={icon} title={title} onClick={() => chooser.current?.click()} />
      <input
        ref={chooser}
        hidden
        type="file"
        accept="image/*"
        onChange={({ target }) => {
          // Must be read before the value is cleared, since clearing it also empties the input's
          // file list.
          const file = target.files?.[0];
          // Otherwise choosing the same file again would not be reported.
          target.value = '';
          // No file means that nothing was chosen, and onChoose is not called.
          if (file) onChoose(file);
        }}
      />
    </>
  );
}
