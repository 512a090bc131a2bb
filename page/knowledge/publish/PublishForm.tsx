/*
 * Draws the publish form without keeping the choices itself: a control reports only the fields it
 * changes, and the merged result comes back through `choices`. The main category steers the rest
 * of the category part, since the subcategories and the field for a new one depend on its id. The
 * switches under the fold work even when a warning replaces the category part.
 */
import { useState } from 'react';
import { mainCategories, subcategoriesOf } from '#model/knowledge/categories';
import type { PublishChoices } from '#model/knowledge/publish-choices';
import type { KbCategory } from '#model/knowledge/records';
import { Button } from '#page/ui/controls/Button';
import { Notice } from '#page/ui/notices';
import { CategorySelect } from '../CategorySelect';
import { NewCategoryField, type NewCategoryFields } from '../NewCategoryField';
import { SwitchRow } from '../SwitchRow';

interface Props {
  /** Those that the user may publish into. */
  readonly categories: readonly KbCategory[];
  /**
   * Replaces the category controls with a warning. The dialog disables its publish button by the
   * same value.
   */
  readonly hasNowhereToPublish: boolean;
  /**
   * Takes away the entry for no category, so the user can only swap one category for another.
   */
  readonly needsCategory: boolean;
  /** Absent for a user who may not create categories. */
  readonly newCategory: NewCategoryFields | undefined;
  /**
   * Already matched against `categories` by the dialog, so the selects can show it as it is.
   */
  readonly choices: PublishChoices;
  onChange(change: Partial<PublishChoices>): void;
}

export function PublishForm(props: Props) {
  const { choices, onChange } = props;
  // Affects only what is shown: folding the options away leaves the switches as they were set,
  // because their values live in `choices`.
  const [showMoreOptions, setShowMoreOptions] = useState(false);
  return (
    <div className="grid grid-cols-1 gap-4">
      {props.hasNowhereToPublish ? (
        <Notice tone="warning">No tienes permiso para publicar en ninguna categoría.</Notice>
      ) : (
        <CategoryControls {...props} />
      )}
      <Button
        kind="quiet"
        small
        className="justify-self-start"
        icon={showMoreOptions ? 'expand_less' : 'expand_more'}
        aria-expanded={showMoreOptions}
        onClick={() => setShowMoreOptions(!showMoreOptions)}
      >
        Ver más opciones
      </Button>
      {showMoreOptions && (
        <div className="grid gap-4 rounded-md bg-subtle p-4">
          <SwitchRow
            id="kb-is-unlisted"
            label="No listar esta guía en la KB"
            help="La guía no aparecerá en el listado público de la Knowledge Base, pero seguirá accesible por su enlace directo y el asistente de IA usará su contenido."
            checked={choices.isUnlisted}
            onChange={(isUnlisted) => onChange({ isUnlisted })}
          />
          <SwitchRow
            id="kb-exclude-from-ai"
            label="No entrenar al asistente con esta guía"
            help="El asistente de IA no usará el contenido de la guía, que seguirá visible en la Knowledge Base salvo que tampoco se liste."
            checked={choices.excludeFromAI}
            onChange={(excludeFromAI) => onChange({ excludeFromAI })}
          />
        </div>
      )}
    </div>
  );
}

/**
 * Choosing another main category also clears the subcategory, which belongs to the old one:
 * `billing` with `tax` becomes `sales` with `null`. The names being typed are kept per parent, so
 * text begun under `billing` is there again when the user returns to it.
 */
function CategoryControls({ categories, needsCategory, newCategory, choices, onChange }: Props) {
  // While `categoryId` is null there is no parent to list or create subcategories under, so that
  // part is left out.
  const { categoryId, subcategoryId } = choices;
  return (
    <>
      <div className="grid grid-cols-1 gap-2">
        <CategorySelect
          label="Categoría"
          noneLabel={needsCategory ? undefined : 'Sin categoría'}
          categories={mainCategories(categories)}
          value={categoryId}
          onChange={(id) => onChange({ categoryId: id, subcategoryId: null })}
        />
        {newCategory && (
          <NewCategoryField {...newCategory(null)} placeholder="Nueva categoría principal" />
        )}
      </div>
      {categoryId && (
        <div className="grid grid-cols-1 gap-2">
          <CategorySelect
            label="Subcategoría (Opcional)"
            noneLabel="Sin subcategoría"
            categories={subcategoriesOf(categories, categoryId)}
            value={subcategoryId}
            onChange={(id) => onChange({ subcategoryId: id })}
          />
          {newCategory && (
            <NewCategoryField {...newCategory(categoryId)} placeholder="Nueva subcategoría" />
          )}
        </div>
      )}
    </>
  );
}
