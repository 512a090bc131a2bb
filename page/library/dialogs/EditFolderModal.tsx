/*
 * Edits a folder's name and colour in a dialog, or starts its deletion. Both fields are local
 * copies, so nothing changes until the form is submitted, and cancelling just drops them.
 */
import { useId, useState } from 'react';
import type { Folder } from '#model/guide/guide';
import { handleDeleteFolderWithConfirm, handleRenameFolder } from '#page/guides/operations/folders';
import { Button } from '#page/ui/controls/Button';
import { Field, TextInput } from '#page/ui/controls/Field';
import { Icon } from '#page/ui/Icon';
import { Dialog } from '#page/ui/overlays/Dialog';
import { FolderColors } from '#page/ui/pickers/FolderColors';
import { useTranslation } from '#page/ui/text/translation';

interface EditFolderModalProps {
  readonly folder: Folder;
  onClose(): void;
}

export function EditFolderModal({ folder, onClose }: EditFolderModalProps) {
  const { t } = useTranslation();
  const [newName, setNewName] = useState(folder.name);
  // An empty colour becomes undefined, the picker's value for no choice.
  const [color, setColor] = useState(folder.color || undefined);
  const colorLabel = useId();

  async function submit() {
    const name = newName.trim();
    // A name of spaces alone is empty after trimming and is not sent. If the rename does not
    // succeed, the dialog stays open with what was typed.
    if (name && (await handleRenameFolder(folder.id, name, color))) onClose();
  }
  function deleteFolder() {
    // Closes first, so that the confirmation does not open on top of this dialog.
    onClose();
    void handleDeleteFolderWithConfirm(folder.id, folder.name);
  }
  // A click on the backdrop is ignored, so it cannot discard what was typed.
  return (
    <Dialog
      icon={<Icon name="folder" />}
      title={t('editFolder.title')}
      onClose={(by) => by !== 'backdrop' && onClose()}
      onSubmit={submit}
      actions={
        <>
          <Button kind="quiet" icon="delete" className="mr-auto text-danger" onClick={deleteFolder}>
            {t('common.delete')}
          </Button>
          <Button onClick={onClose}>{t('common.cancel')}</Button>
          <Button kind="primary" type="submit">
            {t('common.save')}
          </Button>
        </>
      }
    >
      <Field id="folderName" label={t('editFolder.nameLabel')}>
        <TextInput required value={newName} onChange={setNewName} />
      </Field>
      <p id={colorLabel} className="mt-4 mb-2 text-sm font-semibold">
        {t('editFolder.colorLabel')}
      </p>
      <FolderColors value={color} onChange={setColor} labelledBy={colorLabel} />
    </Dialog>
  );
}
