/*
 * Shows the installed version and, when the shared update state holds a newer one, a card whose
 * button opens the download address outside the app. It does not look for updates itself.
 */
import { useEffect, useState } from 'react';
import { useUpdates } from '#page/hub/updates';
import { desktop } from '#page/outside/desktop';
import { Button } from '#page/ui/controls/Button';
import { useTranslation } from '#page/ui/text/translation';
import { TabPage } from './TabPage';

export function VersionTab() {
  const { t } = useTranslation();
  const updateInfo = useUpdates((updates) => updates.updateInfo);
  const [version, setVersion] = useState('');
  // The version starts out empty, so the subtitle is first drawn without a number and again when
  // the answer arrives. `void` keeps the promise from being returned to React, which accepts only
  // a clean-up function.
  useEffect(() => void desktop.getVersion().then(setVersion), []);
  return (
    <TabPage
      title={t('settings.version.title')}
      subtitle={t('settings.version.installedVersion', version)}
    >
      <div className="card grid gap-1 p-6">
        <h3 className="text-lg font-semibold">VELDO</h3>
        <p className="text-muted">{t('app.description')}</p>
      </div>
      {updateInfo && (
        <div className="card tone-success flex items-center justify-between gap-4 p-6">
          <div>
            <h3 className="text-lg font-semibold text-tone">{t('app.updateAvailable')}</h3>
            <p>v{updateInfo.version}</p>
          </div>
          <Button
            kind="primary"
            icon="download"
            onClick={() => void desktop.openExternal(updateInfo.downloadUrl)}
          >
            {t('common.download')}
          </Button>
        </div>
      )}
    </TabPage>
  );
}
