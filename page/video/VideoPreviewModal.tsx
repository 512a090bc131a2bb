import { type ReactNode, useEffect, useRef, useState } from 'react';
import { messageOf } from '#model/errors';
import { desktop } from '#page/outside/desktop';
import { Button } from '#page/ui/controls/Button';
import { Notice } from '#page/ui/notices';
import { type CloseRequest, Dialog } from '#page/ui/overlays/Dialog';
import { useTranslation } from '#page/ui/text/translation';
import { DialogTitle } from './options/DialogTitle';
import type { VideoPreviewState } from './video-job';

/** Shown below a smaller player, with buttons of its own in place of Cancel and Save. */
export interface PreviewPanel {
  readonly content: ReactNode;
  readonly actions: ReactNode;
  /** Escape does not close the dialog while a panel shows. */
  readonly onEscape: (() => void) | undefined;
}

interface VideoPreviewProps extends VideoPreviewState {
  onClose(): void;
  readonly panel?: PreviewPanel;
  /** A button before Cancel and Save. */
  readonly extraAction?: ReactNode;
  /** Controls of the window that stay usable above the dialog. */
  readonly children?: ReactNode;
}

/** Plays a finished MP4 and saves copies of it. The file is streamed, and never read into the page. */
export function VideoPreviewModal(props: VideoPreviewProps) {
  const { videoSrc, filePath, fileName, warnings, onKept, onClose } = props;
  const { panel, extraAction, children } = props;
  const { t } = useTranslation();
  const player = useRef<HTMLVideoElement>(null);
  const [isSaving, setSaving] = useState(false);
  const [saveError, setSaveError] = useState<string>();
  /** The name that the user chose for the last copy. */
  const [savedName, setSavedName] = useState<string>();
  useEffect(() => {
    player.current?.play().catch((error: unknown) => console.warn('Autoplay prevented:', error));
  }, []);

  async function save() {
    setSaveError(undefined);
    setSavedName(undefined);
    setSaving(true);
    try {
      const result = await desktop.videoSaveFileTo(filePath, fileName);
      if (result.success) {
        setSavedName(result.savedPath.split(/[/\\]/).at(-1));
        onKept();
      } else setSaveError(result.error);
    } catch (error) {
      setSaveError(messageOf(error));
    }
    setSaving(false);
  }

  function handleClose(by: CloseRequest) {
    if (by === 'escape' && panel) panel.onEscape?.();
    else if (by !== 'backdrop') onClose();
  }
  return (
    <Dialog
      title={<DialogTitle icon="movie" title={t('videoExport.previewTitle')} subtitle={fileName} />}
      className="max-w-4xl"
      onClose={handleClose}
      actions={
        panel ? (
          panel.actions
        ) : (
          <>
            {extraAction}
            <Button onClick={onClose}>{t('common.cancel')}</Button>
            <Button kind="primary" icon="save" busy={isSaving} onClick={() => void save()}>
              {t('common.save')}
            </Button>
          </>
        )
      }
    >
      <div className="grid gap-3">
        {saveError && (
          <Notice tone="danger">
            {t('export.notSaved', fileName)}
            <br />
            {saveError}
          </Notice>
        )}
        {savedName && (
          <Notice tone="success">{t('notifications.exportCompleted', savedName)}</Notice>
        )}
        {warnings.map((warning) => (
          <Notice key={warning} tone="warning">
            {warning}
          </Notice>
        ))}
        {/* oxlint-disable-next-line jsx-a11y/media-has-caption -- the subtitles are part of the picture */}
        <video
          ref={player}
          src={videoSrc}
          controls
          controlsList="nodownload"
          className={`mx-auto aspect-video rounded-lg object-cover ${panel ? 'w-[min(100%,30vh*16/9)]' : 'w-[min(100%,60vh*16/9)]'}`}
        />
        {panel?.content}
      </div>
      {children}
    </Dialog>
  );
}
