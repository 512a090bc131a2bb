import type { Guide } from '#model/guide/guide';
import { guideLink } from '#model/knowledge/portal-links';
import { canPublishToKB } from '#model/knowledge/rights';
import { handleExport } from '#page/export/dispatch';
import { usePortal } from '#page/knowledge/portal';
import { handleRemoveFromKB } from '#page/knowledge/remove';
import { desktop } from '#page/outside/desktop';
import { useSession } from '#page/session/session';
import { Button } from '#page/ui/controls/Button';
import { CopyIconButton } from '#page/ui/controls/CopyButton';
import { Icon } from '#page/ui/Icon';
import { useTranslation } from '#page/ui/text/translation';
import { useGuide, useReadOnly } from '../open-guide';

/** Tells that the open guide is in the knowledge base, and how it is doing there. */
export function PublishedBanner() {
  const { t } = useTranslation();
  const guide = useGuide((open) => (open.isPublishedToKB ? open : undefined));
  const isReadOnly = useReadOnly();
  const mayPublish = useSession((session) => canPublishToKB(session.userSettings));
  if (!guide) return null;
  return (
    <section
      aria-label="Knowledge Base"
      className="card tone-success flex flex-wrap items-center gap-x-4 gap-y-2 px-4 py-2 text-sm"
    >
      <p className="flex items-center gap-2">
        <Icon name="check_circle" className="text-[20px] text-success" />
        {t('kb.publishedInfo')}
      </p>
      <Figures guide={guide} />
      <div className="ml-auto flex flex-wrap items-center gap-2">
        <LinkControls guideId={guide.id} />
        {mayPublish && !isReadOnly && (
          <>
            <Button small onClick={() => void handleExport('kb')}>
              {t('kb.republish')}
            </Button>
            <Button small onClick={() => void handleRemoveFromKB(guide.id)}>
              {t('kb.removeFromKB')}
            </Button>
          </>
        )}
      </div>
    </section>
  );
}

const stateColor = (isRestricted: boolean | undefined) =>
  `text-[18px] ${isRestricted ? 'text-warning' : 'text-success'}`;

function Figures({ guide }: { readonly guide: Guide }) {
  const { t } = useTranslation();
  const { kbIsUnlisted, kbExcludeFromAI, views = 0, helpfulVotes = 0, totalVotes = 0 } = guide;
  return (
    <div className="flex items-center gap-3">
      <Icon
        name={kbIsUnlisted ? 'visibility_off' : 'visibility'}
        className={stateColor(kbIsUnlisted)}
        title={t(`settings.menu.status.${kbIsUnlisted ? 'unlisted' : 'listed'}`)}
      />
      <Icon
        name="auto_awesome"
        className={stateColor(kbExcludeFromAI)}
        title={t(`settings.menu.status.${kbExcludeFromAI ? 'excludedFromAI' : 'includedInAI'}`)}
      />
      <span className="flex items-center gap-1" title={t('kb.views')}>
        <Icon name="visibility" className="text-[18px] text-muted" />
        {views}
      </span>
      <span className="flex items-center gap-1" title={t('kb.feedback')}>
        <Icon name="thumb_up" className="text-[18px] text-muted" />
        {`${helpfulVotes}/${totalVotes}`}
      </span>
    </div>
  );
}

function LinkControls({ guideId }: { readonly guideId: string }) {
  const { t } = useTranslation();
  const portal = usePortal();
  const branding = useSession((session) => session.kbBranding);
  if (!portal) return <span className="text-xs text-muted">{t('kb.noPortal')}</span>;
  const url = guideLink(portal, guideId, branding);
  return (
    <>
      <Button kind="quiet" small icon="open_in_new" onClick={() => desktop.openExternal(url)}>
        {t('stepGuide.actions.view')}
      </Button>
      <CopyIconButton text={url} title={t('common.copyUrl')} />
    </>
  );
}
