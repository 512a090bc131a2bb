/*
 * Renders the logo button and handles its click. A click first navigates, then, two animation
 * frames later, turns the built-in logo once. The logo set in the user's settings is an image
 * without the ref, so for it the turn does nothing.
 */
import { useRef } from 'react';
import fallbackLogoUrl from '#assets/veldo-logo.svg';
import { handleBackToLibrary } from '#page/guides/library';
import { setLibraryActiveFilter } from '#page/hub/new-guide-defaults';
import { allGuidesFilter } from '#page/hub/state';
import { currentHub } from '#page/hub/store';
import { libraryScrollAreaId } from '#page/library/Library';
import { useSession } from '#page/session/session';
import { useTranslation } from '#page/ui/text/translation';

const spinMs = 250;

/** The user's logo, or else the program's. It leads to the top of the whole library. */
export function Logo() {
  const { t } = useTranslation();
  const logo = useSession((session) => session.userSettings.logo);
  // Null while the user's own logo is shown. It is read inside the second frame callback, not at
  // the click, so it reflects what is rendered by then.
  const fallback = useRef<HTMLSpanElement>(null);

  function handleClick() {
    goHome();
    // The view changes first, so that rendering it does not swallow the animation.
    requestAnimationFrame(() => requestAnimationFrame(() => spin(fallback.current)));
  }
  return (
    <button
      type="button"
      aria-label={t('app.header.homeAria')}
      className="mr-2 flex-none rounded-sm text-primary lg:mr-4"
      onClick={handleClick}
    >
      {logo ? (
        <img
          src={logo}
          alt={t('app.header.logoAlt')}
          draggable={false}
          className="h-11 max-w-28 object-contain lg:max-w-48"
        />
      ) : (
        <span
          ref={fallback}
          role="img"
          aria-label={t('app.header.logoAlt')}
          className="block h-7 w-[106px] bg-current"
          style={{ mask: `url("${fallbackLogoUrl}") center / contain no-repeat` }}
        />
      )}
    </button>
  );
}

/**
 * Behaves differently by view. From elsewhere it only returns to the library and leaves filter and
 * scroll position alone; in the library it resets the filter to all guides and scrolls up. Two
 * clicks from a guide thus lead to the top of the whole list.
 */
function goHome(): void {
  if (currentHub().view !== 'library') return void handleBackToLibrary();
  setLibraryActiveFilter(allGuidesFilter);
  document.getElementById(libraryScrollAreaId)?.scrollTo({ top: 0, behavior: 'smooth' });
}

/**
 * Users who ask their system for less motion get no turn. The setting is read at each click, so a
 * change applies at once.
 */
function spin(element: HTMLElement | null): void {
  if (matchMedia('(prefers-reduced-motion: reduce)').matches) return;
  element?.animate({ rotate: ['0turn', '1turn'] }, { duration: spinMs, easing: 'ease-out' });
}
