import { useEffect, useEffectEvent, useState } from 'react';
import { CLOSING_MS, ImageEditor } from '#page/annotate/ImageEditor';
import type { EditorInput } from '#page/annotate/loading';
import type { GuideMode } from '#page/annotate/mode';
import { isImageEditorOpen, reportDiscard } from '#page/guides/image-editor';
import { waitForHiding } from '#page/hub/jobs/hiding';
import { handleAutoBlur } from './auto-blur';
import { handleDeleteImageFromEditor, handleSaveFrame, type EditTarget } from './edit-frame';
import { lateBlurs, withLateBlurs } from './late-blurs';
import { MassCrops } from './mass-crop';

interface StepImageEditorProps extends EditorInput {
  readonly target: EditTarget;
  onClose(): void;
}

/** The image editor over the main window, on the picture of one step. */
export function StepImageEditor({ target, onClose, ...input }: StepImageEditorProps) {
  const [isClosing, setClosing] = useState(false);
  const { guideId, frameIndex } = target;
  const [massCrops] = useState(() => new MassCrops(guideId));
  const close = useEffectEvent(onClose);
  useEffect(() => {
    if (!isClosing) return;
    const timer = setTimeout(() => close(), CLOSING_MS);
    return () => clearTimeout(timer);
  }, [isClosing]);

  /** A window can also close just after a save. */
  const discard = useEffectEvent(() =>
    isClosing ? massCrops.takeBackUndone() : massCrops.discard(),
  );
  useEffect(() => {
    const endReport = reportDiscard(() => discard());
    return () => {
      endReport();
      void massCrops.takeBackUndone();
    };
  }, [massCrops]);

  async function deleteImage() {
    await handleDeleteImageFromEditor(target);
    setClosing(true);
  }
  const mode: GuideMode = {
    kind: 'guide',
    onAutoBlur(blur, picture) {
      // What an undone crop has cut off would later come back without the blur.
      void massCrops.takeBackUndone();
      void handleAutoBlur(guideId, { frameIndex, picture, blur });
    },
    lateBlurs: async () =>
      (await waitForHiding([guideId], isImageEditorOpen, frameIndex))
        ? lateBlurs(target, input.frame)
        : undefined,
    onAutoCrop: (crop, isInEffect) => massCrops.offer(frameIndex, crop, isInEffect),
    onCancel: () => massCrops.discard(),
  };
  return (
    <ImageEditor
      {...input}
      mode={mode}
      isClosing={isClosing}
      savesIfInterrupted
      onSave={async (edited, carryOver) =>
        handleSaveFrame(
          target,
          await withLateBlurs(target, edited, { frame: input.frame, carryOver }),
        )
      }
      onDelete={deleteImage}
      onClose={() => setClosing(true)}
    />
  );
}
