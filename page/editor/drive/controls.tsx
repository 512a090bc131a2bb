import { handleDownloadGuideFromEditor, handleImportCloudGuide } from '#page/guides/drive/download';
import { DriveMenuItems } from '#page/guides/drive/DriveMenuItems';
import { handleSyncGuideToCloud } from '#page/guides/drive/sync';
import { useHub } from '#page/hub/store';
import { useIsCloudEnabled } from '#page/session/drive-account';
import { Button } from '#page/ui/controls/Button';
import { Icon } from '#page/ui/Icon';
import { Menu } from '#page/ui/overlays/Menu';
import { useTranslation } from '#page/ui/text/translation';
import { useExportChoices } from '../export/choices';
import { useGuide, useReadOnly } from '../open-guide';
import { useIsReading } from '../read-aloud/playback';

/** In a full toolbar the label wraps out of sight, so that the toolbar itself need not wrap. */
const SHRINKS_TO_ICON =
  'h-8 max-w-fit grow-99 basis-11 flex-wrap content-start overflow-hidden py-0 *:flex *:h-full *:items-center';

export function DriveMenu() {
  const { t } = useTranslation();
  const id = useGuide((guide) => guide.id);
  const isLinked = useGuide((guide) => !!guide.driveFileId) ?? false;
  const isCloudEnabled = useIsCloudEnabled();
  const isReading = useIsReading();
  const hasSelection = useHub((hub) => hub.selectedStepIds.length > 0);
  const hasPinnedFormat = useExportChoices((choices) => !!choices.pinnedExportFormat);
  if (!id || !isCloudEnabled) return null;
  const label = t('library.actions.cloud');
  const isCompact = isReading || hasSelection || hasPinnedFormat;
  return (
    <Menu
      end
      button={(props) => (
        <Button
          {...props}
          kind="quiet"
          small
          icon="cloud"
          title={label}
          aria-label={label}
          className={SHRINKS_TO_ICON}
        >
          {!isCompact && (
            <span className="gap-1">
              {label}
              <Icon name="expand_more" />
            </span>
          )}
        </Button>
      )}
    >
      <DriveMenuItems guideId={id} isLinked={isLinked} onDownload={handleDownloadGuideFromEditor} />
    </Menu>
  );
}

export function ImportCloudGuideButton() {
  const { t } = useTranslation();
  const label = t('cloudViewer.action');
  return (
    <Button small icon="cloud" title={label} onClick={() => void handleImportCloudGuide()}>
      {label}
    </Button>
  );
}

/** Says that the open guide has a copy in Drive. */
export function DriveBanner() {
  const { t } = useTranslation();
  const linkedId = useGuide((guide) => guide.driveFileId && guide.id);
  const isReadOnly = useReadOnly();
  if (!linkedId || isReadOnly) return null;
  return (
    <div className="notice tone-info flex-wrap items-center">
      <Icon name="cloud" />
      <p className="flex-1">{t('cloud.syncedInfo')}</p>
      <div className="flex flex-wrap gap-2">
        <Button small icon="cloud_upload" onClick={() => void handleSyncGuideToCloud(linkedId)}>
          {t('cloud.uploadLocalToCloud')}
        </Button>
        <Button small icon="cloud_download" onClick={() => void handleDownloadGuideFromEditor()}>
          {t('cloud.downloadFromCloud')}
        </Button>
      </div>
    </div>
  );
}
