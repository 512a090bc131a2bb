/*
 * Shows the tenant's storage use and, if there is a portal, a link to its home page and one to a
 * chosen main category. The links are worked out on each render and not stored. The choice of
 * category is local to the panel, and the link derived from it goes to LinkButtons, which copies
 * it or opens it in the browser.
 */
import { useState } from 'react';
import { mainCategories } from '#model/knowledge/categories';
import { categoryLink, homeLink, type PortalAppearance } from '#model/knowledge/portal-links';
import { CategorySelect } from '#page/knowledge/CategorySelect';
import { usePortal } from '#page/knowledge/portal';
import { desktop } from '#page/outside/desktop';
import { Button } from '#page/ui/controls/Button';
import { CopyButton } from '#page/ui/controls/CopyButton';
import { Field, TextInput } from '#page/ui/controls/Field';
import { Notice } from '#page/ui/notices';
import { useTranslation } from '#page/ui/text/translation';
import { StoragePanel } from './StoragePanel';
import type { KnowledgeBase } from './use-kb-data';

interface Props {
  readonly kb: KnowledgeBase;
  /** The links follow the customization form, saved or not. */
  readonly appearance: PortalAppearance;
}

export function DataPanel({ kb, appearance }: Props) {
  const { t } = useTranslation();
  const portal = usePortal();
  const [chosenId, setChosenId] = useState<string | null>(null);
  const categories = mainCategories(kb.categories);
  // Only the id is kept in the state, and the category is looked up again on each render. Once the
  // chosen category is deleted and the list reloaded, this finds nothing: the select goes back to
  // none and the buttons lose their link.
  const category = categories.find(({ id }) => id === chosenId);
  return (
    <div className="grid max-w-3xl grid-cols-1 gap-6">
      <StoragePanel tenantId={kb.tenantId} />
      {!portal && <Notice tone="info">{t('kb.noPortal')}</Notice>}
      {portal && (
        <>
          <section className="card flex items-end gap-2 p-6">
            <Field label={t('settings.kb.data.portalUrl')} className="min-w-0 flex-1">
              <TextInput readOnly value={homeLink(portal, appearance)} onChange={() => undefined} />
            </Field>
            <LinkButtons url={homeLink(portal, appearance)} />
          </section>
          <section className="card grid grid-cols-1 gap-2 p-6">
            <h3 className="text-lg font-semibold">{t('settings.kb.hocTitle')}</h3>
            <p className="text-sm text-muted">{t('settings.kb.hocDescription')}</p>
            <div className="mt-2 flex items-end gap-2">
              <CategorySelect
                className="min-w-0 flex-1"
                label={t('settings.kb.categoryLabel')}
                noneLabel={t('settings.kb.selectCategory')}
                categories={categories}
                value={category?.id ?? null}
                onChange={setChosenId}
              />
              <LinkButtons url={category && categoryLink(portal, category.id, appearance)} />
            </div>
          </section>
        </>
      )}
    </div>
  );
}

/**
 * An undefined url means that no category is chosen, and the view button is disabled. The check in
 * onClick also narrows the type, as openExternal is to get a string.
 */
function LinkButtons({ url }: { readonly url: string | undefined }) {
  const { t } = useTranslation();
  return (
    <>
      <CopyButton text={url} />
      <Button
        icon="open_in_new"
        title={t('settings.kb.viewInBrowser')}
        disabled={!url}
        onClick={() => url && desktop.openExternal(url)}
      >
        {t('settings.kb.view')}
      </Button>
    </>
  );
}
