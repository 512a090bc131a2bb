/*
 * Lists the service cards and connects them to the view state, which names the open one. A section
 * gets nothing but isOpen and onToggle, and reads its account and settings itself. To add a
 * service, enter its component in the record, whose type demands one for each integration with a
 * form.
 */
import type { ComponentType } from 'react';
import { useTranslation } from '#page/ui/text/translation';
import { TabPage } from '../TabPage';
import { DriveSection } from './DriveSection';
import type { IntegrationId } from './forms';
import type { SectionProps } from './IntegrationAccordionItem';
import {
  ConfluenceSection,
  FtpSection,
  SharePointSection,
  WordPressSection,
} from './publishing-sections';
import { toggleIntegration, useIntegrationsView } from './view-state';
import { YouTubeSection } from './YouTubeSection';

/** The services, from top to bottom. */
const sections: Readonly<Record<'drive' | 'youtube' | IntegrationId, ComponentType<SectionProps>>> =
  {
    drive: DriveSection,
    youtube: YouTubeSection,
    confluence: ConfluenceSection,
    wordpress: WordPressSection,
    sharepoint: SharePointSection,
    ftp: FtpSection,
  };

export function IntegrationsTab() {
  const { t } = useTranslation();
  // A single key is compared with all cards, so no two can be open at once.
  const openKey = useIntegrationsView((view) => view.openCard);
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
