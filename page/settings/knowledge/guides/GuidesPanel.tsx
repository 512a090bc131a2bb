/*
 * Shows the knowledge base's guides as a searchable, sortable, paged table with buttons to move,
 * delete and export them. Nothing derived is kept in state: on each render kb.entries go through
 * rowsOf, searchAndSort and a slice for the current page. State holds the view, the ticked ids,
 * whether the move dialog is open and the last chosen target. Writes go through the handlers in
 * actions, which reload or patch kb, and the changed kb comes back down as new rows.
 */
import { useState } from 'react';
import { clamp } from '#model/clamp';
import { placementWithin } from '#model/knowledge/categories';
import type { KbPlacement } from '#model/knowledge/records';
import { downloadCsv } from '#page/outside/download-csv';
import { Button } from '#page/ui/controls/Button';
import { SearchInput } from '#page/ui/controls/Field';
import { Pagination } from '#page/ui/controls/Pagination';
import type { Sort } from '#page/ui/controls/SortHeader';
import { Empty } from '#page/ui/notices';
import { useTranslation } from '#page/ui/text/translation';
import type { KnowledgeBase } from '../use-kb-data';
import { handleMoveGuides, handleRemoveGuides } from './actions';
import { GuidesTable } from './GuidesTable';
import { MoveGuidesDialog } from './MoveGuidesDialog';
import { csvOf, rowsOf, searchAndSort, type SortKey } from './rows';

const ITEMS_PER_PAGE = 6;

interface View {
  readonly search: string;
  readonly sort: Sort<SortKey>;
  readonly page: number;
}

const FIRST_VIEW: View = { search: '', sort: { key: 'modifiedAt', direction: 'desc' }, page: 1 };

export function GuidesPanel({ kb }: { readonly kb: KnowledgeBase }) {
  const { t } = useTranslation();
  const [view, setView] = useState(FIRST_VIEW);
  const [tickedIds, setTickedIds] = useState<readonly string[]>([]);
  const [isMoveOpen, setMoveOpen] = useState(false);
  // Kept here and not in the dialog, which unmounts on closing, so the next opening starts from
  // the last choice.
  const [lastTarget, setTarget] = useState<KbPlacement>({ categoryId: null, subcategoryId: null });

  const rows = searchAndSort(rowsOf(kb), view.search, view.sort);
  const pageCount = Math.ceil(rows.length / ITEMS_PER_PAGE);
  // Removals can leave the page beyond the last one, and ticked entries gone.
  const page = clamp(view.page, 1, pageCount);
  // Seven rows make two pages, and page 2 is slice(6, 12), which yields the one row left.
  const pageRows = rows.slice((page - 1) * ITEMS_PER_PAGE, page * ITEMS_PER_PAGE);
  // A tick counts only while its row is on the current page. Ids of removed guides may stay in
  // tickedIds, but they match no row and so reach neither the buttons' counts nor the handlers.
  const selectedRows = pageRows.filter((row) => tickedIds.includes(row.id));
  const selectedIds = selectedRows.map(({ id }) => id);
  // Derived from the current categories on each render, so the dialog shows the same placement
  // that move sends.
  const target = placementWithin(kb.categories, lastTarget);

  function changeView(change: Partial<View>) {
    // The change is spread last: a new search or sort goes back to page 1, while a click on a page
    // overrides that 1.
    setView({ ...view, page: 1, ...change });
    setTickedIds([]);
  }
  async function move() {
    // On false the dialog and the ticks stay, so the user can try again.
    if (!(await handleMoveGuides(kb, selectedIds, target))) return;
    setMoveOpen(false);
    setTickedIds([]);
  }

  return (
    <div className="flex max-h-full flex-col gap-4">
      <div className="flex flex-wrap items-center gap-2">
        <SearchInput
          className="min-w-48 flex-1"
          placeholder={t('settings.kb.guides.searchPlaceholder')}
          value={view.search}
          onChange={(search) => changeView({ search })}
        />
        {selectedIds.length > 0 && (
          <>
            <Button icon="drive_file_move" onClick={() => setMoveOpen(true)}>
              {t('settings.kb.moveButton', selectedIds.length)}
            </Button>
            <Button
              kind="danger"
              icon="delete"
              onClick={() => void handleRemoveGuides(kb, selectedRows)}
            >
              {t('settings.kb.deleteButton', selectedIds.length)}
            </Button>
          </>
        )}
        <Button
          icon="download"
          title={t('settings.kb.guides.table.exportCsv')}
          onClick={() => void downloadCsv('guias_publicadas_kb_', csvOf(rows))}
        >
          CSV
        </Button>
      </div>
      {kb.entries.length === 0 ? (
        <Empty icon="menu_book" title={t('settings.kb.guides.noGuides')} />
      ) : (
        <GuidesTable
          kb={kb}
          rows={pageRows}
          sort={view.sort}
          onSort={(sort) => changeView({ sort })}
          selectedIds={selectedIds}
          onSelect={setTickedIds}
        />
      )}
      <Pagination page={page} pageCount={pageCount} onChange={(to) => changeView({ page: to })} />
      {isMoveOpen && (
        <MoveGuidesDialog
          categories={kb.categories}
          target={target}
          onChange={setTarget}
          onMove={move}
          onClose={() => setMoveOpen(false)}
        />
      )}
    </div>
  );
}
