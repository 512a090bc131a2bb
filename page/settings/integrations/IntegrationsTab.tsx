import { type ComponentType, useState } from 'react';
import { useTranslation } from '#page/ui/translation';
import { TabPage } from '../TabPage';
import { DriveSection } from './DriveSection';
import type { SectionProps } from './IntegrationAccordionItem';

/** The services, from top to bottom. */
const sections: Readonly<Record<string, ComponentType<SectionProps>>> = {
  drive: DriveSection,
};

export function IntegrationsTab() {
  const { t } = useTranslation();
  const [openKey, setOpenKey] = useState<string>();
  const toggleIntegration = (key: string) => setOpenKey(key === openKey ? undefined : key);
  return (
    <TabPage title={t('settings.menu.integrations')} subtitle={t('settings.integrationsSubtitle')}>
      <div className="grid grid-cols-1 gap-4">
        {Object.entries(sections).map(([key, Section]) => (
          <Section key={key} isOpen={key === openKey} onToggle={() => toggleIntegration(key)} />
        ))}
      </div>
    </TabPage>
  );
}
