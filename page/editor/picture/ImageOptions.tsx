/*
 * Shows a drop zone with buttons for the other picture sources, and passes a dropped file on to be
 * used for the target step. While files hover over it, local state highlights the zone; leaving or
 * dropping ends that.
 */
import { type DragEvent, useEffect, useRef, useState } from 'react';
import { Icon } from '#page/ui/Icon';
import { useInlineLayer } from '#page/ui/overlays/layers';
import { useTranslation } from '#page/ui/text/translation';
import type { StepTarget } from '../commands/command';
import { Commands } from '../commands/Commands';
import { pictureSources } from '../commands/picture-controls';
import { scrollToMiddle } from '../scrolling';
import { handleImageFile, hideImageOptions } from './actions';

/** Stands in the place of a missing picture: a drop zone, with the other ways to get one. */
export function ImageOptions({ target }: { readonly target: StepTarget }) {
  const { t } = useTranslation();
  const panel = useRef<HTMLDivElement>(null);
  const [isFileOver, setFileOver] = useState(false);
  useInlineLayer(panel, () => hideImageOptions(target.step.id));
  useEffect(() => scrollToMiddle(panel.current), []);

  // Serves both entering and moving over. Without preventDefault the browser would refuse the
  // drop.
  function handleDragOver(event: DragEvent) {
    event.preventDefault();
    event.stopPropagation();
    // The files themselves cannot be read before the drop, only the kinds of data. Dragged text
    // does not highlight the zone.
    setFileOver(event.dataTransfer.types.includes('Files'));
  }
  function handleDrop(event: DragEvent) {
    event.preventDefault();
    event.stopPropagation();
    setFileOver(false);
    // Only the first of several files is used. A drop without files, such as text, changes
    // nothing.
    const [file] = event.dataTransfer.files;
    if (file) void handleImageFile(target, file);
  }
  return (
    <div
      ref={panel}
      className={`empty gap-3 py-8 ${isFileOver ? 'border-primary bg-primary-soft' : ''}`}
      onDragEnter={handleDragOver}
      onDragOver={handleDragOver}
      onDragLeave={() => setFileOver(false)}
      onDrop={handleDrop}
    >
      <Icon name="add_photo_alternate" />
      <p>{t('stepGuide.imageDropZone')}</p>
      <div className="flex flex-wrap justify-center gap-2">
        <Commands as="buttons" rows={pictureSources} target={target} />
      </div>
    </div>
  );
}
