/*
 * Renders a column header whose button asks for a new sort order. The caller keeps the current
 * `Sort` and can pass the same one to several headers; each finds out by its key whether it is the
 * active one.
 */
import type { ReactNode } from 'react';
import { Icon } from '../Icon';

export interface Sort<Key extends string> {
  readonly key: Key;
  readonly direction: 'asc' | 'desc';
}

interface SortHeaderProps<Key extends string> {
  readonly sortKey: Key;
  readonly sort: Sort<Key>;
  /** A click sorts ascending, or descending if it already does. */
  onSort(sort: Sort<Key>): void;
  readonly className?: string;
  readonly children: ReactNode;
}

const looks = {
  asc: { icon: 'arrow_upward', ariaSort: 'ascending' },
  desc: { icon: 'arrow_downward', ariaSort: 'descending' },
} as const;

/** The header cell of a sortable column. */
export function SortHeader<Key extends string>(props: SortHeaderProps<Key>) {
  const { sortKey, sort, onSort, className, children } = props;
  // Undefined while another column is sorted, so a click then starts with ascending. Clicking this
  // header twice gives 'asc', then 'desc'.
  const direction = sort.key === sortKey ? sort.direction : undefined;
  const look = direction && looks[direction];
  // Hides the neutral icon by opacity, which keeps its space, so the header does not shift on
  // hover.
  const faint = 'opacity-0 group-hover:opacity-50 group-focus-visible:opacity-50';
  return (
    <th scope="col" aria-sort={look?.ariaSort} className={className}>
      <button
        type="button"
        className="group flex cursor-pointer items-center gap-1 text-left font-semibold"
        onClick={() => onSort({ key: sortKey, direction: direction === 'asc' ? 'desc' : 'asc' })}
      >
        {children}
        <Icon name={look?.icon ?? 'sort'} className={`text-[16px] ${look ? '' : faint}`} />
      </button>
    </th>
  );
}
