/*
 * Asks for the category and subcategory to move guides to. The choice lives in the parent: a
 * selection goes out through onChange and returns as target, while the dialog itself just
 * remembers whether a move is running. The parent also closes it, by no longer rendering it once
 * the move has succeeded.
 */
import { useState } from 'react';
import { mainCategories, subcategoriesOf } from '#model/knowledge/categories';
import type { KbCategory, KbPlacement } from '#model/knowledge/records';
import { CategorySelect } from '#page/knowledge/CategorySelect';
import { Button } from '#page/ui/controls/Button';
import { Dialog } from '#page/ui/overlays/Dialog';
import { useTranslation } from '#page/ui/text/translation';

interface Props {
  readonly categories: readonly KbCategory[];
  readonly target: KbPlacement;
  onChange(target: KbPlacement): void;
  onMove(): Promise<void>;
  onClose(): void;
}

export function MoveGuidesDialog({ categories, target, onChange, onMove, onClose }: Props) {
  const { t } = useTranslation();
  const [isMoving, setMoving] = useState(false);
  // The button stays busy until onMove settles. After a failed move the dialog is still open, and
  // the finally makes the button usable again.
  function move() {
    setMoving(true);
    void onMove().finally(() => setMoving(false));
  }
  // A new category resets the subcategory, which belonged to the old one. Choosing no category
  // sets both ids to null and hides the second list.
  return (
    <Dialog
      title={t('settings.kb.moveModalTitle')}
      onClose={onClose}
      actions={
        <>
          <Button onClick={onClose}>{t('settings.kb.cancel')}</Button>
          <Button kind="primary" busy={isMoving} onClick={move}>
            {t('settings.kb.move')}
          </Button>
        </>
      }
    >
      <div className="grid grid-cols-1 gap-4">
        <CategorySelect
          label={t('settings.kb.newCategoryLabel')}
          noneLabel={t('settings.kb.noCategory')}
          categories={mainCategories(categories)}
          value={target.categoryId}
          onChange={(categoryId) => onChange({ categoryId, subcategoryId: null })}
        />
        {target.categoryId && (
          <CategorySelect
            label={t('settings.kb.newSubcategoryLabel')}
            noneLabel={t('settings.kb.noSubcategory')}
            categories={subcategoriesOf(categories, target.categoryId)}
            value={target.subcategoryId}
            onChange={(subcategoryId) => onChange({ ...target, subcategoryId })}
          />
        )}
      </div>
    </Dialog>
  );
}
