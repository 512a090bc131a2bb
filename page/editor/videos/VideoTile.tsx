/*
 * Draws one video of the gallery: a thumbnail that opens the player, command icons, and a name
 * that turns into a text box when clicked. The tile keeps the draft of its name itself. Which tile
 * is being dragged is known to the parent, which passes it down as `draggedIndex` and hears of the
 * start, drop and end through callbacks, so that the other tiles can mark themselves too. Whether
 * this video is open comes from the shared player store, which a click on the thumbnail changes. A
 * read-only tile can be neither dragged nor renamed, but still opens the player.
 */
import { type DragEvent, useState } from 'react';
import type { GuideVideo } from '#model/guide/guide';
import { handleRenameVideo } from '#page/guides/operations/videos';
import { Icon } from '#page/ui/Icon';
import { useTranslation } from '#page/ui/text/translation';
import { Commands } from '../commands/Commands';
import { videoTileButtons } from '../commands/video-controls';
import { LineBox } from '../header/LineBox';
import { useOpener } from '../use-opener';
import { formatDuration } from './labels';
import { openPlayer, usePlayer } from './player-state';
import { useTextEdit } from './use-text-edit';
import { useVideoSource } from './use-video-source';

interface VideoTileProps {
  readonly guideId: string;
  readonly video: GuideVideo;
  readonly index: number;
  readonly name: string;
  readonly date: string;
  readonly time: string;
  readonly isReadOnly: boolean;
  /**
   * Undefined while no tile is dragged. A tile then refuses drops, so a file dragged in from
   * outside does not count as a move.
   */
  readonly draggedIndex: number | undefined;
  /** Called with the tile's index when its drag starts, and without when it ends. */
  onDrag(index: number | undefined): void;
  onDrop(index: number): void;
}

/**
 * These labels lie over the play button, so they let the pointer through to it.
 */
const LABEL =
  'pointer-events-none absolute rounded-sm bg-black/70 px-1.5 text-xs text-white tabular-nums';

export function VideoTile(props: VideoTileProps) {
  const { guideId, video, index, name, date, time, isReadOnly, draggedIndex } = props;
  const { t } = useTranslation();
  const edit = useTextEdit(name, (text) => {
    // Closing the box with the old text writes nothing. An emptied box does get through if there
    // was a name.
    if (text !== name) void handleRenameVideo(index, text);
  });
  // Compared with undefined, because an empty draft still means an open box.
  const isRenaming = edit.draft !== undefined;
  const nameButton = useOpener(isRenaming);
  const label = name || `${date} ${time}`;
  // While tile 2 is dragged, tile 2 fades and the others get a dashed outline as possible places
  // to drop. Without a drag, this look is not applied.
  const dragLook =
    draggedIndex === index
      ? 'opacity-50'
      : 'outline-2 outline-offset-4 outline-dashed outline-line';

  function handleDragStart(event: DragEvent) {
    // Drag events bubble, so a drag that begins on something inside the tile also arrives here.
    // Only a drag of the tile itself may move the video.
    if (event.target !== event.currentTarget) return;
    event.dataTransfer.effectAllowed = 'move';
    props.onDrag(index);
  }
  function handleDrop(event: DragEvent) {
    if (draggedIndex === undefined) return;
    event.preventDefault();
    props.onDrop(index);
  }
  return (
    <div
      role="none"
      draggable={!isReadOnly && !isRenaming}
      className={`group relative min-w-0 rounded-md ${draggedIndex === undefined ? '' : dragLook}`}
      onDragStart={handleDragStart}
      onDragOver={(event) => draggedIndex !== undefined && event.preventDefault()}
      onDrop={handleDrop}
      onDragEnd={() => props.onDrag(undefined)}
    >
      <Thumbnail video={video} index={index} label={label} />
      {!isReadOnly && (
        <div className="pointer-events-none absolute top-1 right-1 flex gap-1 opacity-0 transition-opacity group-hover:opacity-100 has-focus-visible:opacity-100 *:pointer-events-auto">
          <Commands as="icons" rows={videoTileButtons} target={{ guideId, video, index }} />
        </div>
      )}
      {edit.draft === undefined ? (
        <button
          ref={nameButton}
          type="button"
          disabled={isReadOnly}
          title={name || (isReadOnly ? undefined : t('stepGuide.clickToRename'))}
          className="mt-2 block w-full truncate text-left text-sm font-semibold enabled:hover:text-primary"
          onClick={edit.start}
        >
          {label}
        </button>
      ) : (
        <LineBox
          aria-label={t('library.actions.rename')}
          className="mt-1 min-h-0 px-2 py-0.5 text-sm"
          value={edit.draft}
          onChange={edit.setDraft}
          onSave={edit.save}
          onCancel={edit.cancel}
        />
      )}
      {name && <p className="text-xs text-muted">{date}</p>}
    </div>
  );
}

interface ThumbnailProps extends Pick<VideoTileProps, 'video' | 'index'> {
  readonly label: string;
}

/**
 * Loads only the metadata of the video, to learn its duration. A file that states none gives
 * Infinity, which `formatDuration` turns into undefined, so the corner stays empty; 65.4 seconds
 * read "1:05". Emptying the element clears the text, lest a new source show the duration of the
 * old one.
 */
function Thumbnail({ video, index, label }: ThumbnailProps) {
  const { t } = useTranslation();
  const [duration, setDuration] = useState<string>();
  // The visibility counts as well, because the selected index is 0 at rest and outlasts the
  // player. Without it, a tile would keep its ring after closing.
  const isPlaying = usePlayer(
    (player) => player.isVideoPlayerVisible && player.selectedVideoIndex === index,
  );
  const { sourceProps } = useVideoSource(video);
  // An entry that is not a File has no picture to load. It keeps its tile, with another icon and a
  // title that says why.
  const isReadable = video instanceof File;
  return (
    <div className="relative">
      <button
        type="button"
        aria-label={`${t('videoEditor.play')}: ${label}`}
        title={isReadable ? undefined : t('app.error.invalidVideoFile')}
        className={`relative grid aspect-video w-full place-items-center overflow-hidden rounded-md bg-black ${isPlaying ? 'ring-2 ring-primary' : ''}`}
        onClick={() => openPlayer(index)}
      >
        {isReadable && (
          <video
            {...sourceProps}
            muted
            preload="metadata"
            className="absolute inset-0 size-full object-cover"
            onEmptied={() => setDuration(undefined)}
            onLoadedMetadata={(event) => setDuration(formatDuration(event.currentTarget.duration))}
          />
        )}
        <span className="relative grid size-10 place-items-center rounded-full bg-black/60 text-white">
          <Icon name={isReadable ? 'play_arrow' : 'videocam_off'} />
        </span>
      </button>
      <span className={`${LABEL} top-1 left-1`}>{index + 1}</span>
      {isReadable && duration && <span className={`${LABEL} right-1 bottom-1`}>{duration}</span>}
    </div>
  );
}
