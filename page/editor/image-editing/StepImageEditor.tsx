import { useEffect, useEffectEvent, useState } from 'react';
import { CLOSING_MS, ImageEditor } from '#page/annotate/ImageEditor';
import type { EditorInput } from '#page/annotate/loading';
import { handleDeleteImageFromEditor, handleSaveFrame, type EditTarget } from './edit-frame';

interface StepImageEditorProps extends EditorInput {
  readonly target: EditTarget;
  onClose(): void;
}

/** The image editor over the main window, on the picture of one step. */
export function StepImageEditor({ target, onClose, ...input }: StepImageEditorProps) {
  const [isClosing, setClosing] = useState(false);
  const close = useEffectEvent(onClose);
  useEffect(() => {
    if (!isClosing) return;
    const timer = setTimeout(() => close(), CLOSING_MS);
    return () => clearTimeout(timer);
  }, [isClosing]);

  async function deleteImage() {
    await handleDeleteImageFromEditor(target);
    setClosing(true);
  }
  return (
    <ImageEditor
      {...input}
      mode={{ kind: 'guide' }}
      isClosing={isClosing}
      onSave={(edited) => handleSaveFrame(target, edited)}
      onDelete={deleteImage}
      onClose={() => setClosing(true)}
    />
  );
}
