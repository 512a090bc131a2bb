/*
 * Shows users with name, email and status, plus a column of actions if the caller supplies them.
 * The table knows nothing of what the actions do; it only tells the caller which row is the user's
 * own. The same own id from the store decides which name carries the admin tag.
 */
import type { ReactNode } from 'react';
import type { Account } from '#model/admin/accounts';
import { useTranslation } from '#page/ui/text/translation';
import { useConsole } from '../store';
import { EmptyRow, Table, TableLoader, TextCell } from '../tables';

interface Props {
  readonly users: readonly Account[];
  readonly isLoading: boolean;
  /** Without it the table is read-only. */
  renderActions?(user: Account, isOwn: boolean): ReactNode;
}

export function UsersTable({ users, isLoading, renderActions }: Props) {
  const { t } = useTranslation();
  const ownId = useConsole((state) => state.currentUser.id);
  // Must match the header cells below, as the loader and the empty row span this many columns.
  const columns = renderActions ? 4 : 3;

  // Loading is checked first: the store starts with an empty list and loading on, which would
  // otherwise read as "no users".
  function renderRows() {
    if (isLoading) return <TableLoader columns={columns} />;
    if (!users.length) return <EmptyRow columns={columns} text={t('userManagement.noUsers')} />;
    // The admin label loses its round brackets, as the tag already sets it apart: "(Admin)" would
    // show as "Admin".
    return users.map((user) => (
      <tr key={user.id}>
        <td>
          <div className="flex items-center gap-2">
            <span className="truncate" title={user.name}>
              {user.name}
            </span>
            {user.id === ownId && (
              <span className="tag tone-info">
                {t('userManagement.adminLabel').replaceAll(/[()]/g, '')}
              </span>
            )}
          </div>
        </td>
        <TextCell text={user.email} />
        <td>
          <span className={`tag ${user.isDisabled ? 'tone-danger' : 'tone-success'}`}>
            {t(`userManagement.status.${user.isDisabled ? 'disabled' : 'enabled'}`)}
          </span>
        </td>
        {renderActions && <td>{renderActions(user, user.id === ownId)}</td>}
      </tr>
    ));
  }
  // With a fixed layout the header sets the widths: status and actions have their own, and name
  // and email share the rest. Long names are then cut instead of widening the table.
  return (
    <Table
      className="table-fixed"
      header={
        <>
          <th>{t('userManagement.usersTable.headerName')}</th>
          <th>{t('userManagement.usersTable.headerEmail')}</th>
          <th className="w-36">{t('userManagement.usersTable.headerStatus')}</th>
          {renderActions && (
            <th className="w-44">{t('userManagement.usersTable.headerActions')}</th>
          )}
        </>
      }
    >
      {renderRows()}
    </Table>
  );
}
