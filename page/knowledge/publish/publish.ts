/*
 * Publishes a guide to the knowledge base as a background job and turns the job's outcome into a
 * notification, a dialog, a boolean or a rejection. The job saves the default look, makes HTML
 * from the guide, uploads the pictures in it and sends the result to the cloud. The guide's own
 * record is marked last, with values that the cloud call returned. Tenant and settings are read
 * from the session once, at the start, and handed down, so the steps of a running job all use the
 * same ones.
 */
import type { EffectiveSettings } from '#model/account/effective-settings';
import { messageOf } from '#model/errors';
import { guideLink } from '#model/knowledge/portal-links';
import type { PublishChoices } from '#model/knowledge/publish-choices';
import { StorageLimitError } from '#model/knowledge/quota';
import type { KbGuideEntry } from '#model/knowledge/records';
import type { ExportInput } from '#page/export/contract';
import { getHtmlContent } from '#page/export/html/generate';
import { changeGuide } from '#page/guides/open-guide';
import { openLinkAction } from '#page/hub/jobs/actions';
import { waitForUser } from '#page/hub/jobs/owner';
import { runJob } from '#page/hub/jobs/run-job';
import type { NotificationContent } from '#page/hub/jobs/state';
import { saveDefaultKBLook } from '#page/outside/cloud/knowledge/branding';
import { uploadKBImage } from '#page/outside/cloud/knowledge/files';
import { type Publication, publishGuideToKBSecure } from '#page/outside/cloud/knowledge/publishing';
import { currentSession, type Session } from '#page/session/session';
import { showModal } from '#page/ui/overlays/modals';
import { message } from '#page/ui/text/message';
import { currentTranslation } from '#page/ui/text/translation';
import { portalOf } from '../portal';
import { withPublicPictures } from './pictures';

/** The saved guide, and those that it embeds. */
export type PublishSource = Pick<ExportInput, 'guide' | 'allGuides'>;

/**
 * Publishes in a job, which outlives its dialog. Resolves to false if the quota refused it, which the user has
 * then been told. Rejects on any other failure.
 * @param before the entry that the choices were made from, if the guide had one
 */
export async function handlePublishToKB(
  source: PublishSource,
  choices: PublishChoices,
  before?: KbGuideEntry,
): Promise<boolean> {
  const { tenantId, userSettings, kbBranding } = currentSession();
  // Without a tenant no job starts, and the caller gets false.
  if (!tenantId) return false;
  const { t } = currentTranslation();
  const outcome = await runJob({
    title: `${t('common.publish')}: ${source.guide.title}`,
    display: { kind: 'bell' },
    run(job) {
      job.commit();
      // `before` travels inside the choices, so the cloud call also gets the entry that they were
      // made from.
      return publish(tenantId, userSettings, source, { ...choices, before });
    },
    completed: () => successNotification(tenantId, source.guide, kbBranding),
    // A quota refusal is entered as already read and names the guide. Any other cause is described
    // by its own message.
    failed: (cause) =>
      cause instanceof StorageLimitError
        ? { title: t('kb.storageLimitTitle'), message: source.guide.title, read: true }
        : { title: t('wordpress.publish.errorTitle'), message: messageOf(cause) },
  });
  // Past this line the job has failed. A status that is neither completed nor failed gives false
  // as well.
  if (outcome.status !== 'failed') return outcome.status === 'completed';
  if (!(outcome.cause instanceof StorageLimitError)) throw outcome.cause;
  if (outcome.isOwnerPresent) {
    showModal({
      type: 'error',
      title: t('kb.storageLimitTitle'),
      message: message(t, 'kb.storageLimitMessage'),
      confirmText: t('common.ok'),
    });
  }
  return false;
}

async function publish(
  tenantId: string,
  user: EffectiveSettings,
  source: PublishSource,
  choices: PublishChoices & Pick<Publication, 'before'>,
): Promise<void> {
  const { guide } = source;
  const { logo, primaryColor, name } = user;
  const waitForPublisher = () => waitForUser(user.id);
  // The publisher's logo, colour and name are offered as the default look only if the publisher is
  // the tenant. For anyone else the object is empty, so a member's own settings are not passed on
  // as the portal's.
  await saveDefaultKBLook(tenantId, user.id === tenantId ? { logo, primaryColor, name } : {});

  const html = await getHtmlContent(source, { forPublication: true });
  // The wait is repeated before each upload, not done once for all pictures, because the user may
  // go away between two of them.
  const content = await withPublicPictures(html, async (dataUrl) => {
    await waitForPublisher();
    return uploadKBImage(tenantId, dataUrl);
  });
  // Later entries win: a field of `content` replaces a choice of the same name, and the guide and
  // its uploader replace both.
  const publication = { ...choices, ...content, guide, uploadedBy: user.id, uploaderName: name };
  // The category and flags stored below come from this result, not from `choices`. They are merged
  // into the latest guide, so that edits made during the uploads are kept.
  const published = await publishGuideToKBSecure(tenantId, publication, waitForPublisher);

  // Only now: an open guide that is marked but has no entry gets unmarked.
  await changeGuide(guide.id, (latest) => ({
    ...latest,
    isPublishedToKB: true,
    publishedCategoryId: published.categoryId,
    publishedSubcategoryId: published.subcategoryId,
    kbIsUnlisted: published.isUnlisted,
    kbExcludeFromAI: published.excludeFromAI,
    sizeInBytes: content.sizeInBytes,
  }));
}

function successNotification(
  tenantId: string,
  guide: PublishSource['guide'],
  branding: Session['kbBranding'],
): NotificationContent {
  const { t } = currentTranslation();
  const title = t('notifications.publishSuccess.title');
  const portal = portalOf(tenantId);
  // Without a portal there is no address to link to, so the notification has no action.
  if (!portal) return { title, message: guide.title };
  return {
    title,
    message: t('notifications.publishSuccess.kb.message', guide.title),
    action: openLinkAction(guideLink(portal, guide.id, branding)),
  };
}
