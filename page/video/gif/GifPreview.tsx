/*
 * Plays a GIF from memory and offers to restart or save it. Each image element gets an object URL
 * of its own, made when React attaches the element and revoked when it goes.
 */
import { type ReactNode, useCallback, useState } from 'react';
import type { ExportedFile } from '#page/export/contract';
import { Button } from '#page/ui/controls/Button';
import { Dialog } from '#page/ui/overlays/Dialog';
import { useTranslation } from '#page/ui/text/translation';
import { handleSaveGif } from './gif-run';

interface GifPreviewProps {
  readonly title: ReactNode;
  readonly file: ExportedFile;
  onClose(): void;
}

/** Plays a finished GIF. It stays open after a save. */
export function GifPreview({ title, file, onClose }: GifPreviewProps) {
  const { t } = useTranslation();
  // Serves as the `key` of the image: a new number makes React replace the element, which calls
  // `play` for the new one. `play` itself stays the same between renders, since a new function
  // would load the image again each time.
  const [restarts, setRestarts] = useState(0);
  // Images with one address share their animation, so a restart needs a new address as well as a new element.
  const play = useCallback(
    (image: HTMLImageElement) => {
      const address = URL.createObjectURL(file.blob);
      image.src = address;
      // React calls this when the element goes, on a restart or on close, so old addresses do not
      // keep the blob in memory.
      return () => URL.revokeObjectURL(address);
    },
    [file.blob],
  );
  return (
    <Dialog
      className="max-w-[60rem]"
      title={title}
      onClose={(by) => by !== 'backdrop' && onClose()}
      actions={
        <>
          <Button icon="refresh" className="mr-auto" onClick={() => setRestarts(restarts + 1)}>
            {t('common.restart')}
          </Button>
          <Button onClick={onClose}>{t('common.cancel')}</Button>
          <Button kind="primary" icon="save" onClick={() => void handleSaveGif(file)}>
            {t('common.save')}
          </Button>
        </>
      }
    >
      <img
        key={restarts}
        ref={play}
        alt={t('gifExport.previewTitle')}
        className="aspect-video max-h-[60vh] w-full rounded-lg bg-black object-contain"
      />
    </Dialog>
  );
}
