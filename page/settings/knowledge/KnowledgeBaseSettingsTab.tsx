import { type ReactNode, useState } from 'react';
import { useSession } from '#page/session/session';
import { Spinner } from '#page/ui/Loader';
import { Notice } from '#page/ui/notices';
import { Tabs } from '#page/ui/Tabs';
import { useTranslation } from '#page/ui/translation';
import { CategoriesPanel } from './CategoriesPanel';
import { CustomizationPanel } from './customization/CustomizationPanel';
import { usePortalForm } from './customization/use-portal-form';
import { DataPanel } from './DataPanel';
import { GuidesPanel } from './guides/GuidesPanel';
import { useKbData } from './use-kb-data';

export function KnowledgeBaseSettingsTab() {
  const tenantId = useSession((session) => session.tenantId);
  if (!tenantId) return <Failure>No se pudo determinar el ID de cliente.</Failure>;
  return <TenantTab key={tenantId} tenantId={tenantId} />;
}

function TenantTab({ tenantId }: { readonly tenantId: string }) {
  const { t } = useTranslation();
  const { kb, isLoading, error } = useKbData(tenantId);
  const portalForm = usePortalForm(kb);
  const [current, setCurrent] = useState('data');
  if (error) return <Failure>{error}</Failure>;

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
  // The panels stay mounted under the spinner and behind each other, and so keep texts, selection and focus.
  return (
    <div className="relative isolate flex h-full flex-col px-8 pt-4" aria-busy={isLoading}>
      <Tabs tabs={tabs} current={current} onChange={setCurrent} />
      {tabs.map(({ key, label, content }) => (
        <div
          key={key}
          role="tabpanel"
          aria-label={label}
          hidden={key !== current}
          className="isolate -mx-8 min-h-0 flex-1 overflow-y-auto px-8 py-6"
        >
          {content}
        </div>
      ))}
      {isLoading && (
        <div className="absolute inset-0 grid place-items-center bg-page">
          <Spinner />
        </div>
      )}
    </div>
  );
}

function Failure({ children }: { readonly children: ReactNode }) {
  return (
    <Notice tone="danger" className="m-8">
      {children}
    </Notice>
  );
}
