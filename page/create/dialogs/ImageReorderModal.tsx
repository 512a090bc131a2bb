import { useState } from 'react';
import { urlOf } from '#page/drawing/blob-url';
import { Button, IconButton } from '#page/ui/controls/Button';
import { FilesChooser } from '#page/ui/controls/FileChooser';
import { Icon } from '#page/ui/Icon';
import { Notice } from '#page/ui/notices';
import { Dialog, Modal } from '#page/ui/overlays/Dialog';
import { useTranslation } from '#page/ui/text/translation';
import {
  leftOutMessage,
  type ReadImages,
  readImages,
  runImageImportGeneration,
} from '../sources/images';
import { ImageTiles } from './ImageTiles';

interface ImageReorderProps extends ReadImages {
  onClose(): void;
}

/** Lets the user order, remove and add the pictures that a guide is made of. */
export function ImageReorderModal({ onClose, ...initial }: ImageReorderProps) {
  const { t } = useTranslation();
  const [images, setImages] = useState(initial.images);
  const [leftOut, setLeftOut] = useState(initial.leftOut);
  const [isReading, setReading] = useState(false);
  const [previewed, setPreviewed] = useState<Blob>();

  async function add(files: readonly File[]) {
    setReading(true);
    const read = await readImages(files);
    setImages((latest) => [...latest, ...read.images]);
    setLeftOut(read.leftOut);
    setReading(false);
  }
  function generate() {
    onClose();
    void runImageImportGeneration(images);
  }
  return (
    <Dialog
      title={t('imageReorder.title')}
      className="max-w-4xl"
      onClose={onClose}
      actions={
        <>
          <Button onClick={onClose}>{t('common.cancel')}</Button>
          <Button kind="primary" disabled={images.length === 0 || isReading} onClick={generate}>
            {t('imageReorder.generateGuide')}
          </Button>
        </>
      }
    >
      <div className="grid gap-4">
        <p className="text-muted">{t('imageReorder.subtitle')}</p>
        {leftOut.length > 0 && <Notice tone="warning">{leftOutMessage(leftOut)}</Notice>}
        <ImageTiles images={images} onChange={setImages} onPreview={setPreviewed}>
          <FilesChooser accept="image/png, image/jpeg" multiple onChoose={add}>
            {(open) => (
              <Button
                className="h-auto min-h-36 flex-col border-dashed whitespace-normal"
                busy={isReading}
                onClick={open}
              >
                <Icon name="add_photo_alternate" />
                {t('imageReorder.addMoreImages')}
              </Button>
            )}
          </FilesChooser>
        </ImageTiles>
      </div>
      {previewed && <Preview image={previewed} onClose={() => setPreviewed(undefined)} />}
    </Dialog>
  );
}

function Preview({ image, onClose }: { readonly image: Blob; onClose(): void }) {
  const { t } = useTranslation();
  return (
    <Modal
      aria-label={t('imageReorder.preview')}
      className="relative size-full max-w-none cursor-zoom-out overflow-hidden"
      onClose={onClose}
      onClick={onClose}
    >
      <img
        src={urlOf(image)}
        alt={t('imageReorder.preview')}
        className="absolute inset-0 size-full object-contain p-12"
      />
      <IconButton icon="close" title={t('common.close')} className="absolute top-2 right-2" />
    </Modal>
  );
}
