/** What the console's tables have in common. */
import type { ComponentProps, ReactNode, Ref } from 'react';
import { Spinner } from '#page/ui/Loader';
import { useTranslation } from '#page/ui/text/translation';

/**
 * Native table attributes are accepted too and end up on the table element, while `className` is
 * added after the shared classes.
 */
interface TableProps extends ComponentProps<'table'> {
  /** The header cells. They stay visible while the rows scroll. */
  readonly header: ReactNode;
  /**
   * Reaches the scrolling box around the table, not the table itself.
   */
  readonly scrollRef?: Ref<HTMLDivElement>;
}

/**
 * The box is what scrolls, and the header sticks to its top edge. `min-h-0` lets it shrink inside
 * a flex column, so that the rows scroll here instead of stretching the page. Scroll anchoring is
 * off, so the browser does not shift the position when rows above change.
 */
export function Table({ header, scrollRef, className = '', children, ...rest }: TableProps) {
  return (
    <div ref={scrollRef} className="card relative min-h-0 overflow-auto [overflow-anchor:none]">
      <table
        {...rest}
        className={`w-full text-left text-sm [&_:is(th,td)]:px-4 [&_td]:py-1.5 [&_th]:py-3 [&_th]:font-semibold ${className}`}
      >
        <thead className="sticky top-0 z-20 bg-subtle text-xs whitespace-nowrap">
          <tr>{header}</tr>
        </thead>
        <tbody className="select-text *:border-t">{children}</tbody>
      </table>
    </div>
  );
}

/** A cell whose text is cut to one line, and shown whole on hover. */
export function TextCell({ text }: { readonly text: string | undefined }) {
  // An undefined text leaves an empty cell without a tooltip.
  return (
    <td className="max-w-64 truncate" title={text}>
      {text}
    </td>
  );
}

/**
 * The spinner gets its spoken name from the label, and its height from the caller's class.
 */
export function Loading({ className }: { readonly className: string }) {
  const { t } = useTranslation();
  return (
    <div
      role="status"
      aria-label={t('app.loader.loading')}
      className={`grid place-items-center ${className}`}
    >
      <Spinner />
    </div>
  );
}

/**
 * Goes in place of the rows. `columns` must equal the number of header cells, so that the one cell
 * spans the full width.
 */
export function TableLoader({ columns }: { readonly columns: number }) {
  return (
    <tr>
      <td colSpan={columns}>
        <Loading className="h-64" />
      </td>
    </tr>
  );
}

export function EmptyRow({ columns, text }: { readonly columns: number; readonly text: string }) {
  return (
    <tr>
      <td colSpan={columns} className="h-24 text-center text-muted">
        {text}
      </td>
    </tr>
  );
}
