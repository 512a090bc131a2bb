import { useEffect, useState } from 'react';
import type { Guide } from '#model/guide/guide';
import {
  isRestricted,
  mainCategories,
  offeredCategories,
  placementWithin,
} from '#model/knowledge/categories';
import { embedCode, guideLink } from '#model/knowledge/portal-links';
import type { KbCategory, KbPlacement } from '#model/knowledge/records';
import { addKBCategory, getKBCategories } from '#page/outside/cloud/knowledge/categories';
import { getKBGuideById } from '#page/outside/cloud/knowledge/entries';
import type { PublishChoices } from '#page/outside/cloud/knowledge/publishing';
import { desktop } from '#page/outside/desktop';
import { currentSession, useSession } from '#page/session/session';
import { Button } from '#page/ui/controls/Button';
import { Icon } from '#page/ui/Icon';
import { Spinner } from '#page/ui/Loader';
import { Notice } from '#page/ui/notices';
import { Dialog } from '#page/ui/overlays/Dialog';
import { useTranslation } from '#page/ui/text/translation';
import { failureText } from '../failure-text';
import { useNewCategoryFields } from '../NewCategoryField';
import { usePortal } from '../portal';
import { handlePublishToKB, type PublishSource } from './publish';
import { PublishForm } from './PublishForm';
import { PublishResult } from './PublishResult';

type Stage =
  | { readonly status: 'fetching' | 'idle' | 'publishing' | 'success' }
  | { readonly status: 'error'; readonly message: string };

const NO_TENANT: Stage = {
  status: 'error',
  message: 'Could not determine the tenant ID for this user.',
};

export function KnowledgeBasePublishModal({
  guide,
  allGuides,
  onClose,
}: PublishSource & { onClose(): void }) {
  const { t } = useTranslation();
  const tenantId = useSession((session) => session.tenantId);
  const user = useSession((session) => session.userSettings);
  const branding = useSession((session) => session.kbBranding);
  const portal = usePortal();
  const [stage, setStage] = useState<Stage>(tenantId ? { status: 'fetching' } : NO_TENANT);
  const [allCategories, setAllCategories] = useState<readonly KbCategory[]>([]);
  const [wanted, setWanted] = useState(() => rememberedChoices(guide));
  const [guideBefore] = useState(guide);
  const [isFiledSince, setIsFiledSince] = useState(false);

  const categories = offeredCategories(allCategories, user);
  const placement = placementWithin(categories, wanted);
  // What was published without a category may stay so.
  const isUncategorized = isPublishedWithoutCategory(guide) && !isFiledSince;
  const needsCategory = isRestricted(user) && !isUncategorized;
  const firstId = needsCategory ? (mainCategories(categories)[0]?.id ?? null) : null;
  const choices = { ...wanted, ...placement, categoryId: placement.categoryId ?? firstId };
  const change = (fields: Partial<PublishChoices>) => setWanted((old) => ({ ...old, ...fields }));
  const hasNowhereToPublish =
    !user.canCreateKBCategories && mainCategories(categories).length === 0;
  const publishLabel = t(guide.isPublishedToKB ? 'kb.republish' : 'common.publish');
  const links = portal && {
    url: guideLink(portal, guide.id, branding),
    embedCode: embedCode(portal, guide.id, branding),
  };

  useEffect(() => {
    if (!tenantId) return;
    Promise.all([getKBCategories(tenantId), placementSince(tenantId, guideBefore)])
      .then(([found, newPlacement]) => {
        setAllCategories(found);
        setIsFiledSince(newPlacement !== undefined);
        setWanted((old) => ({ ...old, ...newPlacement }));
        return setStage({ status: 'idle' });
      })
      .catch((cause: unknown) => setStage(failure(cause, 'Failed to fetch categories.')));
  }, [tenantId, guideBefore]);

  const newCategory = useNewCategoryFields(async (name, parentId) => {
    if (!tenantId) return;
    const added = await addKBCategory(tenantId, name, parentId);
    setAllCategories((old) => [...old, added]);
    change({ categoryId: parentId ?? added.id, subcategoryId: parentId && added.id });
  }, 'Error: ');

  async function handlePublish() {
    setStage({ status: 'publishing' });
    try {
      const isPublished = await handlePublishToKB({ guide, allGuides }, choices);
      setStage({ status: isPublished ? 'success' : 'idle' });
    } catch (cause) {
      setStage(failure(cause, 'Failed to publish guide.'));
    }
  }

  const { status } = stage;
  return (
    <Dialog
      className="max-w-lg"
      icon={<Icon name="cloud" className="text-muted" />}
      title="Publicar en Knowledge Base"
      onClose={(by) => by !== 'backdrop' && onClose()}
      actions={
        <>
          <Button onClick={onClose}>
            {t(status === 'idle' ? 'common.cancel' : 'common.close')}
          </Button>
          {status === 'idle' && (
            <Button
              kind="primary"
              disabled={hasNowhereToPublish}
              onClick={() => void handlePublish()}
            >
              {publishLabel}
            </Button>
          )}
          {status === 'success' && links && (
            <Button
              kind="primary"
              icon="open_in_new"
              onClick={() => desktop.openExternal(links.url)}
            >
              {t('aiAssistant.viewGuide')}
            </Button>
          )}
        </>
      }
    >
      {status === 'fetching' && <Waiting text="Fetching categories..." />}
      {status === 'publishing' && <Waiting text={`${publishLabel}...`} />}
      {/* Stays mounted, so that a refusal by the quota returns to the form as it was. */}
      <div hidden={status !== 'idle'}>
        <PublishForm
          categories={categories}
          hasNowhereToPublish={hasNowhereToPublish}
          needsCategory={needsCategory}
          newCategory={user.canCreateKBCategories ? newCategory : undefined}
          choices={choices}
          onChange={change}
        />
      </div>
      {status === 'success' && <PublishResult title={guide.title} links={links} />}
      {stage.status === 'error' && (
        <Notice tone="danger">
          <h3 className="font-semibold">{t('wordpress.publish.errorTitle')}</h3>
          <p className="select-text">{stage.message}</p>
        </Notice>
      )}
    </Dialog>
  );
}

function isPublishedWithoutCategory(guide: Guide): boolean {
  return guide.isPublishedToKB === true && !guide.publishedCategoryId;
}

/** The category that somebody has given the guide since, which a restricted user may not take away. */
async function placementSince(tenantId: string, guide: Guide): Promise<KbPlacement | undefined> {
  if (!isPublishedWithoutCategory(guide) || !isRestricted(currentSession().userSettings))
    return undefined;
  const entry = await getKBGuideById(tenantId, guide.id);
  if (!entry?.categoryId) return undefined;
  return { categoryId: entry.categoryId, subcategoryId: entry.subcategoryId };
}

function rememberedChoices(guide: Guide): PublishChoices {
  return {
    categoryId: guide.publishedCategoryId ?? null,
    subcategoryId: guide.publishedSubcategoryId ?? null,
    isUnlisted: guide.kbIsUnlisted ?? false,
    excludeFromAI: guide.kbExcludeFromAI ?? false,
  };
}

function failure(cause: unknown, fallback: string): Stage {
  return { status: 'error', message: failureText(cause, fallback) };
}

function Waiting({ text }: { readonly text: string }) {
  return (
    <div role="status" className="grid justify-items-center gap-4 py-8 text-muted">
      <Spinner />
      {text}
    </div>
  );
}
