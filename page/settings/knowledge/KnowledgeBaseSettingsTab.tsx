/*
 * Lays out the knowledge base settings as tabs that share one set of loaded data and one portal
 * form. The form is held above the tabs, so the links on the data tab reflect edits made on the
 * customization tab. Without a tenant id in the session, only a failure text is shown.
 */
import { useState } from 'react';
import { useSession } from '#page/session/session';
import { useTranslation } from '#page/ui/text/translation';
import { SubTabs, TabFailure } from '../SubTabs';
import { CategoriesPanel } from './CategoriesPanel';
import { CustomizationPanel } from './customization/CustomizationPanel';
import { usePortalForm } from './customization/use-portal-form';
import { DataPanel } from './DataPanel';
import { GuidesPanel } from './guides/GuidesPanel';
import { useKbData } from './use-kb-data';

export function KnowledgeBaseSettingsTab() {
  const tenantId = useSession((session) => session.tenantId);
  if (!tenantId) return <TabFailure>No se pudo determinar el ID de cliente.</TabFailure>;
  // The key remounts the tab when the tenant changes, so no component state of one tenant carries
  // over to the next.
  return <TenantTab key={tenantId} tenantId={tenantId} />;
}

function TenantTab({ tenantId }: { readonly tenantId: string }) {
  const { t } = useTranslation();
  const { kb, isLoading, error } = useKbData(tenantId);
  const portalForm = usePortalForm(kb);
  const [current, setCurrent] = useState('data');
  // Must stay below the hooks, which React needs to run in the same order on each render.
  if (error) return <TabFailure>{error}</TabFailure>;

  const tabs = [
    {
      key: 'data',
      label: t('settings.kb.data.title'),
      content: <DataPanel kb={kb} appearance={portalForm.form} />,
    },
    {
      key: 'customization',
      label: t('settings.kb.tabs.customization'),
      content: <CustomizationPanel {...portalForm} />,
    },
    {
      key: 'categories',
      label: t('settings.kb.categories.title'),
      content: <CategoriesPanel kb={kb} />,
    },
    {
      key: 'guides',
      label: `${t('settings.kb.guides.title')} (${kb.entries.length})`,
      content: <GuidesPanel kb={kb} />,
    },
  ];
  return <SubTabs tabs={tabs} current={current} onChange={setCurrent} isLoading={isLoading} />;
}
