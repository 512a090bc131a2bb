import { MenuItem } from '#page/ui/overlays/Menu';
import { useTranslation } from '#page/ui/text/translation';
import { handleSyncGuideToCloud } from './sync';

interface Props {
  readonly guideId: string;
  /** Whether the guide has a copy in Drive. */
  readonly isLinked: boolean;
  readonly onDownload: () => unknown;
}

/** The entries of the cloud menus in the library and the editor. */
export function DriveMenuItems({ guideId, isLinked, onDownload }: Props) {
  const { t } = useTranslation();
  const download = t('library.actions.downloadFromCloud');
  return (
    <>
      <MenuItem icon="cloud_upload" onSelect={() => void handleSyncGuideToCloud(guideId)}>
        {t('library.actions.uploadToCloud')}
      </MenuItem>
      <MenuItem
        icon="cloud_download"
        disabled={!isLinked}
        title={isLinked ? download : t('cloud.noCloudVersion')}
        onSelect={onDownload}
      >
        {download}
      </MenuItem>
    </>
  );
}
