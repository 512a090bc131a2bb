/*
 * Renders one page of administrators with sortable headers and a fixed column of actions. A list
 * of column descriptions drives both the header and the cells, so the two cannot get out of step.
 * Sorting is not done here: a header writes the new order to the console store, and the rows come
 * back sorted through the props. The actions switch the store's view or open the account's portal.
 */
import type { Translate } from '#locales/translate';
import type { Account } from '#model/admin/accounts';
import type { AdminRow, AdminSortKey } from '#model/admin/admin-table';
import { IconButton } from '#page/ui/controls/Button';
import { SortHeader } from '#page/ui/controls/SortHeader';
import { useTranslation } from '#page/ui/text/translation';
import { showView, useConsole, useConsoleStore } from '../store';
import { EmptyRow, Table, TableLoader, TextCell } from '../tables';
import { openPortal } from './actions';

/**
 * The label is also the React key of header and cell, so two columns of the table must not share
 * one. A column without a sort key gets a plain header.
 */
interface Column {
  readonly label: string;
  readonly sortKey?: AdminSortKey;
  value(row: AdminRow): string | number | undefined;
}

/** Its edge is a shadow: a collapsed border would scroll away with the table. */
const ACTIONS_COLUMN = 'sticky right-0 z-10 w-0 shadow-[inset_1px_0_var(--border-color)]';

/**
 * Builds the columns in display order. The company columns are inserted in the middle and have no
 * sort key.
 */
function columnsOf(t: Translate, showCompanyInfo: boolean): Column[] {
  // The sort key is also the property that the cell reads, so the column is sorted by the figure
  // it shows. The account is excluded because it is an object, not a figure.
  const figure = (label: string, sortKey: Exclude<keyof AdminRow, 'account'>): Column => ({
    label,
    sortKey,
    value: (row) => row[sortKey],
  });
  const company: Column[] = [
    { label: t('userManagement.company'), value: ({ account }) => account.company },
    { label: t('userManagement.contactName'), value: ({ account }) => account.name },
    { label: t('userManagement.phoneNumber'), value: ({ account }) => account.phoneNumber },
  ];
  return [
    {
      label: t('userManagement.adminsTable.headerEmail'),
      sortKey: 'email',
      value: ({ account }) => account.email,
    },
    figure(t('userManagement.adminsTable.headerUsers'), 'userCount'),
    figure(t('userManagement.adminsTable.headerDocuments'), 'guideCount'),
    ...(showCompanyInfo ? company : []),
    figure('Guías en KB', 'kbGuideCount'),
    figure(t('userManagement.adminsTable.headerAiQueries'), 'aiQueries'),
    {
      label: t('userManagement.adminsTable.headerRegisteredAt'),
      sortKey: 'registeredAt',
      // A missing date is passed through as it is and ends up as a dash, where formatting it would
      // give an invalid date.
      value: ({ account }) =>
        account.registeredAt && new Date(account.registeredAt).toLocaleDateString(),
    },
  ];
}

export function AdminsTable({ rows }: { readonly rows: readonly AdminRow[] }) {
  const { t } = useTranslation();
  const store = useConsoleStore();
  const sort = useConsole((state) => state.adminSortConfig);
  const isLoading = useConsole((state) => state.isLoading);
  const showCompanyInfo = useConsole((state) => state.showCompanyInfo);
  const columns = columnsOf(t, showCompanyInfo);
  // One more for the actions column: 6 columns give 7, or 10 with the company's three. The loader
  // and the empty row need it to cover the full width.
  const span = columns.length + 1;

  function renderHeader({ label, sortKey }: Column) {
    if (!sortKey) return <th key={label}>{label}</th>;
    return (
      <SortHeader
        key={label}
        sortKey={sortKey}
        sort={sort}
        onSort={(adminSortConfig) => store.setState({ adminSortConfig })}
      >
        {label}
      </SortHeader>
    );
  }

  // Loading is checked before emptiness, so that the text for no administrators does not appear
  // while they are still on their way.
  function renderRows() {
    if (isLoading) return <TableLoader columns={span} />;
    if (!rows.length) return <EmptyRow columns={span} text={t('userManagement.noAdmins')} />;
    // Undefined, null and the empty string become a dash, but a count of 0 is turned into the
    // string '0' first and stays visible.
    return rows.map((row) => (
      <tr key={row.account.id}>
        {columns.map((column) => (
          <TextCell key={column.label} text={String(column.value(row) ?? '') || '-'} />
        ))}
        <td className={`${ACTIONS_COLUMN} bg-surface`}>
          <RowActions account={row.account} />
        </td>
      </tr>
    ));
  }
  return (
    <Table
      header={
        <>
          {columns.map(renderHeader)}
          <th className={`${ACTIONS_COLUMN} bg-subtle`}>
            {t('userManagement.usersTable.headerActions')}
          </th>
        </>
      }
    >
      {renderRows()}
    </Table>
  );
}

/**
 * The first three buttons replace the list with another view for this account; the last leaves the
 * console's view as it is.
 */
function RowActions({ account }: { readonly account: Account }) {
  const { t } = useTranslation();
  const store = useConsoleStore();
  return (
    <div className="flex gap-1">
      <IconButton
        small
        icon="edit"
        title={t('userManagement.actions.edit')}
        onClick={() => showView(store, { name: 'editAdmin', account })}
      />
      <IconButton
        small
        icon="bar_chart"
        title="Ver informe de uso"
        onClick={() => showView(store, { name: 'usageReport', account })}
      />
      <IconButton
        small
        icon="groups"
        title="Ver usuarios"
        onClick={() => showView(store, { name: 'viewAdminUsers', account })}
      />
      <IconButton
        small
        icon="menu_book"
        title="Ver Knowledge Base"
        onClick={() => openPortal(account)}
      />
    </div>
  );
}
