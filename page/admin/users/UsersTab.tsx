/*
 * Lists the managed users with a button to create one and the actions for each row. It keeps no
 * state of its own: users and loading flag come from the console's store. Creating and editing
 * switch the view, while enabling, disabling and deleting run an action that fetches the data
 * again, through which the table gets its new rows.
 */
import type { Account } from '#model/admin/accounts';
import { Button, IconButton } from '#page/ui/controls/Button';
import { ToggleSwitch } from '#page/ui/controls/choices';
import { useTranslation } from '#page/ui/text/translation';
import { showView, useConsole, useConsoleStore } from '../store';
import { handleDeleteUser, handleToggleUserStatus } from './actions';
import { UsersTable } from './UsersTable';

export function UsersTab() {
  const { t } = useTranslation();
  const store = useConsoleStore();
  const users = useConsole((state) => state.managedUsers);
  const isLoading = useConsole((state) => state.isLoading);

  // All three controls are disabled in the user's own row, so nobody can disable or delete their
  // own account here. The switch shows the opposite of `isDisabled`, and its title names what a
  // click would do: an active user has it on, with the title for disabling. The new value is not
  // passed on, because the action derives it from the user.
  const renderActions = (user: Account, isOwn: boolean) => (
    <div className="flex items-center gap-2">
      <ToggleSwitch
        title={t(`userManagement.actions.${user.isDisabled ? 'enable' : 'disable'}`)}
        checked={!user.isDisabled}
        disabled={isOwn}
        onChange={() => void handleToggleUserStatus(store, user)}
      />
      <IconButton
        small
        icon="edit"
        title={t('userManagement.actions.edit')}
        disabled={isOwn}
        onClick={() => showView(store, { name: 'editUser', account: user })}
      />
      <IconButton
        small
        icon="delete"
        title={t('userManagement.actions.delete')}
        className="text-danger"
        disabled={isOwn}
        onClick={() => void handleDeleteUser(store, user)}
      />
    </div>
  );
  return (
    <>
      <Button
        kind="primary"
        icon="add"
        className="flex-none self-end"
        onClick={() => showView(store, { name: 'create' })}
      >
        {t('userManagement.createUser')}
      </Button>
      <UsersTable users={users} isLoading={isLoading} renderActions={renderActions} />
    </>
  );
}
