import { type DragEvent, useState } from 'react';
import { Button } from '#page/ui/controls/Button';
import { FilesChooser } from '#page/ui/controls/FileChooser';
import { Icon } from '#page/ui/Icon';
import { Dialog } from '#page/ui/overlays/Dialog';
import { useTranslation } from '#page/ui/text/translation';
import type { UploadKind } from './upload-kinds';

interface FileUploadProps {
  readonly kind: UploadKind;
  onClose(): void;
}

/** A drop zone that also opens the file dialog. */
export function FileUpload({ kind, onClose }: FileUploadProps) {
  const { t } = useTranslation();
  const [selected, setSelected] = useState<readonly File[]>([]);
  const [isDragging, setDragging] = useState(false);

  function submit([first, ...others]: readonly File[]) {
    if (!first) return;
    onClose();
    void kind.receive([first, ...others]);
  }
  function take(files: readonly File[]) {
    if (files.length === 0) return;
    const taken = kind.allowMultiple ? files : files.slice(0, 1);
    if (kind.autoSubmit) submit(taken);
    else setSelected(taken);
  }
  function handleDragOver(event: DragEvent) {
    event.preventDefault();
    setDragging(true);
  }
  function handleDrop(event: DragEvent) {
    event.preventDefault();
    setDragging(false);
    take([...event.dataTransfer.files]);
  }
  return (
    <Dialog
      icon={<Icon name={kind.icon} />}
      title={t(kind.title)}
      className="max-w-xl"
      onClose={(by) => by !== 'backdrop' && onClose()}
      actions={
        <>
          <Button onClick={onClose}>{t('common.cancel')}</Button>
          {selected.length > 0 && (
            <Button kind="primary" onClick={() => submit(selected)}>
              {t('fileUpload.generateGuide')}
            </Button>
          )}
        </>
      }
    >
      <FilesChooser accept={kind.accept} multiple={kind.allowMultiple} onChoose={take}>
        {(open) => (
          <button
            type="button"
            data-autofocus
            className={`flex min-h-64 w-full cursor-pointer flex-col items-center justify-center gap-2 rounded-lg border-2 border-dashed p-8 text-center *:pointer-events-none hover:border-primary ${isDragging ? 'border-primary bg-primary-soft' : 'bg-subtle'}`}
            onClick={open}
            onDragOver={handleDragOver}
            onDragLeave={() => setDragging(false)}
            onDrop={handleDrop}
          >
            <Icon name={kind.icon} className="text-[48px] text-muted" />
            <span>
              <b className="font-semibold text-primary">{t('fileUpload.clickToUpload')}</b>{' '}
              {t('fileUpload.orDragAndDrop')}
            </span>
            <span className="text-sm text-muted">{t(kind.description)}</span>
            {selected[0] && (
              <span className="mt-2 max-w-full truncate font-semibold">
                {t('fileUpload.selected')}: {selected[0].name}
              </span>
            )}
          </button>
        )}
      </FilesChooser>
    </Dialog>
  );
}
