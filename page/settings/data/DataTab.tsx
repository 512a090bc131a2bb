/*
 * Shows how many guides a full deletion would affect and asks for confirmation in a dialog. The
 * dialog receives the deletion as a promise, so it can stay busy until both the deletion and the
 * leaving of the settings are over.
 */
import { useState } from 'react';
import { handleDeleteAllData } from '#page/guides/library';
import { leaveSettings } from '#page/hub/settings-screen';
import { useHub } from '#page/hub/store';
import { Button } from '#page/ui/controls/Button';
import { useTranslation } from '#page/ui/text/translation';
import { TabPage } from '../TabPage';
import { DeleteAllDataModal } from './DeleteAllDataModal';

export function DataTab() {
  const { t } = useTranslation();
  const guideCount = useHub((hub) => hub.guides.length);
  // The dialog is mounted only while this is true, so it opens with an empty field each time.
  const [isConfirming, setConfirming] = useState(false);
  return (
    <TabPage title={t('settings.data.title')} subtitle={t('settings.data.subtitle')}>
      <div className="card tone-danger grid justify-items-start gap-2 p-6">
        <h3 className="text-lg font-semibold text-tone">{t('settings.data.deleteAllTitle')}</h3>
        <p>{t('settings.data.deleteAllWarning', guideCount)}</p>
        <Button kind="danger" icon="delete" className="mt-2" onClick={() => setConfirming(true)}>
          {t('settings.data.deleteAllButton')}
        </Button>
      </div>
      {isConfirming && (
        <DeleteAllDataModal
          guideCount={guideCount}
          onClose={() => setConfirming(false)}
          onConfirm={handleConfirmDeleteAllData}
        />
      )}
    </TabPage>
  );
}

/**
 * The settings are left only after a deletion that succeeded. A rejection skips that step and
 * reaches the dialog, which logs it.
 */
async function handleConfirmDeleteAllData(): Promise<void> {
  await handleDeleteAllData();
  await leaveSettings();
}
