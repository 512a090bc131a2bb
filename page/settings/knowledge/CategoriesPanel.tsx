/*
 * Lists the main categories as cards with their subcategories beneath, and lets the user add,
 * rename and delete either kind. Each change is written to the cloud for the tenant and then
 * followed by kb.reload, so the rows come from the loaded data and are not edited in place. A
 * rename passes from RenameField to its CategoryRow, which hands the outcome back so that the
 * field knows whether it may save again.
 */
import { type KeyboardEvent, useRef, useState } from 'react';
import { mainCategories, subcategoriesOf } from '#model/knowledge/categories';
import type { KbCategory } from '#model/knowledge/records';
import { failureText } from '#page/knowledge/failure-text';
import { NewCategoryField, useNewCategoryFields } from '#page/knowledge/NewCategoryField';
import { reportWrite } from '#page/knowledge/show-queued';
import {
  addKBCategory,
  deleteKBCategory,
  renameKBCategory,
} from '#page/outside/cloud/knowledge/categories';
import { IconButton } from '#page/ui/controls/Button';
import { TextInput } from '#page/ui/controls/Field';
import { Empty } from '#page/ui/notices';
import { ask, currentModal, showAlert } from '#page/ui/overlays/modals';
import { message } from '#page/ui/text/message';
import { currentTranslation, useTranslation } from '#page/ui/text/translation';
import type { KnowledgeBase } from './use-kb-data';

export function CategoriesPanel({ kb }: { readonly kb: KnowledgeBase }) {
  const { t } = useTranslation();
  // The parent is the id given to newCategory below: null for the field at the top, which adds a
  // main category, or the id of the card's category for a subcategory.
  const newCategory = useNewCategoryFields(async (name, parentId) => {
    await addKBCategory(kb.tenantId, name, parentId);
    kb.reload();
  }, 'Error creating category: ');
  const mains = mainCategories(kb.categories);

  const row = (category: KbCategory) => (
    <CategoryRow key={category.id} kb={kb} category={category} />
  );

  return (
    <div className="grid max-w-3xl grid-cols-1 gap-4">
      <NewCategoryField
        {...newCategory(null)}
        placeholder={t('settings.kb.categories.newPlaceholder')}
      />
      {mains.length === 0 && (
        <Empty icon="folder" title={t('settings.kb.categories.noCategories')} />
      )}
      {mains.map((main) => (
        <section key={main.id} aria-label={main.name} className="card px-4 pt-2 pb-4">
          {row(main)}
          <div className="ml-2 grid grid-cols-1 gap-1 border-l pl-4">
            {subcategoriesOf(kb.categories, main.id).map(row)}
            <NewCategoryField
              {...newCategory(main.id)}
              placeholder={t('settings.kb.newSubcategoryPlaceholder')}
            />
          </div>
        </section>
      ))}
    </div>
  );
}

interface CategoryRowProps {
  readonly kb: KnowledgeBase;
  readonly category: KbCategory;
}

function CategoryRow({ kb, category }: CategoryRowProps) {
  const { t } = useTranslation();
  const [isRenaming, setRenaming] = useState(false);
  const row = useRef<HTMLDivElement>(null);
  const editButton = useRef<HTMLButtonElement>(null);

  // The reload is chained to the write, so reportWrite watches both. Its answer is used twice: the
  // row closes the field only on success, and RenameField accepts another save when it gets false.
  async function rename(name: string) {
    const renamed = renameKBCategory(kb.tenantId, category.id, name).then(kb.reload);
    const isRenamed = await reportWrite(renamed, (cause) =>
      showAlert(`Error renaming category: ${failureText(cause)}`),
    );
    if (isRenamed) close();
    return isRenamed;
  }
  // Runs after a successful save and on Escape. The focus moves only if the input still has it, so
  // someone who saved by clicking elsewhere stays where they clicked.
  function close() {
    // The field would lose the focus as it is removed.
    if (row.current?.querySelector('input') === document.activeElement) editButton.current?.focus();
    setRenaming(false);
  }
  return (
    <div ref={row} className="flex min-h-10 items-center gap-1">
      {isRenaming ? (
        <RenameField name={category.name} onSave={rename} onCancel={close} />
      ) : (
        <span
          className={`min-w-0 flex-1 wrap-anywhere ${category.parentId ? '' : 'font-semibold'}`}
        >
          <bdi>{category.name}</bdi>
        </span>
      )}
      <IconButton
        ref={editButton}
        small
        icon="edit"
        title={t('common.edit')}
        onClick={() => setRenaming(true)}
      />
      <IconButton
        small
        icon="delete"
        className="text-danger"
        title={t('common.delete')}
        onClick={() => void handleDeleteCategory(kb, category)}
      />
    </div>
  );
}

interface RenameFieldProps {
  readonly name: string;
  /** Removes the field when it succeeds. Resolves to whether it did. */
  onSave(name: string): Promise<boolean>;
  /**
   * Called on Escape, unless a save is under way or done.
   */
  onCancel(): void;
}

/** Saves on Enter and when it is left, but not on Escape. */
function RenameField({ name, onSave, onCancel }: RenameFieldProps) {
  const { t } = useTranslation();
  // Only the first name counts: a reload that brings another one doesn't overwrite what is being
  // typed.
  const [text, setText] = useState(name);
  // Stays set after a success or Escape: the field loses the focus as it is removed.
  const isDone = useRef(false);

  // Enter and the loss of focus both lead here, so one rename can ask twice. A ref changes at
  // once, unlike state, so setting it before the await stops the second call. Blank text is not
  // saved and leaves the field open.
  async function save() {
    // The alert about a failed save takes the focus too.
    if (isDone.current || !text.trim() || currentModal()) return;
    isDone.current = true;
    isDone.current = await onSave(text.trim());
  }
  function handleKeyDown(event: KeyboardEvent) {
    // An Enter that confirms an input method's composition must not save the half-written name.
    if (event.nativeEvent.isComposing) return;
    if (event.key === 'Enter') void save();
    if (event.key !== 'Escape' || isDone.current) return;
    // Otherwise Escape would close the settings too.
    event.preventDefault();
    isDone.current = true;
    onCancel();
  }
  return (
    <TextInput
      ref={focus}
      aria-label={t('library.actions.rename')}
      value={text}
      onChange={setText}
      onBlur={() => void save()}
      onKeyDown={handleKeyDown}
    />
  );
}

/**
 * A function at module level keeps one identity, so React calls it when the input is mounted and,
 * with null, when it is removed. An inline function would be called again on each render.
 */
function focus(field: HTMLInputElement | null): void {
  field?.focus();
}

async function handleDeleteCategory(kb: KnowledgeBase, { id, name }: KbCategory): Promise<void> {
  const { t } = currentTranslation();
  const answer = await ask({
    type: 'warning',
    title: t('settings.kb.deleteCategoryTitle'),
    message: message(t, 'settings.kb.deleteCategoryMessage', name),
    confirmText: 'Sí, eliminar',
    isDestructive: true,
  });
  // Nothing has been written up to here, so any other answer leaves the category as it is.
  if (answer !== 'confirmed') return;
  await reportWrite(deleteKBCategory(kb.tenantId, id).then(kb.reload), (cause) =>
    showAlert(`Error deleting category: ${failureText(cause)}`),
  );
}
