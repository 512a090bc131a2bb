import { startTransition, useEffect, useState } from 'react';
import type { Translate } from '#locales/translate';
import { handleBulkImportVeldFiles } from '#page/create/import-files';
import { type Hub, useHub } from '#page/hub/store';
import { Icon } from '#page/ui/Icon';
import { ScrollArea } from '#page/ui/ScrollArea';
import { useTranslation } from '#page/ui/text/translation';
import { refuseDrop, useFileDrop } from './drag';
import { DriveList } from './drive/DriveList';
import { GuideList } from './GuideList';
import { Sidebar } from './sidebar/Sidebar';
import { Toolbar } from './toolbar/Toolbar';

export const libraryScrollAreaId = 'library-scroll-area';

/** The user's guides: the sidebar chooses which, and the toolbar how they show. */
export function Library() {
  const { t } = useTranslation();
  const title = useHub((hub) => filterTitle(hub, t));
  const isCloud = useHub((hub) => hub.libraryActiveFilter.type === 'cloud');
  const [isFirstFrame, setFirstFrame] = useState(true);
  useEffect(() => startTransition(() => setFirstFrame(false)), []);
  const fileDrop = useFileDrop((files) => void handleBulkImportVeldFiles(files));
  return (
    // The sidebar takes its height from this container. The padding keeps the focus clear of the toolbar.
    // It rises as a whole: content that rises in it would overflow it, and a scroll bar would flash.
    <ScrollArea
      id={libraryScrollAreaId}
      className="animate-rise scroll-pt-20 [container-type:size] [scrollbar-gutter:stable_both-edges]"
    >
      <div
        className="mx-auto flex min-h-[calc(100%+var(--top-errors-height,0px))] max-w-[1280px] px-6"
        onDragOver={refuseDrop}
      >
        <Sidebar />
        <section className="relative min-w-0 flex-1 py-6" {...fileDrop.handlers}>
          <Toolbar title={title} />
          {isCloud ? (
            <DriveList label={title} />
          ) : (
            <GuideList label={title} isFirstFrame={isFirstFrame} />
          )}
          {fileDrop.isOver && <DropOverlay />}
        </section>
      </div>
    </ScrollArea>
  );
}

function filterTitle({ libraryActiveFilter: filter, folders }: Hub, t: Translate): string {
  switch (filter.type) {
    case 'folder':
      return folders.find(({ id }) => id === filter.id)?.name ?? t('library.folders.all');
    case 'tag':
      return `# ${filter.id}`;
    case 'favorites':
      return t('library.folders.favorites');
    case 'cloud':
      return t('library.folders.cloud');
    case 'trash':
      return t('library.trash');
    default:
      return t('library.folders.all');
  }
}

function DropOverlay() {
  const { t } = useTranslation();
  return (
    <div className="pointer-events-none absolute inset-x-0 inset-y-4 z-header rounded-lg border-2 border-dashed border-primary bg-primary-soft/90">
      {/* The list can be far taller than the window. */}
      <p className="sticky top-1/3 grid justify-items-center gap-2 p-8 text-lg font-semibold text-primary">
        <Icon name="add" className="text-[64px]" />
        {t('library.dropZone')}
      </p>
    </div>
  );
}
