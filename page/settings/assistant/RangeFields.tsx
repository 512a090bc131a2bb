/*
 * Connects the shared date range control to a query log; a new range goes through changeFilters,
 * which also returns to page 1.
 */
import { DateRangeFields } from '#page/ui/controls/DateRangeFields';
import { useTranslation } from '#page/ui/text/translation';
import type { QueryLog } from './use-query-log';

export function RangeFields({ log }: { readonly log: QueryLog }) {
  const { t } = useTranslation();
  return (
    <DateRangeFields
      labels={[t('aiAssistant.settings.dateFrom'), t('aiAssistant.settings.dateTo')]}
      range={log.range}
      onChange={(range) => log.changeFilters({ range })}
    />
  );
}
