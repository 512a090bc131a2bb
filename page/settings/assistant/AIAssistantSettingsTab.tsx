/*
 * Loads a tenant's assistant data once and shares it among four sub-tabs. The form controls serve
 * the integration and customization panels, and one query log serves the other two, so a filter
 * set from one shows in the other.
 */
import { useState } from 'react';
import { useSession } from '#page/session/session';
import { useTranslation } from '#page/ui/text/translation';
import { SubTabs, TabFailure } from '../SubTabs';
import { AnalysisPanel } from './AnalysisPanel';
import { ConfigurationPanel } from './ConfigurationPanel';
import { IntegrationPanel } from './IntegrationPanel';
import { QueriesPanel } from './QueriesPanel';
import { useAssistantData } from './use-assistant-data';
import { useAssistantForm } from './use-assistant-form';
import { useQueryLog } from './use-query-log';

/** Sets up the portal's public assistant, and shows what visitors asked it. */
export function AIAssistantSettingsTab() {
  const { t } = useTranslation();
  const tenantId = useSession((session) => session.tenantId);
  if (!tenantId) return <TabFailure>{t('aiAssistant.settings.errorTenantId')}</TabFailure>;
  // The key remounts everything for another tenant, so form, filters and chosen sub-tab start
  // afresh.
  return <TenantTab key={tenantId} tenantId={tenantId} />;
}

function TenantTab({ tenantId }: { readonly tenantId: string }) {
  const { t } = useTranslation();
  const { queries, isLoading, error, reload, ...loaded } = useAssistantData(tenantId);
  const controls = useAssistantForm({ tenantId, ...loaded });
  const log = useQueryLog(queries);
  const [current, setCurrent] = useState('data');
  // Stands below the hooks, which must run in the same order on each render.
  if (error) return <TabFailure>{error}</TabFailure>;

  // Filters the shared log first and then shows the sub-tab that lists it. Clicking "price" in the
  // cloud opens the queries searched for "price".
  function searchForWord(word: string) {
    log.changeFilters({ search: word });
    setCurrent('queries');
  }
  const tabs = [
    {
      key: 'data',
      label: t('settings.aiAssistant.tabs.data'),
      content: <IntegrationPanel form={controls.form} />,
    },
    {
      key: 'customization',
      label: t('settings.aiAssistant.tabs.customization'),
      content: <ConfigurationPanel {...controls} />,
    },
    {
      key: 'queries',
      label: t('settings.aiAssistant.tabs.queries'),
      content: <QueriesPanel log={log} onRefresh={reload} />,
    },
    {
      key: 'analysis',
      label: t('settings.aiAssistant.tabs.analysis'),
      content: (
        <AnalysisPanel log={log} isShown={current === 'analysis'} onWordClick={searchForWord} />
      ),
    },
  ];
  return <SubTabs tabs={tabs} current={current} onChange={setCurrent} isLoading={isLoading} />;
}
