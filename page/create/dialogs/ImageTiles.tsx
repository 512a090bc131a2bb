import { type DragEvent, type ReactNode, useState } from 'react';
import { urlOf } from '#page/drawing/blob-url';
import { IconButton } from '#page/ui/controls/Button';
import { useTranslation } from '#page/ui/text/translation';

interface ImageTilesProps {
  readonly images: readonly Blob[];
  onChange(images: readonly Blob[]): void;
  onPreview(image: Blob): void;
  /** A last tile, which takes no part in the dragging. */
  readonly children: ReactNode;
}

interface Drag {
  readonly image: Blob;
  /** The last other tile that was entered. It stays the target wherever the drag ends. */
  readonly target?: Blob;
  readonly isInGrid?: boolean;
}

/** A grid of numbered pictures that are ordered by dragging. */
export function ImageTiles({ images, onChange, onPreview, children }: ImageTilesProps) {
  const { t } = useTranslation();
  const [drag, setDrag] = useState<Drag>();

  function enter(target: Blob) {
    if (drag && target !== drag.image) setDrag({ ...drag, target, isInGrid: true });
  }
  function leaveGrid({ currentTarget, relatedTarget }: DragEvent) {
    const staysInside = relatedTarget instanceof Node && currentTarget.contains(relatedTarget);
    if (drag && !staysInside) setDrag({ ...drag, isInGrid: false });
  }
  function endDrag() {
    setDrag(undefined);
    if (!drag?.target) return;
    const others = images.filter((image) => image !== drag.image);
    onChange(others.toSpliced(images.indexOf(drag.target), 0, drag.image));
  }
  return (
    <div
      role="none"
      className="grid grid-cols-4 gap-4"
      onDragOver={(event) => drag && event.preventDefault()}
      onDragLeave={leaveGrid}
    >
      {images.map((image, index) => (
        <div
          key={urlOf(image)}
          role="none"
          draggable
          className={`group card relative h-36 ${image === drag?.image ? 'opacity-40' : ''} ${drag?.isInGrid && image === drag.target ? 'border-primary bg-primary-soft ring-2 ring-primary' : ''}`}
          onDragStart={() => setDrag({ image })}
          onDragEnter={() => enter(image)}
          onDragEnd={endDrag}
        >
          <button
            type="button"
            className="block size-full cursor-grab rounded-lg p-2"
            onClick={() => onPreview(image)}
          >
            <img
              src={urlOf(image)}
              alt={`Paso ${index + 1}`}
              draggable={false}
              decoding="async"
              className="size-full object-contain"
            />
          </button>
          <span className="number pointer-events-none absolute top-2 left-2">{index + 1}</span>
          <IconButton
            icon="delete"
            title={t('imageReorder.deleteImage')}
            small
            className="absolute top-2 right-2 bg-surface opacity-0 shadow-sm group-focus-within:opacity-100 group-hover:opacity-100"
            onClick={() => onChange(images.toSpliced(index, 1))}
          />
        </div>
      ))}
      {children}
    </div>
  );
}
