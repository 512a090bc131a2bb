/*
 * Asks for a guide's new title and hands it to the rename operation. The text is a local copy, so
 * cancelling leaves the guide as it was.
 */
import { useState } from 'react';
import type { Guide } from '#model/guide/guide';
import { handleRenameGuide } from '#page/guides/operations/guide';
import { Button } from '#page/ui/controls/Button';
import { Field, TextInput } from '#page/ui/controls/Field';
import { Icon } from '#page/ui/Icon';
import { Dialog } from '#page/ui/overlays/Dialog';
import { useTranslation } from '#page/ui/text/translation';

interface RenameGuideModalProps {
  readonly guide: Pick<Guide, 'id' | 'title'>;
  onClose(): void;
}

export function RenameGuideModal({ guide, onClose }: RenameGuideModalProps) {
  const { t } = useTranslation();
  // Only the initial value: a title that changes elsewhere while the dialog is open does not
  // replace the typed one.
  const [newTitle, setNewTitle] = useState(guide.title);

  async function submit() {
    const title = newTitle.trim();
    // "  Print  " is saved as "Print", and a title of spaces alone is not sent. The dialog closes
    // only if the rename succeeds, so a failed one can be tried again.
    if (title && (await handleRenameGuide(guide.id, title))) onClose();
  }
  return (
    <Dialog
      icon={<Icon name="edit" />}
      title={t('renameGuide.title')}
      onClose={(by) => by !== 'backdrop' && onClose()}
      onSubmit={submit}
      actions={
        <>
          <Button onClick={onClose}>{t('common.cancel')}</Button>
          <Button kind="primary" type="submit">
            {t('renameGuide.submit')}
          </Button>
        </>
      }
    >
      <Field id="guideTitle" label={t('renameGuide.label')}>
        <TextInput required value={newTitle} onChange={setNewTitle} />
      </Field>
    </Dialog>
  );
}
