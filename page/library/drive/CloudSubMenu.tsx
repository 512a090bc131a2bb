/*
 * Offers the Drive commands for one guide as a submenu, and passes on whether the guide already
 * has a Drive file. While the cloud is off, the submenu is disabled and its title tells why.
 */
import type { GuideListItem } from '#model/guide/library/list-item';
import { DriveMenuItems } from '#page/guides/drive/DriveMenuItems';
import { handleViewCopyOf } from '#page/guides/drive/preview';
import { googleConfiguration } from '#page/outside/configuration';
import { useIsCloudEnabled } from '#page/session/drive-account';
import { SubMenu } from '#page/ui/overlays/Menu';
import { useTranslation } from '#page/ui/text/translation';

export function CloudSubMenu({ guide }: { readonly guide: GuideListItem }) {
  const { t } = useTranslation();
  const isEnabled = useIsCloudEnabled();
  const label = t('library.actions.cloud');
  // Matters only while the cloud is off: with a Google configuration the hint is about the cloud,
  // without one it is about Google.
  const obstacle = googleConfiguration() ? 'library.cloudNotConfigured' : 'settings.googleNotSetUp';
  return (
    <SubMenu
      icon="cloud"
      label={label}
      disabled={!isEnabled}
      title={isEnabled ? label : t(obstacle)}
    >
      <DriveMenuItems
        guideId={guide.id}
        isLinked={!!guide.driveFileId}
        onDownload={() => handleViewCopyOf(guide)}
      />
    </SubMenu>
  );
}
