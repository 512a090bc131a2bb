/*
 * Lists what visitors asked, with success rate, period, search, export and paging. All filter
 * state lives in the shared query log: the controls call `changeFilters`, and the table draws the
 * rows the log gives back. The panel itself remembers nothing, so a search set by the word cloud
 * appears here as if it had been typed.
 */
import type { KbQuery } from '#model/knowledge/records';
import { Button, IconButton } from '#page/ui/controls/Button';
import { SearchInput } from '#page/ui/controls/Field';
import { Pagination } from '#page/ui/controls/Pagination';
import { Icon } from '#page/ui/Icon';
import { Empty } from '#page/ui/notices';
import { useTranslation } from '#page/ui/text/translation';
import { RangeFields } from './RangeFields';
import { exportQueries, NOT_AVAILABLE, queryTime, resolvedText } from './reports';
import type { QueryLog } from './use-query-log';

/**
 * The filter is one button that steps through its states: all, resolved, unresolved, and all
 * again. Each entry names its own label and its successor, so a new state must be linked into the
 * ring or it cannot be reached.
 */
const resolvedFilters = {
  all: { label: 'settings.kb.queries.filterAll', next: 'resolved' },
  resolved: { label: 'settings.kb.queries.table.yes', next: 'unresolved' },
  unresolved: { label: 'settings.kb.queries.table.no', next: 'all' },
} as const;

/**
 * The table draws `log.rows`, while the export takes `log.filtered`, so the file is not tied to
 * the rows on display.
 */
export function QueriesPanel({ log, onRefresh }: { readonly log: QueryLog; onRefresh(): void }) {
  const { t } = useTranslation();
  return (
    <div className="grid grid-cols-1 gap-4">
      <section className="card p-4 text-center">
        <p className="text-2xl font-semibold text-primary">{`${log.successRate}%`}</p>
        <p className="text-sm text-muted">{t('settings.kb.queries.successRate')}</p>
      </section>
      <div className="flex flex-wrap items-end gap-2">
        <RangeFields log={log} />
        <SearchInput
          className="min-w-36 flex-1"
          placeholder={t('settings.kb.queries.searchPlaceholder')}
          value={log.search}
          onChange={(search) => log.changeFilters({ search })}
        />
        <IconButton icon="refresh" title="Actualizar" onClick={onRefresh} />
        <IconButton
          icon="download"
          title={t('settings.kb.guides.table.exportCsv')}
          onClick={() => void exportQueries(log.filtered, t)}
        />
      </div>
      {log.rows.length > 0 ? (
        <QueriesTable log={log} />
      ) : (
        <Empty icon="chat_bubble_outline" title={t('settings.kb.queries.noQueries')}>
          {/* Its column header has gone with the table, and the filter could not be changed back. */}
          {log.resolved !== 'all' && <ResolvedFilterButton log={log} />}
        </Empty>
      )}
      <Pagination page={log.page} pageCount={log.pageCount} onChange={log.setPage} />
    </div>
  );
}

/**
 * The question and answer columns ask for half the width each, and so share what the narrow
 * columns leave over.
 */
function QueriesTable({ log }: { readonly log: QueryLog }) {
  return (
    <div className="card overflow-x-auto">
      <table className="w-full text-left text-sm whitespace-nowrap [&_:is(th,td)]:px-3">
        <thead className="bg-subtle text-xs">
          <tr className="h-10 *:font-semibold">
            <th className="w-1/2">Consulta</th>
            <th className="w-1/2">Respuesta</th>
            <th>Feedback</th>
            <th>
              <ResolvedFilterButton log={log} className="-mx-3 text-xs" />
            </th>
            <th>Fecha</th>
          </tr>
        </thead>
        <tbody>
          {log.rows.map((entry) => (
            <QueryRow key={entry.id} entry={entry} />
          ))}
        </tbody>
      </table>
    </div>
  );
}

/**
 * Stands in the table header and, when a filter leaves no rows, in the empty notice. Both act on
 * the same log, so the state carries over when one replaces the other.
 */
function ResolvedFilterButton({
  log,
  className,
}: {
  readonly log: QueryLog;
  readonly className?: string;
}) {
  const { t } = useTranslation();
  // The label tells the state in force, not the one a click leads to. At 'all' the button reads
  // "all" in brackets, and the click sets 'resolved'.
  const { label, next } = resolvedFilters[log.resolved];
  return (
    <Button
      small
      kind="quiet"
      icon="filter_list"
      className={className}
      onClick={() => log.changeFilters({ resolved: next })}
    >
      {`${t('settings.kb.queries.table.resolved')} (${t(label)})`}
    </Button>
  );
}

/**
 * The zero maximum width keeps a long question or answer from stretching its column, so the text
 * is cut off instead; the full text is in the tooltip.
 */
function QueryRow({ entry }: { readonly entry: KbQuery }) {
  const { t } = useTranslation();
  // Only a missing response shows the placeholder; an empty one leaves the cell blank. Feedback
  // that was never given shows it too. An entry without a `resolved` value gets the same red tone
  // as an unresolved one.
  const { query, response, feedback, resolved } = entry;
  return (
    <tr className="h-12 border-t">
      <td className="max-w-0 truncate select-text" title={query}>
        {query}
      </td>
      <td className="max-w-0 truncate text-muted select-text" title={response}>
        {response ?? NOT_AVAILABLE}
      </td>
      <td className="text-muted">
        {feedback === undefined && NOT_AVAILABLE}
        {feedback === 'helpful' && (
          <Icon name="thumb_up" title="Útil" className="align-middle text-[18px] text-success" />
        )}
        {feedback === 'unhelpful' && (
          <Icon
            name="thumb_down"
            title="No útil"
            className="align-middle text-[18px] text-danger"
          />
        )}
      </td>
      <td>
        <span className={`tag rounded-full text-tone ${resolved ? 'tone-success' : 'tone-danger'}`}>
          {resolvedText(entry, t)}
        </span>
      </td>
      <td className="text-muted">{queryTime(entry)}</td>
    </tr>
  );
}
