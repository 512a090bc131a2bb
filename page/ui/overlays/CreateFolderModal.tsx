/*
 * Collects a folder name and colour in a form dialog and hands them to the parent on submit. The
 * parent closes the dialog once the folder exists; until then `creating` marks the submit button
 * busy and blocks a second submit. Cancel, the close button and Escape close it, but a backdrop
 * click is ignored, so a stray press does not lose the typed name.
 */
import { useId, useState } from 'react';
import { Button } from '../controls/Button';
import { Field, TextInput } from '../controls/Field';
import { Icon } from '../Icon';
import { FolderColors } from '../pickers/FolderColors';
import { useTranslation } from '../text/translation';
import { Dialog } from './Dialog';

interface CreateFolderModalProps {
  onClose(): void;
  /**
   * Creates the folder and closes the dialog on success. An undefined `color` means the default.
   */
  onCreate(name: string, color: string | undefined): Promise<void>;
}

/** Asks for the name and the colour of a new folder. */
export function CreateFolderModal({ onClose, onCreate }: CreateFolderModalProps) {
  const { t } = useTranslation();
  const [name, setName] = useState('');
  const [color, setColor] = useState<string>();
  const [creating, setCreating] = useState(false);
  const label = useId();

  async function submit() {
    const trimmed = name.trim();
    // `required` accepts a name of spaces, which trims to an empty string here.
    if (!trimmed || creating) return;
    setCreating(true);
    try {
      await onCreate(trimmed, color);
    } finally {
      // Also runs when `onCreate` rejects, so the dialog stays usable for another try.
      setCreating(false);
    }
  }
  return (
    <Dialog
      icon={<Icon name="folder" />}
      title={t('createFolder.title')}
      onClose={(by) => by !== 'backdrop' && onClose()}
      onSubmit={submit}
      actions={
        <>
          <Button onClick={onClose}>{t('common.cancel')}</Button>
          <Button kind="primary" type="submit" busy={creating}>
            {t('createFolder.submit')}
          </Button>
        </>
      }
    >
      <Field id="folderName" label={t('createFolder.label')}>
        <TextInput
          required
          placeholder={t('createFolder.placeholder')}
          value={name}
          onChange={setName}
        />
      </Field>
      <p id={label} className="mt-4 mb-2 text-sm font-semibold">
        {t('createFolder.colorLabel')}
      </p>
      <FolderColors value={color} onChange={setColor} labelledBy={label} />
    </Dialog>
  );
}
