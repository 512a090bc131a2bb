/*
 * Condenses the log entries into four cards: two totals, the user with the most actions and the
 * company with the most. The company's name comes from the accounts passed in, whereas the user's
 * name needs a query of its own. The counts come straight from the entries and don't wait for that
 * query.
 */
import { type ReactNode, useCallback, useMemo } from 'react';
import type { UsageLogEntry } from '#model/account/logs';
import type { Account } from '#model/admin/accounts';
import { type Leader, type Series, summaryStats } from '#model/admin/usage';
import { getSettings } from '#page/outside/cloud/accounts/user-documents';
import { useLoaded } from '../use-loaded';
import { seriesLooks } from './series';

interface Props {
  readonly entries: readonly UsageLogEntry[];
  readonly accounts: readonly Account[];
}

export function SummaryCards({ entries, accounts }: Props) {
  const summary = useMemo(() => summaryStats(entries), [entries]);
  const { totalCreated, totalViewed, topUser, topCompany } = summary;
  // Without a leading company, or with one that isn't among the accounts, this is undefined and
  // the card shows a dash.
  const company = accounts.find(({ id }) => id === topCompany?.id);

  // The callback depends on the id, a string, and not on the leader object, so new entries with
  // the same leader don't cause another query.
  const topUserId = topUser?.id;
  const loadName = useCallback(async () => {
    // Without entries there is no leading user to look up, so no query is sent.
    if (!topUserId) return undefined;
    const user = await getSettings(topUserId);
    return user?.name || user?.email || 'Desconocido';
  }, [topUserId]);
  const topUserName = useLoaded(loadName, 'Error fetching the top user:').value;

  return (
    <div className="grid flex-none grid-cols-4 gap-4">
      <Card heading="Documentos Creados">
        <Total series="created" count={totalCreated} />
      </Card>
      <Card heading="Documentos Visualizados">
        <Total series="viewed" count={totalViewed} />
      </Card>
      <Card heading="Usuario con más uso">
        <Top name={topUserName} leader={topUser} />
      </Card>
      <Card heading="Empresa con más uso">
        <Top name={company?.company || company?.name} leader={topCompany} />
      </Card>
    </div>
  );
}

function Card({ heading, children }: { readonly heading: string; readonly children: ReactNode }) {
  return (
    <section aria-label={heading} className="card p-4">
      <h3 className="mb-1 text-xs font-semibold text-muted uppercase">{heading}</h3>
      {children}
    </section>
  );
}

function Total({ series, count }: { readonly series: Series; readonly count: number }) {
  return (
    <p className="text-2xl font-semibold" style={{ color: seriesLooks[series].color }}>
      {count}
    </p>
  );
}

/**
 * The name and the count are independent: a leader whose name is unknown shows a dash above the
 * real count, and no leader at all shows a dash above 0.
 */
function Top({ name, leader }: { readonly name?: string; readonly leader?: Leader }) {
  return (
    <>
      <p className="truncate text-lg font-semibold" title={name}>
        {name || '-'}
      </p>
      <p className="text-xs text-muted">{leader?.count ?? 0} acciones</p>
    </>
  );
}
