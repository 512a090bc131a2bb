import { useEffect, useState } from 'react';
import { useShallow } from 'zustand/react/shallow';
import { formatRecordingDate, recordedAt } from '#model/guide/recording-date';
import { videosOf } from '#model/guide/videos';
import { startIntermediateRecording } from '#page/create/start-recording';
import { handleReorderVideos } from '#page/guides/operations/videos';
import { currentHub, useHub } from '#page/hub/store';
import { preference } from '#page/outside/preference';
import { Icon } from '#page/ui/Icon';
import { useTranslation } from '#page/ui/text/translation';
import { endOf } from '../commands/command';
import { useReadOnly } from '../open-guide';
import { resetPlayer } from './player-state';
import { VideoTile } from './VideoTile';

const collapsed = preference('veldo_video_section_collapsed', false);

/** The guide's recordings, as a gallery that can be collapsed. */
export function VideoSection() {
  const { t } = useTranslation();
  const isReadOnly = useReadOnly();
  const videos = useHub((hub) => hub.currentGuide?.videoFiles) ?? [];
  const [isCollapsed, setCollapsed] = useState(() => videos.length === 0 || collapsed.get());
  useEffect(() => resetPlayer, []);
  if (isReadOnly && !videos.some((video) => video instanceof File)) return null;

  function toggle() {
    collapsed.set(!isCollapsed);
    setCollapsed(!isCollapsed);
  }
  return (
    <section data-guide-section aria-label={t('stepGuide.videos')} className="card">
      <button
        type="button"
        aria-expanded={!isCollapsed}
        className="flex w-full items-center gap-2 rounded-lg px-6 py-4 text-lg font-semibold hover:bg-ink/5"
        onClick={toggle}
      >
        {t('stepGuide.videos')}
        <span className="tag tone-neutral">{videos.length}</span>
        <Icon
          name={isCollapsed ? 'expand_more' : 'expand_less'}
          className="ml-auto text-[20px] text-muted"
        />
      </button>
      {!isCollapsed && <Gallery isReadOnly={isReadOnly} />}
    </section>
  );
}

function Gallery({ isReadOnly }: { readonly isReadOnly: boolean }) {
  const guide = useHub(
    useShallow(({ currentGuide: open }) => {
      if (!open) return undefined;
      return { id: open.id, createdAt: open.createdAt, language: open.language, ...videosOf(open) };
    }),
  );
  const [draggedIndex, setDraggedIndex] = useState<number>();

  function drop(index: number) {
    if (draggedIndex !== undefined && draggedIndex !== index) {
      void handleReorderVideos(draggedIndex, index);
    }
    setDraggedIndex(undefined);
  }
  return (
    <div className="grid grid-cols-[repeat(auto-fill,minmax(220px,1fr))] gap-4 px-6 pt-2 pb-6">
      {guide?.videoFiles?.map((video, index) => (
        <VideoTile
          key={index}
          guideId={guide.id}
          video={video}
          index={index}
          name={guide.videoNames?.[index] ?? ''}
          {...formatRecordingDate(recordedAt(guide, index), guide.language)}
          isReadOnly={isReadOnly}
          draggedIndex={draggedIndex}
          onDrag={setDraggedIndex}
          onDrop={drop}
        />
      ))}
      {!isReadOnly && <AddRecordingTile />}
    </div>
  );
}

function AddRecordingTile() {
  const { t } = useTranslation();
  function record() {
    const { currentGuide } = currentHub();
    if (currentGuide) startIntermediateRecording(endOf(currentGuide));
  }
  return (
    <button
      type="button"
      className="group flex self-start aspect-video w-full flex-col items-center justify-center gap-1 rounded-md border-2 border-dashed border-line p-2 text-sm text-muted hover:border-primary hover:text-ink"
      onClick={record}
    >
      <span className="flex group-hover:hidden">
        <Icon name="add" />
      </span>
      <span className="hidden size-6 place-items-center group-hover:grid">
        <span className="size-4 animate-pulse rounded-full bg-danger" />
      </span>
      {t('stepGuide.actions.addRecording')}
    </button>
  );
}
