/*
 * Lays out the library's navigation as a column of fixed entries, folders and tags, with a handle
 * at its side for changing the width. The width is state of Sidebar: the handle reports each
 * accepted width through onResize, and the new value comes back to it as a prop. Whether the
 * column shows depends on the user's settings.
 */
import { type PointerEvent, useRef, useState } from 'react';
import { useSession } from '#page/session/session';
import { useTranslation } from '#page/ui/text/translation';
import { useLibrary } from '../state';
import { FixedEntries } from './FixedEntries';
import { FolderEntries, FoldersHeader } from './Folders';
import { SectionToggle } from './SectionToggle';
import { TagsSection } from './TagsSection';

const defaultWidth = 280;
/**
 * Both limits are themselves allowed widths.
 */
const minWidth = 241;
const maxWidth = 599;

/** The library's navigation. It stays in view while the list scrolls, and scrolls by itself if it is too tall. */
export function Sidebar() {
  // Hides the column by a class instead of unmounting it, so the width, the open sections and the
  // tag search survive while it is hidden.
  const isVisible = useSession(({ userSettings }) => userSettings.isSidebarVisible);
  const [width, setWidth] = useState(defaultWidth);
  return (
    <div className={`sticky top-0 h-[100cqh] flex-none ${isVisible ? 'flex' : 'hidden'}`}>
      <nav
        className="group/sidebar overflow-x-hidden overflow-y-auto py-6 pr-2 [scrollbar-width:thin] not-hover:[scrollbar-color:transparent_transparent]"
        style={{ width }}
      >
        <FixedEntries />
        <hr className="my-4" />
        <FoldersSection />
        <TagsSection />
      </nav>
      <ResizeHandle width={width} onResize={setWidth} />
    </div>
  );
}

function FoldersSection() {
  const { t } = useTranslation();
  const [isExpanded, setExpanded] = useState(true);
  const direction = useLibrary((state) => state.folderSortDirection);
  return (
    <>
      <FoldersHeader
        sortTitle={direction === 'asc' ? 'Ordenar Z-A' : 'Ordenar A-Z'}
        newTitle={t('common.new')}
        newClassName="opacity-0 group-hover/sidebar:opacity-100 focus-visible:opacity-100"
      >
        <SectionToggle isExpanded={isExpanded} onToggle={() => setExpanded(!isExpanded)}>
          {t('library.folders.title')}
        </SectionToggle>
      </FoldersHeader>
      {isExpanded && <FolderEntries emptyText={t('library.folders.noFolders')} />}
    </>
  );
}

function ResizeHandle({
  width,
  onResize,
}: {
  readonly width: number;
  onResize(width: number): void;
}) {
  /** The pointer's position less the width. The sidebar does not begin at the window's edge. */
  const origin = useRef(0);

  // Capturing the pointer keeps the move events coming when it leaves the narrow handle. Pressing
  // at 300 with a width of 280 stores an origin of 20, so moving to 350 gives a width of 330.
  function startResizing(event: PointerEvent) {
    event.preventDefault();
    event.currentTarget.setPointerCapture(event.pointerId);
    origin.current = event.clientX - width;
  }
  function resize(event: PointerEvent) {
    // Without a press there is no capture, so merely passing over the handle changes nothing. The
    // browser drops the capture on release, which ends the drag without a handler for it.
    if (!event.currentTarget.hasPointerCapture(event.pointerId)) return;
    const next = Math.round(event.clientX - origin.current);
    // A width out of range is ignored, not clamped, so the last accepted one stays: a jump from
    // 580 to 605 leaves 580.
    if (next >= minWidth && next <= maxWidth) onResize(next);
  }
  return (
    <div
      role="separator"
      aria-orientation="vertical"
      className="group flex w-4 cursor-col-resize justify-center py-6"
      onPointerDown={startResizing}
      onPointerMove={resize}
    >
      <i className="w-0.5 rounded-full transition-colors group-hover:bg-primary" />
    </div>
  );
}
