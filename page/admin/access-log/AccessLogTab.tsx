/*
 * Keeps a live subscription to the sign-in log and shows what it delivers in a filterable table.
 * Entries and filters live in the console store, so they outlast a switch to another tab. The date
 * range decides what is subscribed to, whereas search and role merely narrow the entries that have
 * already arrived, so typing does not resubscribe.
 */
import { useEffect, useMemo } from 'react';
import { filterAccesses, type RoleFilter } from '#model/admin/access-log';
import { startOfDay } from '#model/local-days';
import { subscribeToAccessLogs } from '#page/outside/cloud/logs/log-queries';
import { DateRangeFields } from '#page/ui/controls/DateRangeFields';
import { Field, SearchInput, Select } from '#page/ui/controls/Field';
import { useConsole, useConsoleStore } from '../store';
import { AccessLogTable } from './AccessLogTable';

/**
 * The Record type demands a label for each filter value, and the order here is the order of the
 * options in the select.
 */
const roleLabels: Readonly<Record<RoleFilter, string>> = {
  all: 'Todos',
  superadmin: 'Superadmin',
  admin: 'Admin',
  user: 'User',
};

/** Every sign-in, newest first. New ones appear by themselves. */
export function AccessLogTab() {
  const store = useConsoleStore();
  const entries = useConsole((state) => state.accessLogs);
  const range = useConsole((state) => state.accessLogsRange);
  const search = useConsole((state) => state.accessLogsSearchQuery);
  const role = useConsole((state) => state.accessLogsRoleFilter);
  const shown = useMemo(() => filterAccesses(entries, search, role), [entries, search, role]);

  // The unsubscribe function is returned as the cleanup, so a new range ends the old subscription
  // before the next begins. A blank date is passed on as undefined, which leaves that side of the
  // range without a bound.
  useEffect(
    () =>
      subscribeToAccessLogs(
        (accessLogs) => store.setState({ accessLogs }),
        range.startDate ? startOfDay(range.startDate) : undefined,
        range.endDate ? startOfDay(range.endDate) : undefined,
      ),
    [store, range],
  );

  return (
    <>
      <div className="flex flex-none flex-wrap items-end gap-4">
        <h2 className="mr-auto pb-2 text-lg font-semibold">Registros de Acceso</h2>
        <DateRangeFields
          labels={['Desde', 'Hasta']}
          range={range}
          onChange={(accessLogsRange) => store.setState({ accessLogsRange })}
        />
        <Field label="Rol">
          <Select
            value={role}
            onChange={(value) => store.setState({ accessLogsRoleFilter: value as RoleFilter })}
          >
            {Object.entries(roleLabels).map(([value, label]) => (
              <option key={value} value={value}>
                {label}
              </option>
            ))}
          </Select>
        </Field>
        <SearchInput
          className="w-64"
          placeholder="Buscar por usuario..."
          value={search}
          onChange={(accessLogsSearchQuery) => store.setState({ accessLogsSearchQuery })}
        />
      </div>
      <AccessLogTable entries={shown} isPeriodEmpty={entries.length === 0} />
    </>
  );
}
