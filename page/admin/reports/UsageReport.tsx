/*
 * Shows one administrator's usage by day, for all of the users or for a single one. A change of
 * the date range or the administrator loads the entries and the user list together. Choosing a
 * user filters the entries already loaded, and the series switches change just the lines drawn.
 * When loading fails, a notice with a retry button takes the chart's place, while the filters
 * above stay usable.
 */
import { useCallback, useMemo, useState } from 'react';
import type { Account } from '#model/admin/accounts';
import { allSeries, dataByDay, instantsOf, type Series } from '#model/admin/usage';
import { pastMonth } from '#model/local-days';
import { getUsersCreatedBy } from '#page/outside/cloud/administration';
import { getUsageForAdmin } from '#page/outside/cloud/logs/log-queries';
import { DateRangeFields } from '#page/ui/controls/DateRangeFields';
import { Field, Select } from '#page/ui/controls/Field';
import { Notice } from '#page/ui/notices';
import { useTranslation } from '#page/ui/text/translation';
import { useLoaded } from '../use-loaded';
import { ViewHeading } from '../views';
import { SeriesSwitches } from './series';
import { UsageChart } from './UsageChart';

interface Props {
  readonly admin: Account;
  onClose(): void;
}

/**
 * Stands for no filter in the select, and shares its value space with the user ids.
 */
const ALL_USERS = 'all';

/** One tenant's usage by day. */
export function UsageReport({ admin, onClose }: Props) {
  const { t } = useTranslation();
  // The function form computes the starting range once, at the first render.
  const [range, setRange] = useState(() => pastMonth(new Date()));
  const [selectedUser, setSelectedUser] = useState(ALL_USERS);
  const [visibleSeries, setVisibleSeries] = useState<readonly Series[]>(allSeries);
  // Kept apart from the entries, so that the chosen user stays in the list while those reload.
  const [adminUsers, setAdminUsers] = useState<readonly Account[]>([]);

  // Its identity follows the administrator's id and the range. The chosen user is left out on
  // purpose of the dependencies, since nothing here reads it.
  const load = useCallback(async () => {
    const [entries, users] = await Promise.all([
      getUsageForAdmin(admin.id, ...instantsOf(range)),
      getUsersCreatedBy(admin.id),
    ]);
    // Reached when both requests have succeeded. If either fails, the earlier list stays and the
    // whole load counts as failed.
    setAdminUsers(users);
    return entries;
  }, [admin.id, range]);
  const { status, value: logs } = useLoaded(load, 'Error loading the usage report:');
  // With entries of users a, b and a, choosing a leaves two of them to be grouped by day, and the
  // option for all users leaves three.
  const days = useMemo(
    () =>
      dataByDay(
        (logs ?? []).filter(({ userId }) => selectedUser === ALL_USERS || userId === selectedUser),
      ),
    [logs, selectedUser],
  );

  // The copy holds the same dates but is a new object, so load gets a new identity and is run
  // again. Setting the same object would change nothing, as React skips a state that is identical.
  const retryButton = (
    <button
      type="button"
      className="font-semibold text-tone underline"
      onClick={() => setRange({ ...range })}
    >
      {t('common.retry')}
    </button>
  );
  return (
    <>
      <ViewHeading
        title={`Informe de Uso: ${admin.name ?? ''}`}
        subtitle={admin.email}
        onBack={onClose}
      />
      <div className="flex flex-none flex-wrap items-end gap-4">
        <DateRangeFields labels={['Desde:', 'Hasta:']} range={range} onChange={setRange} />
        <Field label="Usuario:" className="w-64">
          <Select value={selectedUser} onChange={setSelectedUser}>
            <option value={ALL_USERS}>Todos los usuarios</option>
            {adminUsers.map(({ id, name, email }) => (
              <option key={id} value={id}>
                {name || email}
              </option>
            ))}
          </Select>
        </Field>
        <SeriesSwitches visible={visibleSeries} onChange={setVisibleSeries} />
      </div>
      {status === 'failed' ? (
        <Notice tone="danger" action={retryButton}>
          {t('common.errorLoadingData')}
        </Notice>
      ) : (
        <UsageChart
          className="h-96 flex-none"
          days={days}
          visible={visibleSeries}
          isLoading={status === 'loading'}
          emptyText="No hay datos de uso en este periodo."
        />
      )}
    </>
  );
}
