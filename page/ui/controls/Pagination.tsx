/*
 * Shows the page position between two buttons. The caller owns the page number and gets the wanted
 * one through `onChange`.
 */
import { useTranslation } from '../text/translation';
import { Button } from './Button';

interface PaginationProps {
  /** From 1. */
  readonly page: number;
  readonly pageCount: number;
  /**
   * At page 3 of 3 this can ask just for 2, as the button for 4 is disabled.
   */
  onChange(page: number): void;
}

/** The paging row under a table. It is absent while everything fits on one page. */
export function Pagination({ page, pageCount, onChange }: PaginationProps) {
  // Must stay above the early return: React needs the same hooks in each render, also when the
  // count grows from 1 to 2.
  const { t } = useTranslation();
  if (pageCount <= 1) return null;
  return (
    <div className="flex flex-none items-center justify-between gap-4 text-sm">
      <Button small disabled={page <= 1} onClick={() => onChange(page - 1)}>
        {t('settings.kb.pagination.previous')}
      </Button>
      <span className="text-muted">{t('settings.kb.pagination.pageInfo', page, pageCount)}</span>
      <Button small disabled={page >= pageCount} onClick={() => onChange(page + 1)}>
        {t('settings.kb.pagination.next')}
      </Button>
    </div>
  );
}
