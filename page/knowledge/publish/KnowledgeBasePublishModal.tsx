/*
 * Takes one guide through publishing in a dialog that moves between stages: it fetches the
 * categories and the guide's entry, shows the form, publishes, and ends with the result or an
 * error. What the user asks for is kept in `wanted`. On each render `choices` is derived from it
 * and from the categories that the user may use, and it is `choices` that the form shows and that
 * publishing receives.
 */
import { useEffect, useState } from 'react';
import {
  isRestricted,
  mainCategories,
  offeredCategories,
  placementWithin,
} from '#model/knowledge/categories';
import { embedCode, guideLink } from '#model/knowledge/portal-links';
import { choicesOf, type PublishChoices } from '#model/knowledge/publish-choices';
import type { KbCategory, KbGuideEntry } from '#model/knowledge/records';
import { addKBCategory, getKBCategories } from '#page/outside/cloud/knowledge/categories';
import { getKBGuideById } from '#page/outside/cloud/knowledge/entries';
import { desktop } from '#page/outside/desktop';
import { useSession } from '#page/session/session';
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

/**
 * Only an error carries a message, so the status must be checked before the text is read.
 */
type Stage =
  | { readonly status: 'fetching' | 'idle' | 'publishing' | 'success' }
  | { readonly status: 'error'; readonly message: string };

/**
 * Without a tenant the dialog opens on this, and nothing is fetched until there is one.
 */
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
  const [entry, setEntry] = useState<KbGuideEntry>();
  // May name a category that is gone or not allowed to this user. Read `choices` for what holds.
  const [wanted, setWanted] = useState(choicesOf(undefined));

  // Users may leave their own upload where it is. With only `sales` allowed, an entry in `billing`
  // keeps its place if this user uploaded it, and loses it if someone else did.
  const ownId = entry?.uploadedBy === user.id ? entry.categoryId : null;
  const categories = offeredCategories(allCategories, user, ownId);
  const placement = placementWithin(categories, wanted);
  // What was published without a category may stay so.
  const isUncategorized = entry && !entry.categoryId;
  const needsCategory = isRestricted(user) && !isUncategorized;
  // The form has no empty entry when a category is needed, so the first main category is chosen in
  // advance.
  const firstId = needsCategory ? (mainCategories(categories)[0]?.id ?? null) : null;
  // The order matters: the checked placement overrides the raw wish, and `firstId` steps in only
  // if no category is left. Another user's entry in `billing` with the subcategory `tax` becomes
  // `sales` with no subcategory if only `sales` is allowed.
  const choices = { ...wanted, ...placement, categoryId: placement.categoryId ?? firstId };
  // Merges into the latest state, because a new category can arrive long after the render that
  // made this function, and the user may have changed other choices meanwhile.
  const change = (fields: Partial<PublishChoices>) => setWanted((old) => ({ ...old, ...fields }));
  // An empty list doesn't stop a user who may create categories, as the form lets them add the
  // first one.
  const hasNowhereToPublish =
    !user.canCreateKBCategories && mainCategories(categories).length === 0;
  const publishLabel = t(entry ? 'kb.republish' : 'common.publish');
  const links = portal && {
    url: guideLink(portal, guide.id, branding),
    embedCode: embedCode(portal, guide.id, branding),
  };

  // The form opens only after both answers. The list alone would make a published guide look like
  // a new one.
  useEffect(() => {
    if (!tenantId) return;
    // The guide's own copy of these choices does not follow what is changed in the settings or by others.
    Promise.all([getKBCategories(tenantId), getKBGuideById(tenantId, guide.id)])
      .then(([found, published]) => {
        setAllCategories(found);
        setEntry(published);
        setWanted(choicesOf(published));
        return setStage({ status: 'idle' });
      })
      .catch((cause: unknown) => setStage(failure(cause, 'Failed to fetch categories.')));
  }, [tenantId, guide.id]);

  const newCategory = useNewCategoryFields(async (name, parentId) => {
    if (!tenantId) return;
    const added = await addKBCategory(tenantId, name, parentId);
    // The list has to gain the category too, since a choice that isn't offered is dropped from
    // `choices`.
    setAllCategories((old) => [...old, added]);
    // With `parentId` null the new category becomes the main choice and the subcategory is
    // cleared. Under `billing`, the choice is `billing` with the new one as its subcategory.
    change({ categoryId: parentId ?? added.id, subcategoryId: parentId && added.id });
  }, 'Error: ');

  // Leaving `idle` first removes the publish button, so a second click can't start another run.
  async function handlePublish() {
    setStage({ status: 'publishing' });
    try {
      const isPublished = await handlePublishToKB({ guide, allGuides }, choices, entry);
      setStage({ status: isPublished ? 'success' : 'idle' });
    } catch (cause) {
      setStage(failure(cause, 'Failed to publish guide.'));
    }
  }

  const { status } = stage;
  // A click on the backdrop is ignored, so a stray one doesn't lose the choices.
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
