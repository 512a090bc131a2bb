/*
 * Shows the files of the Drive folder after search and sorting, or a notice in their place. The
 * files and the state of their listing come from shared hooks, and the order and view mode from
 * the user's settings. The search text passes through a delay before it filters. What can go wrong
 * is checked before the result counts as empty: first a cloud that is off, then a listing under
 * way, then a failed one.
 */
import { useEffect, useState } from 'react';
import { isBlankQuery } from '#model/guide/library/search';
import {
  fetchDriveFiles,
  useDriveFiles,
  useHasDriveListFailed,
  useIsFirstDriveListing,
} from '#page/guides/drive/list';
import { openDriveSettings, setUpHint } from '#page/guides/drive/questions';
import { useIsCloudEnabled } from '#page/session/drive-account';
import { useSession } from '#page/session/session';
import { Button } from '#page/ui/controls/Button';
import { Spinner } from '#page/ui/Loader';
import { Empty } from '#page/ui/notices';
import { useTranslation } from '#page/ui/text/translation';
import { useSearchQuery } from '../search-query';
import { useScrollPosition } from '../use-paging';
import { DriveCard, DriveRow } from './entries';
import { searchDriveFiles, sortDriveFiles } from './filtering';

const SEARCH_DELAY_MS = 300;

/** The copies in the Drive folder that pass the search, as rows or cards. */
export function DriveList({ label }: { readonly label: string }) {
  const { t, lang } = useTranslation();
  const isEnabled = useIsCloudEnabled();
  const files = useDriveFiles();
  const hasFailed = useHasDriveListFailed();
  const isLoading = useIsFirstDriveListing();
  const query = useSearchQuery();
  const debouncedQuery = useDebounced(query);
  const sortBy = useSession(({ userSettings }) => userSettings.librarySortBy);
  const direction = useSession(({ userSettings }) => userSettings.librarySortDirection);
  const isCards = useSession(({ userSettings }) => userSettings.libraryViewMode === 'card');
  const isSidebarVisible = useSession(({ userSettings }) => userSettings.isSidebarVisible);
  // Joined into one string, such as "title,asc,invoice", so that a change of any part gives a
  // different value.
  useScrollPosition([sortBy, direction, query].join());

  // The early returns must stay below the hooks, since React needs the same hooks in the same
  // order on each render.
  if (!isEnabled) return <NotConfigured />;
  if (isLoading) return <Loading />;
  if (hasFailed) return <NotLoaded />;
  // A blank search gives back the shared array itself, but the sorting makes a new one, so the
  // shared list keeps its order.
  const found = sortDriveFiles(searchDriveFiles(files, debouncedQuery), sortBy, direction, lang);
  if (!found.length) {
    // The key also yields the second text: "library.noResults" leads to
    // "library.noResultsSubtitle". A new reason therefore needs both texts.
    const reason = isBlankQuery(query) ? 'library.cloudEmpty' : 'library.noResults';
    return (
      <Empty icon={isBlankQuery(query) ? 'cloud' : 'search'} title={t(reason)}>
        <p>{t(`${reason}Subtitle`)}</p>
      </Empty>
    );
  }
  const Entry = isCards ? DriveCard : DriveRow;
  const cardGrid = `grid gap-4 ${isSidebarVisible ? 'grid-cols-2' : 'grid-cols-3'}`;
  return (
    <ul aria-label={label} className={isCards ? cardGrid : 'card divide-y overflow-hidden'}>
      {found.map((file) => (
        <Entry key={file.id} file={file} />
      ))}
    </ul>
  );
}

function NotConfigured() {
  const { t } = useTranslation();
  return (
    <Empty icon="cloud" title={t('library.cloudNotConfigured')}>
      <p>{setUpHint(t)}</p>
      <Button onClick={openDriveSettings}>{t('modals.notConfigured.confirmText')}</Button>
    </Empty>
  );
}

function Loading() {
  const { t } = useTranslation();
  return (
    <div
      role="status"
      aria-label={t('app.loader.loading')}
      className="grid h-64 place-items-center"
    >
      <Spinner />
    </div>
  );
}

/** The reason is under the bell. */
function NotLoaded() {
  const { t } = useTranslation();
  return (
    <Empty icon="error" title={t('common.errorLoadingData')}>
      <Button onClick={() => void fetchDriveFiles()}>{t('common.retry')}</Button>
    </Empty>
  );
}

/**
 * Returns the query once it has stayed the same for 300 ms. Typing "in" and 100 ms later "inv"
 * never gives "in", only "inv" 300 ms after the last key. The first render gets its query at once,
 * as that is the initial state.
 */
function useDebounced(query: string): string {
  const [debounced, setDebounced] = useState(query);
  useEffect(() => {
    const timer = setTimeout(setDebounced, SEARCH_DELAY_MS, query);
    // Runs before the next effect and on unmount, so at most one timer is pending.
    return () => clearTimeout(timer);
  }, [query]);
  return debounced;
}
