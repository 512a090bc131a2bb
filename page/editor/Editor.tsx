/*
 * Lays out the page of an open guide: a centred column of sections from the toolbar down to the
 * history, and beside it the parts that float above the column. The sections get no props and find
 * the guide themselves. Clicks and context menus bubble up to the outer element, which handles
 * them for all the content. Shortcuts are active for as long as this component is mounted.
 */
import { useShortcuts } from './commands/use-shortcuts';
import { DriveBanner } from './drive/controls';
import { EditHistory } from './EditHistory';
import { FloatingBackButton, ScrollToTopButton } from './FloatingButtons';
import { GuideIndex } from './GuideIndex';
import { GuideHeader } from './header/GuideHeader';
import { PublishedBanner } from './header/PublishedBanner';
import { LinkAddress } from './LinkAddress';
import { handleContentClick } from './links';
import { useReadOnly } from './open-guide';
import { ScreenshotMenu } from './picture/ScreenshotMenu';
import { ReadAloud } from './read-aloud/ReadAloud';
import { endDropTarget } from './steps/drag';
import { useSelectionMenu } from './steps/SelectionMenu';
import { StepList } from './steps/StepList';
import { Toolbar } from './toolbar/Toolbar';
import { VideoSection } from './videos/VideoSection';

/** The open guide as it will be read, editable in place. It is mounted anew for each guide. */
export function Editor() {
  // A read-only guide has no history card, and no handler for the selection's context menu.
  const isReadOnly = useReadOnly();
  // The hook gives two halves that belong together: the handler goes on the outer element, and the
  // menu must be rendered below.
  const { selectionMenu, handleSelectionContextMenu } = useSelectionMenu();
  useShortcuts();
  return (
    <div
      role="none"
      className="min-h-full overflow-x-clip"
      {...endDropTarget}
      onClick={handleContentClick}
      onContextMenu={isReadOnly ? undefined : handleSelectionContextMenu}
    >
      <div className="mx-auto flex max-w-[920px] flex-col gap-4 px-6 pt-6 pb-24 has-data-pinned:[--rte-toolbar-top:60px]">
        <FloatingBackButton />
        <Toolbar />
        <DriveBanner />
        <PublishedBanner />
        <GuideHeader />
        <VideoSection />
        <GuideIndex />
        <StepList />
        {!isReadOnly && <EditHistory />}
        <ScrollToTopButton />
      </div>
      <ReadAloud />
      {selectionMenu}
      <ScreenshotMenu />
      <LinkAddress />
    </div>
  );
}
