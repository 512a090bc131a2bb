/*
 * Shows the dialog that publishes a guide to WordPress, where the user picks categories or adds
 * new ones. Fetched categories come from useChoices, while those created here live in local state,
 * and each render merges the two. Confirming passes the selected ids to publishPost. The dialog
 * shows the loading state until a publication begins, and from then on the publication's own.
 */
import { type FormEvent, useState } from 'react';
import { messageOf } from '#model/errors';
import { useSession } from '#page/session/session';
import { Button } from '#page/ui/controls/Button';
import { Field, TextInput } from '#page/ui/controls/Field';
import { showAlert } from '#page/ui/overlays/modals';
import { useTranslation } from '#page/ui/text/translation';
import { type PublishSource, usePublication } from '../publication';
import { PublishDialog } from '../PublishDialog';
import { useChoices } from '../use-choices';
import { type Category, createCategory, fetchCategories, publishPost } from './service';

export function WordpressPublishModal({
  guide,
  allGuides,
  onClose,
}: PublishSource & { onClose(): void }) {
  const { t } = useTranslation();
  // The same object serves to load, create and post. useChoices compares it by identity, so a
  // replaced object loads the categories again.
  const settings = useSession((session) => session.userSettings.wordpressSettings);
  const fetched = useChoices('wordpress', settings, fetchCategories);
  const { state, publish } = usePublication('wordpress', guide.title);
  // Categories made in this dialog, newest first. They need a list of their own because creating
  // one does not load the choices again.
  const [created, setCreated] = useState<readonly Category[]>([]);
  const [selectedIds, setSelectedIds] = useState<readonly number[]>([]);
  // A category in both lists is shown once, from the created ones: created 7 with fetched 3 and 7
  // gives 7, 3. This also keeps the React keys below unique.
  const categories = [
    ...created,
    ...fetched.choices.filter(({ id }) => !created.some((other) => other.id === id)),
  ];

  // Removes a selected id and appends one that is not selected: 7 turns [3, 7] into [3], and [3]
  // into [3, 7].
  function handleToggleCategory(id: number) {
    setSelectedIds((ids) =>
      ids.includes(id) ? ids.filter((other) => other !== id) : [...ids, id],
    );
  }

  // A refused request rejects before either list changes, and NewCategoryForm shows the error. A
  // new category is selected at once.
  async function handleCreateCategory(name: string) {
    const category = await createCategory(name, settings);
    setCreated((others) => [category, ...others]);
    setSelectedIds((ids) => [...ids, category.id]);
  }

  function handlePublish() {
    void publish('wordpress.publish.publishing', (report) =>
      publishPost({ guide, allGuides }, selectedIds, settings, report),
    );
  }
  return (
    <PublishDialog
      target="wordpress"
      icon="article"
      state={state.status === 'idle' ? fetched.state : state}
      viewLabel={t('wordpress.publish.viewPost')}
      onPublish={handlePublish}
      onClose={onClose}
    >
      <fieldset className="mb-4 min-w-0">
        <legend className="mb-2 text-sm font-semibold">
          {t('wordpress.publish.selectCategories')}
        </legend>
        <div className="flex max-h-48 flex-wrap gap-2 overflow-y-auto rounded-md border p-3">
          {categories.length === 0 && (
            <p className="text-muted">{t('wordpress.publish.noCategories')}</p>
          )}
          {categories.map(({ id, name }) => (
            <Button
              key={id}
              small
              className="max-w-full"
              aria-pressed={selectedIds.includes(id)}
              onClick={() => handleToggleCategory(id)}
            >
              <span className="truncate">{name}</span>
            </Button>
          ))}
        </div>
      </fieldset>
      <NewCategoryForm onCreate={handleCreateCategory} />
    </PublishDialog>
  );
}

function NewCategoryForm({ onCreate }: { onCreate(name: string): Promise<void> }) {
  const { t } = useTranslation();
  const [name, setName] = useState('');
  const [isCreating, setCreating] = useState(false);

  async function submit(event: FormEvent) {
    // Keeps the browser from submitting the form itself, which would load a new page.
    event.preventDefault();
    setCreating(true);
    try {
      await onCreate(name);
      // Reached only on success, so a refused name stays in the field for another try.
      setName('');
    } catch (error) {
      console.error('Error creating category:', error);
      showAlert(messageOf(error) || 'Error creating category');
    }
    // Runs after success and failure alike, because the catch does not rethrow. Without it the
    // button would stay busy.
    setCreating(false);
  }
  return (
    <form onSubmit={(event) => void submit(event)}>
      <Field label={t('wordpress.publish.addNewCategory')}>
        <div className="flex gap-2">
          <TextInput
            placeholder={t('wordpress.publish.newCategoryPlaceholder')}
            value={name}
            onChange={setName}
          />
          <Button type="submit" icon="add" busy={isCreating} disabled={!name.trim()}>
            {t('wordpress.publish.createCategory')}
          </Button>
        </div>
      </Field>
    </form>
  );
}
