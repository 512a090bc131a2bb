import { useEffect, useId } from 'react';
import type { Guide, GuideVideo } from '#model/guide/guide';
import { recordedAt } from '#model/guide/recording-date';
import { useHub } from '#page/hub/store';
import { Button, IconButton } from '#page/ui/controls/Button';
import { Empty } from '#page/ui/notices';
import { Modal } from '#page/ui/overlays/Dialog';
import { useTranslation } from '#page/ui/text/translation';
import { useReadOnly } from '../open-guide';
import {
  confirmAndDeleteVideo,
  confirmAndTrimVideo,
  exportRecordings,
  handleAddStepFromFrame,
} from './actions';
import { selectVideo, showTrimEditor, usePlayer } from './player-state';
import { TrimEditor } from './TrimEditor';
import { type Playback, usePlayback } from './use-playback';
import { VideoNotes } from './VideoNotes';

interface PlayerPartProps {
  readonly guide: Guide;
  readonly index: number;
  onClose(): void;
}

interface VideoPlayerProps {
  /** Called once the player is on screen, so that a dialog opened from it lies on top. */
  readonly onShown?: () => void;
  onClose(): void;
}

/** Plays the selected recording. Only its close button closes it. */
export function VideoPlayer({ onShown, onClose }: VideoPlayerProps) {
  const { t } = useTranslation();
  const titleId = useId();
  const guide = useHub((hub) => hub.currentGuide);
  const isReadOnly = useReadOnly();
  const { selectedVideoIndex, isVideoEditorVisible } = usePlayer();
  const index = guide?.videoFiles?.[selectedVideoIndex] ? selectedVideoIndex : 0;
  const video = guide?.videoFiles?.[index];
  const { videoProps, playback } = usePlayback(video);
  useEffect(() => onShown?.(), [onShown]);
  if (!guide || !video) return null;

  const isReadable = video instanceof File;
  const isEditing = isVideoEditorVisible && !isReadOnly && isReadable;
  return (
    <Modal aria-labelledby={titleId} className="flex max-w-5xl flex-col overflow-hidden p-0">
      <PlayerHeader guide={guide} index={index} titleId={titleId} onClose={onClose} />
      <div className="grid min-h-0 gap-4 overflow-y-auto px-6 pb-6">
        {isReadable ? (
          // oxlint-disable-next-line jsx-a11y/media-has-caption -- A screen recording has none.
          <video
            {...videoProps}
            autoPlay
            controls={!isEditing}
            className={`w-full rounded-md bg-black ${isEditing ? 'h-[35vh]' : 'h-[52vh]'}`}
          >
            {t('stepGuide.videoNotSupported')}
          </video>
        ) : (
          <Empty icon="videocam_off" title={t('app.error.invalidVideoFile')} className="h-[52vh]" />
        )}
        {isEditing && (
          <TrimEditor
            playback={playback}
            onTrim={(range) => void confirmAndTrimVideo(guide.id, video, range)}
          />
        )}
        {!isReadOnly && (
          <VideoNotes key={index} index={index} note={guide.videoNotes?.[index] ?? ''} />
        )}
      </div>
      {!isReadOnly && <PlayerFooter {...{ guide, index, video, playback, isEditing, onClose }} />}
    </Modal>
  );
}

function PlayerHeader({ guide, index, titleId, onClose }: PlayerPartProps & { titleId: string }) {
  const { t } = useTranslation();
  const count = guide.videoFiles?.length ?? 0;
  const details = [recordedAt(guide, index)?.toLocaleString(), guide.videoAuthors?.[index]];
  function close() {
    showTrimEditor(false);
    onClose();
  }
  return (
    <header className="flex items-center gap-4 px-6 py-4">
      <div className="min-w-0 flex-1">
        <h2 id={titleId} className="truncate text-xl font-semibold">
          {guide.videoNames?.[index] || `Video ${index + 1}`}
        </h2>
        <p className="truncate text-xs text-muted">{details.filter(Boolean).join(' · ')}</p>
      </div>
      {count > 1 && (
        <div className="flex items-center gap-1 text-sm text-muted tabular-nums">
          <IconButton
            small
            icon="chevron_left"
            title={t('common.previous')}
            onClick={() => selectVideo((index + count - 1) % count)}
          />
          {`${index + 1} / ${count}`}
          <IconButton
            small
            icon="chevron_right"
            title={t('common.next')}
            onClick={() => selectVideo((index + 1) % count)}
          />
        </div>
      )}
      <IconButton small icon="close" title={t('common.close')} className="-mr-2" onClick={close} />
    </header>
  );
}

interface PlayerFooterProps extends PlayerPartProps {
  readonly video: GuideVideo;
  readonly playback: Playback;
  readonly isEditing: boolean;
}

function PlayerFooter({ guide, video, playback, isEditing, onClose }: PlayerFooterProps) {
  const { t } = useTranslation();
  const { element, duration } = playback;
  async function handleDelete() {
    if (await confirmAndDeleteVideo(guide.id, video)) onClose();
  }
  return (
    <footer className="flex flex-wrap gap-3 border-t border-line px-6 py-4">
      <Button
        kind="quiet"
        icon="delete"
        title={t('stepGuide.deleteVideo')}
        className="mr-auto text-danger"
        onClick={() => void handleDelete()}
      >
        {t('stepGuide.deleteVideo')}
      </Button>
      <Button
        icon="content_cut"
        aria-pressed={isEditing}
        disabled={!element}
        onClick={() => showTrimEditor(!isEditing)}
      >
        {t(isEditing ? 'videoEditor.closeEditor' : 'videoEditor.editVideo')}
      </Button>
      <Button
        icon="add_photo_alternate"
        title={t('stepGuide.actions.addStepFromFrame')}
        disabled={!element || duration === 0}
        onClick={() => element && void handleAddStepFromFrame(guide.id, element)}
      >
        {t('stepGuide.actions.addStepFromFrame')}
      </Button>
      <Button icon="download" onClick={exportRecordings}>
        {t('stepGuide.downloadVideo')}
      </Button>
    </footer>
  );
}
