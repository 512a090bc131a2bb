/*
 * Shows usage across accounts as summary cards and a chart by day. The date range and the chosen
 * account shape the query, while the series switches affect just the chart. The log entries are
 * then matched against the loaded administrators, and both the cards and the chart work from what
 * remains.
 */
import { useCallback, useMemo, useState } from 'react';
import type { Account } from '#model/admin/accounts';
import { allSeries, dataByDay, instantsOf, type Series } from '#model/admin/usage';
import { pastMonth } from '#model/local-days';
import { getAllAdminsAndSuperAdmins } from '#page/outside/cloud/administration';
import { getGlobalUsage } from '#page/outside/cloud/logs/log-queries';
import { DateRangeFields } from '#page/ui/controls/DateRangeFields';
import { useLoaded } from '../use-loaded';
import { AccountPicker } from './AccountPicker';
import { SeriesSwitches } from './series';
import { SummaryCards } from './SummaryCards';
import { UsageChart } from './UsageChart';

/**
 * One constant array keeps its identity between renders. A new [] each time would make the memos
 * below recompute while the administrators are loading.
 */
const noAccounts: readonly Account[] = [];

/**
 * Defined outside the component, so useLoaded receives the same function at each render.
 */
async function loadAdmins(): Promise<Account[]> {
  return (await getAllAdminsAndSuperAdmins()).filter(({ role }) => role !== 'superadmin');
}

/** The usage of all accounts, or of one. Tenants of super administrators and deleted accounts are left out. */
export function GlobalUsageReport() {
  const [range, setRange] = useState(() => pastMonth(new Date()));
  const [selectedAdminId, setSelectedAdminId] = useState<string>();
  const [visibleSeries, setVisibleSeries] = useState<readonly Series[]>(allSeries);

  const admins = useLoaded(loadAdmins, 'Error fetching admins:');
  const allAdmins = admins.value ?? noAccounts;
  // Gets a new identity when the range or the account changes, and at no other render. With no
  // account chosen, the last argument is undefined.
  const loadUsage = useCallback(
    () => getGlobalUsage(...instantsOf(range), selectedAdminId),
    [range, selectedAdminId],
  );
  const { status, value: logs } = useLoaded(loadUsage, 'Error fetching global usage:');

  // Until the administrators have arrived the set is empty and drops every entry, which is why the
  // chart's loading state waits for both requests. With administrators a and b, entries of a, b
  // and c come down to those of a and b.
  const entries = useMemo(() => {
    const adminIds = new Set(allAdmins.map(({ id }) => id));
    return (logs ?? []).filter(({ adminId }) => adminIds.has(adminId));
  }, [logs, allAdmins]);
  const days = useMemo(() => dataByDay(entries), [entries]);

  return (
    <>
      <h2 className="text-lg font-semibold">Estadísticas Generales</h2>
      <div className="flex flex-none flex-wrap items-end gap-4">
        <DateRangeFields labels={['Desde:', 'Hasta:']} range={range} onChange={setRange} />
        <AccountPicker
          accounts={allAdmins}
          selectedId={selectedAdminId}
          onSelect={setSelectedAdminId}
        />
        <SeriesSwitches visible={visibleSeries} onChange={setVisibleSeries} />
      </div>
      <SummaryCards entries={entries} accounts={allAdmins} />
      <UsageChart
        className="min-h-64 flex-1"
        days={days}
        visible={visibleSeries}
        isLoading={status === 'loading' || admins.status === 'loading'}
        emptyText="No hay datos de uso."
      />
    </>
  );
}
