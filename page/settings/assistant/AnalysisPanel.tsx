/*
 * Counts the most used words in the queries of the chosen period and shows them as a cloud, which
 * can be exported. The period belongs to the shared query log, while the choice between resolved
 * and unresolved is this panel's own. A clicked word is passed up to the parent, which decides
 * what to do with it.
 */
import { useMemo, useState } from 'react';
import { type ResolvedFilter, withState } from '#model/assistant/query-log';
import { mostUsedWords } from '#model/assistant/words';
import { Button } from '#page/ui/controls/Button';
import { Segment } from '#page/ui/controls/choices';
import { useTranslation } from '#page/ui/text/translation';
import { RangeFields } from './RangeFields';
import { exportWords } from './reports';
import type { QueryLog } from './use-query-log';
import { WordCloud } from './WordCloud';

interface Props {
  readonly log: QueryLog;
  /** Words are not counted behind another sub-tab. */
  readonly isShown: boolean;
  onWordClick(word: string): void;
}

export function AnalysisPanel({ log, isShown, onWordClick }: Props) {
  const { t } = useTranslation();
  // Separate from `log.resolved`: changing it leaves the table of queries as it is.
  const [filter, setFilter] = useState<ResolvedFilter>('all');
  // The words come from this list, not from `log.filtered`, which the queries panel exports.
  const { queriesInRange } = log;
  // Counted again only when the period's queries, the filter or the visibility change. SubTabs
  // keeps hidden panels mounted, so without the `isShown` test each change of the log would count
  // words nobody sees. While hidden the list is empty; it is filled on the render that shows the
  // panel.
  const words = useMemo(
    () => (isShown ? mostUsedWords(withState(queriesInRange, filter)) : []),
    [isShown, queriesInRange, filter],
  );
  return (
    <div className="grid grid-cols-1 gap-4">
      <header className="flex items-center justify-between gap-4">
        <h3 className="text-lg font-semibold">
          {t('settings.aiAssistant.analysis.mostUsedWords')}
        </h3>
        <Button
          icon="download"
          title={t('settings.aiAssistant.analysis.download')}
          disabled={words.length === 0}
          onClick={() => void exportWords(words)}
        >
          {t('aiAssistant.settings.exportCsv')}
        </Button>
      </header>
      <div className="flex flex-wrap items-end gap-2 *:last:ml-auto">
        <RangeFields log={log} />
        <Segment<ResolvedFilter>
          label={t('settings.kb.queries.table.resolved')}
          choices={[
            { value: 'all', label: t('settings.aiAssistant.analysis.filterAll') },
            { value: 'resolved', label: t('settings.aiAssistant.analysis.filterResolved') },
            { value: 'unresolved', label: t('settings.aiAssistant.analysis.filterNotResolved') },
          ]}
          value={filter}
          onChange={setFilter}
        />
      </div>
      <div className="card grid min-h-[400px] grid-cols-1 content-center p-6">
        {words.length > 0 ? (
          <WordCloud words={words} onWordClick={onWordClick} />
        ) : (
          <p className="text-center text-muted">{t('settings.aiAssistant.analysis.noWords')}</p>
        )}
      </div>
    </div>
  );
}
