/*
 * Lets the user save a backup, restore from a chosen file, and see the backups recorded for the
 * signed-in account. Whether an export runs is kept in a store outside the component, so the
 * button is still busy after leaving the tab and coming back. Whether a restore runs is local
 * state and is lost with the component.
 */
import { useState } from 'react';
import { handleBulkImportVeldFiles } from '#page/create/import-files';
import { useSession } from '#page/session/session';
import { Button } from '#page/ui/controls/Button';
import { FileChooser } from '#page/ui/controls/FileChooser';
import { useTranslation } from '#page/ui/text/translation';
import { TabPage } from '../TabPage';
import { handleExportData, useIsExporting } from './export-backup';
import { backupHistory, type BackupRecord } from './history';

export function BackupTab() {
  const { t } = useTranslation();
  // Undefined while nobody is signed in; the history is then empty and the table is left out.
  const userId = useSession((session) => session.user?.uid);
  // This subscription also keeps the table current. The record is written before the flag returns
  // to false, so the render which that causes finds the new entry.
  const isExporting = useIsExporting();
  const [isRestoring, setRestoring] = useState(false);
  // Read on every render: the end of an export causes one.
  const history = userId ? backupHistory(userId).get() : [];

  // A restore is a bulk import of a single file. The busy state is cleared in finally, so a failed
  // import frees the button too.
  async function restore(file: File) {
    setRestoring(true);
    await handleBulkImportVeldFiles([file]).finally(() => setRestoring(false));
  }
  return (
    <TabPage title={t('settings.backupTitle')} subtitle={t('settings.backupSubtitle')}>
      <div className="flex flex-wrap gap-4">
        <Button
          kind="primary"
          icon="download"
          busy={isExporting}
          onClick={() => void handleExportData()}
        >
          {isExporting ? 'Exportando...' : t('settings.createBackup')}
        </Button>
        <FileChooser accept=".veldb,.json" onChoose={(file) => void restore(file)}>
          {(open) => (
            <Button icon="upload" busy={isRestoring} onClick={open}>
              {t('settings.restoreBackup')}
            </Button>
          )}
        </FileChooser>
      </div>
      {history.length > 0 && <HistoryTable history={history} />}
    </TabPage>
  );
}

/**
 * Shows the records in the order given. The date is the row key, so no two records may share one.
 * Sizes are divided by 1024: 1536 bytes read as 1.50 KB.
 */
function HistoryTable({ history }: { readonly history: readonly BackupRecord[] }) {
  return (
    <section className="mt-2 grid gap-2">
      <h3 className="text-lg font-semibold">Historial de Copias de Seguridad</h3>
      <div className="card overflow-hidden">
        <table className="w-full text-left text-sm [&_:is(th,td)]:px-4 [&_:is(th,td)]:py-2">
          <thead className="bg-subtle">
            <tr>
              <th>Fecha</th>
              <th>Archivo</th>
              <th className="text-right">Tamaño</th>
            </tr>
          </thead>
          <tbody className="select-text">
            {history.map(({ date, fileName, size }) => (
              <tr key={date} className="border-t">
                <td>{new Date(date).toLocaleString()}</td>
                <td className="font-mono">{fileName}</td>
                <td className="text-right tabular-nums">{(size / 1024).toFixed(2)} KB</td>
              </tr>
            ))}
          </tbody>
        </table>
      </div>
    </section>
  );
}
