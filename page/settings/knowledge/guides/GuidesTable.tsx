/*
 * Renders one page of guides and holds no state of its own. Rows, sort order and selection come in
 * as props; clicks on headers and checkboxes go out through onSort and onSelect, and the parent
 * answers with new props. The switches and the delete button instead call the handlers in actions
 * with kb, whose patch or reload brings the changed rows back.
 */
import type { TextKey } from '#locales/translate';
import { formatBytes } from '#model/format-bytes';
import { guideLink } from '#model/knowledge/portal-links';
import { usePortal } from '#page/knowledge/portal';
import { desktop } from '#page/outside/desktop';
import { useSession } from '#page/session/session';
import { IconButton } from '#page/ui/controls/Button';
import { ToggleSwitch } from '#page/ui/controls/choices';
import { type Sort, SortHeader } from '#page/ui/controls/SortHeader';
import { Icon } from '#page/ui/Icon';
import { useTranslation } from '#page/ui/text/translation';
import type { KnowledgeBase } from '../use-kb-data';
import { handleRemoveGuide, handleToggleGuideProperty } from './actions';
import { type GuideRow, shortDate, type SortKey } from './rows';

interface Props {
  readonly kb: KnowledgeBase;
  /** Those of the current page. */
  readonly rows: readonly GuideRow[];
  readonly sort: Sort<SortKey>;
  onSort(sort: Sort<SortKey>): void;
  /**
   * Must be ids of the given rows, since the select-all box compares the two lengths.
   */
  readonly selectedIds: readonly string[];
  /**
   * Receives the complete new selection, not a change to it.
   */
  onSelect(ids: readonly string[]): void;
}

/**
 * The order must match the cells: Facts fills the first eight columns and Controls the last two,
 * followed by the actions, which can't be sorted. The last two keys are stored as the opposite of
 * their labels, so ascending order puts guides whose switch is on first.
 */
const columns: readonly (readonly [SortKey, TextKey])[] = [
  ['title', 'settings.kb.guides.table.title'],
  ['category', 'settings.kb.table.category'],
  ['subcategory', 'settings.kb.table.subcategory'],
  ['views', 'settings.kb.guides.table.views'],
  ['feedback', 'settings.kb.guides.table.feedback'],
  ['author', 'settings.kb.guides.table.author'],
  ['modifiedAt', 'settings.kb.guides.table.date'],
  ['sizeInBytes', 'settings.kb.guides.table.size'],
  ['isUnlisted', 'settings.kb.guides.table.listed'],
  ['kbExcludeFromAI', 'settings.kb.guides.table.trainsAI'],
];

/** Its edge is a shadow: a collapsed border would scroll away with the table. */
const LAST_COLUMN = 'sticky right-0 z-10 shadow-[inset_1px_0_var(--border-color)]';

export function GuidesTable({ kb, rows, sort, onSort, selectedIds, onSelect }: Props) {
  const { t } = useTranslation();
  // With a and b ticked, ticking c sends [a, b, c]; unticking a after that sends [b, c].
  const toggle = (id: string, isOn: boolean) =>
    onSelect(isOn ? [...selectedIds, id] : selectedIds.filter((other) => other !== id));
  // The card scrolls beneath a sticky header row and a sticky last column. The header's z-20 keeps
  // it above the column's z-10, and both have a background of their own, or the cells sliding
  // underneath would show through.
  return (
    <div className="card relative min-h-0 overflow-auto">
      <table className="w-full text-left text-sm [&_:is(th,td)]:p-2 [&_:is(th,td):first-child]:pl-4">
        <thead className="sticky top-0 z-20 bg-subtle text-xs">
          <tr>
            <th>
              <input
                type="checkbox"
                className="block"
                aria-label={t('common.selectAll')}
                checked={rows.length > 0 && selectedIds.length === rows.length}
                onChange={({ target }) => onSelect(target.checked ? rows.map(({ id }) => id) : [])}
              />
            </th>
            {columns.map(([key, label]) => (
              <SortHeader key={key} sortKey={key} sort={sort} onSort={onSort}>
                {t(label)}
              </SortHeader>
            ))}
            <th className={`${LAST_COLUMN} bg-subtle font-semibold`}>
              {t('settings.kb.guides.table.actions')}
            </th>
          </tr>
        </thead>
        <tbody className="whitespace-nowrap">
          {rows.map((row) => (
            <tr key={row.id} className="border-t">
              <td>
                <input
                  type="checkbox"
                  className="block"
                  aria-label={row.title}
                  checked={selectedIds.includes(row.id)}
                  onChange={({ target }) => toggle(row.id, target.checked)}
                />
              </td>
              <Facts row={row} />
              <Controls kb={kb} row={row} />
            </tr>
          ))}
        </tbody>
      </table>
    </div>
  );
}

/**
 * Returns a fragment, as its cells must be direct children of the row. Votes read as
 * helpful/total, such as 3/4, while their column sorts by the smoothed feedback.
 */
function Facts({ row }: { readonly row: GuideRow }) {
  return (
    <>
      <TextCell text={row.title} className="max-w-56 font-semibold" />
      <TextCell text={row.category} />
      <TextCell text={row.subcategory} />
      <td>{row.views}</td>
      <td>
        <span className="flex items-center gap-1">
          <Icon name="thumb_up" className="text-[16px] text-muted" />
          {`${row.helpfulVotes}/${row.totalVotes}`}
        </span>
      </td>
      <TextCell text={row.author} />
      <td>{shortDate(row.modifiedAt)}</td>
      <td>{formatBytes(row.sizeInBytes)}</td>
    </>
  );
}

/**
 * Long text is cut off, with the full text in the tooltip, and empty text shows as a dash. A given
 * className replaces the default width instead of adding to it.
 */
function TextCell({ text, className = 'max-w-32' }: { text: string; className?: string }) {
  return (
    <td dir="auto" title={text} className={`truncate ${className}`}>
      {text || '-'}
    </td>
  );
}

/**
 * Both switches show the opposite of the stored flag, so turning the listed switch off writes
 * isUnlisted as true. Their position comes from the row and changes once the handler has patched
 * kb.
 */
function Controls({ kb, row }: { readonly kb: KnowledgeBase; readonly row: GuideRow }) {
  const { t } = useTranslation();
  // Without a portal there is no link to build, so the open button is disabled and gets another
  // title.
  const portal = usePortal();
  const branding = useSession((session) => session.kbBranding);
  return (
    <>
      <td>
        <ToggleSwitch
          title={t('settings.kb.guides.table.listed')}
          checked={!row.isUnlisted}
          onChange={(isOn) => void handleToggleGuideProperty(kb, row.id, 'isUnlisted', !isOn)}
        />
      </td>
      <td>
        <ToggleSwitch
          title={t('settings.kb.guides.table.trainsAI')}
          checked={!row.kbExcludeFromAI}
          onChange={(isOn) => void handleToggleGuideProperty(kb, row.id, 'kbExcludeFromAI', !isOn)}
        />
      </td>
      <td className={`${LAST_COLUMN} bg-surface`}>
        <span className="flex gap-1">
          <IconButton
            small
            icon="open_in_new"
            title={t(portal ? 'settings.kb.viewGuide' : 'kb.noPortal')}
            disabled={!portal}
            onClick={() => portal && desktop.openExternal(guideLink(portal, row.id, branding))}
          />
          <IconButton
            small
            icon="delete"
            className="text-danger"
            title={t('settings.kb.deleteGuideFromKb')}
            onClick={() => void handleRemoveGuide(kb, row)}
          />
        </span>
      </td>
    </>
  );
}
