/*
 * Loads the users that one account created and lists them under a heading that leads back to the
 * console's list.
 */
import { useCallback } from 'react';
import type { Account } from '#model/admin/accounts';
import { getUsersCreatedBy } from '#page/outside/cloud/administration';
import { Notice } from '#page/ui/notices';
import { useTranslation } from '#page/ui/text/translation';
import { showList, useConsoleStore } from '../store';
import { useLoaded } from '../use-loaded';
import { UsersTable } from '../users/UsersTable';
import { ViewHeading } from '../views';

/** Another account's users, read-only. */
export function AdminUsers({ admin }: { readonly admin: Account }) {
  const { t } = useTranslation();
  const store = useConsoleStore();
  // Keeps the same function while the id stays the same, so a rerender does not hand useLoaded a
  // new one.
  const load = useCallback(() => getUsersCreatedBy(admin.id), [admin.id]);
  // The value can be missing while loading or after a failure; the table then gets an empty list.
  const users = useLoaded(load, "Failed to fetch admin's users");
  return (
    <>
      <ViewHeading title={`Usuarios de: ${admin.email ?? ''}`} onBack={() => showList(store)} />
      {users.status === 'failed' && <Notice tone="danger">{t('common.errorLoadingData')}</Notice>}
      <UsersTable users={users.value ?? []} isLoading={users.status === 'loading'} />
    </>
  );
}
