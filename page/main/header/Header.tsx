/*
 * Draws the bar at the top of the main window and picks its controls from the hub's current view.
 * The library gets the shortcuts for new guides, the viewer gets a way back, and both get the
 * search box. Visibility is a flag in the hub: while it is false, a negative margin equal to the
 * header's height pulls the bar up. React's focus events bubble, so focus reaching a control
 * inside sets the flag again.
 */
import { newGuideEntries } from '#page/create/menu/entries';
import { NewGuideButton } from '#page/create/menu/NewGuideButton';
import { handleBackToLibrary } from '#page/guides/library';
import { openDialog } from '#page/hub/dialogs';
import { useHub } from '#page/hub/store';
import { Button, IconButton } from '#page/ui/controls/Button';
import { useTranslation } from '#page/ui/text/translation';
import { tutorialTargets } from '#page/ui/tutorial-targets';
import { Bell } from '../jobs/Bell';
import { AccountMenu } from './AccountMenu';
import { Logo } from './Logo';
import { PinnedShortcuts } from './PinnedShortcuts';
import { SearchBox } from './SearchBox';
import { setHeaderVisible } from './visibility';

/** The controls that every view shares. Hidden, it lies behind the title bar, and returns with the focus. */
export function Header() {
  const { t } = useTranslation();
  // While a guide is being generated, the view the user came from counts. Going from 'library' to
  // 'generating' therefore keeps the library's controls in place.
  const place = useHub((hub) => (hub.view === 'generating' ? hub.previousView : hub.view));
  const isVisible = useHub((hub) => hub.isHeaderVisible);
  // The bell is unmounted while this dialog is open. Its wrapper stays, so the neighbouring
  // buttons do not move and the CSS anchor --bell keeps its position.
  const isBellLifted = useHub((hub) => hub.dialogs.some(({ name }) => name === 'videoPreview'));
  // In other views a flexible spacer takes the place of the search box and keeps the remaining
  // buttons at the right edge.
  const hasSearch = place === 'library' || place === 'viewer';
  return (
    <header
      className={`relative z-header h-16 flex-none border-b bg-surface transition-[margin] duration-300 ${isVisible ? '' : '-mt-16'}`}
      onFocus={() => setHeaderVisible(true)}
    >
      <div className="mx-auto flex h-full max-w-[1280px] items-center gap-1 px-4 lg:gap-2 lg:px-6">
        <Logo />
        {place === 'library' && (
          <>
            <NewGuideButton />
            <PinnedShortcuts entries={newGuideEntries} />
          </>
        )}
        {place === 'viewer' && (
          <Button kind="quiet" icon="chevron_left" onClick={() => void handleBackToLibrary()}>
            {t('common.backToLibrary')}
          </Button>
        )}
        {hasSearch ? <SearchBox hasDropdown={place === 'viewer'} /> : <span className="flex-1" />}
        <IconButton
          id={tutorialTargets.settingsButton}
          icon="settings"
          title={t('settings.title')}
          onClick={() => openDialog('settings', {})}
        />
        <div className="size-10 flex-none [anchor-name:--bell]">{!isBellLifted && <Bell />}</div>
        <AccountMenu />
      </div>
    </header>
  );
}
