/*
 * Shows the cloud filter in the sidebar, but only while the cloud is enabled. A guide dropped on
 * the entry arrives in receive by its id, which starts the sync and turns on a pulse that a timer
 * turns off again.
 */
import { useState } from 'react';
import { useDriveFiles } from '#page/guides/drive/list';
import { handleSyncGuideToCloud } from '#page/guides/drive/sync';
import type { LibraryFilter } from '#page/hub/state';
import { useIsCloudEnabled } from '#page/session/drive-account';
import { Icon } from '#page/ui/Icon';
import { useTranslation } from '#page/ui/text/translation';
import { NavEntry } from '../sidebar/NavEntry';

const PULSE_MS = 1600;
const cloudFilter: LibraryFilter = { type: 'cloud', id: null };

/** Leads to the copies in Drive, and copies a guide that is dropped on it. */
export function CloudEntry() {
  const { t } = useTranslation();
  const isEnabled = useIsCloudEnabled();
  const files = useDriveFiles();
  const [isPulsing, setPulsing] = useState(false);
  if (!isEnabled) return null;

  function receive(id: string) {
    // The sync is not awaited, so the pulse confirms the drop and not the outcome of the sync.
    void handleSyncGuideToCloud(id);
    setPulsing(true);
    // The timer hands its third argument on, so after 1600 ms this calls setPulsing(false).
    setTimeout(setPulsing, PULSE_MS, false);
  }
  return (
    <NavEntry
      filter={cloudFilter}
      label={t('library.folders.cloud')}
      count={files.length}
      icon={({ isActive }) => (
        <Icon
          name="cloud"
          className={`${isActive ? '' : 'text-info'} ${isPulsing ? 'animate-bounce' : ''}`}
        />
      )}
      onDropGuide={receive}
      dropClassName="bg-info-soft ring-info"
      isPulsing={isPulsing}
    />
  );
}
