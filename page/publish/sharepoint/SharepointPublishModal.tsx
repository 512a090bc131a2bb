/*
 * Publishes a guide to SharePoint and shows the state of that work in the shared dialog. Each run
 * reads the settings of the session and waits for an access token before the export starts, so
 * without a token nothing is exported.
 */
import type { Guide } from '#model/guide/guide';
import { currentSession } from '#page/session/session';
import { getSharePointAccessToken } from '#page/session/sharepoint-account';
import { useTranslation } from '#page/ui/text/translation';
import { PublishDialog } from '../PublishDialog';
import { useImmediatePublication } from '../use-immediate-publication';
import { exportGuideWithGraphDelegated } from './service';

/**
 * Takes no list of other guides, unlike the FTP dialog, since embedded guides stay closed on the
 * SharePoint page.
 */
export function SharepointPublishModal({
  guide,
  onClose,
}: {
  readonly guide: Guide;
  onClose(): void;
}) {
  const { t } = useTranslation();
  const state = useImmediatePublication(
    'sharepoint',
    guide.title,
    'sharepoint.publish.publishing',
    async () => {
      const { sharepointSettings } = currentSession().userSettings;
      const accessToken = await getSharePointAccessToken();
      return { url: await exportGuideWithGraphDelegated(guide, sharepointSettings, accessToken) };
    },
  );
  return (
    <PublishDialog
      target="sharepoint"
      icon="business_center"
      state={state}
      viewLabel={t('sharepoint.publish.viewPage')}
      onClose={onClose}
    />
  );
}
