/*
 * Shows the administrators' accounts as a searchable, sortable and paged table with a CSV export.
 * Accounts, figures, search, sort order and page come from the console store; the rows are derived
 * from them here and cut to one page for the table. The export takes the rows before that cut, so
 * it holds the filtered accounts of all pages in the order shown.
 */
import { useMemo } from 'react';
import { adminsReport, sortedAdmins } from '#model/admin/admin-table';
import { clamp } from '#model/clamp';
import { downloadCsv } from '#page/outside/download-csv';
import { Button } from '#page/ui/controls/Button';
import { ToggleSwitch } from '#page/ui/controls/choices';
import { SearchInput } from '#page/ui/controls/Field';
import { Pagination } from '#page/ui/controls/Pagination';
import { useTranslation } from '#page/ui/text/translation';
import { useConsole, useConsoleStore } from '../store';
import { AdminsTable } from './AdminsTable';

const ADMINS_PER_PAGE = 10;

export function AdminsTab() {
  const { t } = useTranslation();
  const store = useConsoleStore();
  const admins = useConsole((state) => state.admins);
  const stats = useConsole((state) => state.adminStats);
  const search = useConsole((state) => state.adminSearchQuery);
  const sort = useConsole((state) => state.adminSortConfig);
  // Kept in the store because this tab unmounts while a form is open. A new search sets it back to
  // 1.
  const chosenPage = useConsole((state) => state.adminCurrentPage);
  const showCompanyInfo = useConsole((state) => state.showCompanyInfo);
  const isLoading = useConsole((state) => state.isLoading);

  // Filtering and sorting run again only when one of these four inputs changes, not when the user
  // turns a page.
  const rows = useMemo(
    () => sortedAdmins(admins, stats, search, sort),
    [admins, stats, search, sort],
  );
  // With 25 rows this gives 3 pages; page 3 then takes slice(20, 30), which yields the last 5
  // rows.
  const pageCount = Math.ceil(rows.length / ADMINS_PER_PAGE);
  // A reload may bring fewer accounts.
  const page = clamp(chosenPage, 1, pageCount);

  return (
    <>
      <div className="flex flex-none flex-wrap items-center gap-4">
        <SearchInput
          className="w-72"
          placeholder="Buscar por email..."
          value={search}
          onChange={(text) => store.setState({ adminSearchQuery: text, adminCurrentPage: 1 })}
        />
        <label className="flex items-center gap-2 text-sm">
          <ToggleSwitch
            checked={showCompanyInfo}
            onChange={(isOn) => store.setState({ showCompanyInfo: isOn })}
          />
          {t('userManagement.showCompanyInfo')}
        </label>
        <Button
          icon="description"
          className="ml-auto"
          title={t('settings.kb.guides.table.exportCsv')}
          // Until the figures have arrived, the report would show zeros.
          disabled={isLoading}
          onClick={() => void downloadCsv('admins_report_', adminsReport(rows))}
        >
          {t('settings.kb.guides.table.exportCsv')}
        </Button>
      </div>
      <AdminsTable rows={rows.slice((page - 1) * ADMINS_PER_PAGE, page * ADMINS_PER_PAGE)} />
      <Pagination
        page={page}
        pageCount={pageCount}
        onChange={(adminCurrentPage) => store.setState({ adminCurrentPage })}
      />
    </>
  );
}
