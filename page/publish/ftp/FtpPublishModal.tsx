/*
 * Publishes a guide as a web page over FTP and shows the outcome. The work goes to
 * useImmediatePublication, whose state drives the dialog. A success with a URL fills the result
 * with a link field; otherwise the result is a hint that leads to the settings.
 */
import { openDialog } from '#page/hub/dialogs';
import { currentSession } from '#page/session/session';
import { Notice } from '#page/ui/notices';
import { useTranslation } from '#page/ui/text/translation';
import type { PublishSource } from '../publication';
import { PublishDialog } from '../PublishDialog';
import { LinkField } from '../PublishStatus';
import { useImmediatePublication } from '../use-immediate-publication';
import { publishViaFtp } from './service';

export function FtpPublishModal({
  guide,
  allGuides,
  onClose,
}: PublishSource & { onClose(): void }) {
  const { t } = useTranslation();
  const state = useImmediatePublication(
    'ftp',
    guide.title,
    'ftp.publish.statusGeneratingHtml',
    async () => {
      // Read when the work runs, so the upload uses the settings of the session at that moment.
      const { ftpSettings, primaryColor } = currentSession().userSettings;
      return { url: await publishViaFtp({ guide, allGuides }, ftpSettings, primaryColor) };
    },
  );
  // Null on a success means that the settings name no public URL, though the upload went through.
  const url = state.status === 'success' && state.url;
  return (
    <PublishDialog
      target="ftp"
      icon="dns"
      state={state}
      viewLabel={t('ftp.publish.openLink')}
      result={
        url ? (
          <LinkField url={url} label={t('ftp.publish.publicUrl')} />
        ) : (
          <PublicUrlHint onLeave={onClose} />
        )
      }
      onClose={onClose}
    />
  );
}

function PublicUrlHint({ onLeave }: { onLeave(): void }) {
  const { t } = useTranslation();
  function openSettings(): void {
    // The publish dialog is told to close before the settings open.
    onLeave();
    openDialog('settings', { tab: 'integrations' });
  }
  return (
    <Notice tone="info">
      {t('ftp.publish.publicUrlInfo_part1')}
      <button type="button" className="link" onClick={openSettings}>
        {t('ftp.publish.publicUrlInfo_link')}
      </button>
      {t('ftp.publish.publicUrlInfo_part2')}
    </Notice>
  );
}
