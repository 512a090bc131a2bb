/*
 * Asks the user to type a phrase in the current language and calls onConfirm only when it matches.
 * While the returned promise is pending, the field and the cancel button are disabled and the
 * dialog cannot be closed.
 */
import { useId, useState } from 'react';
import { Button } from '#page/ui/controls/Button';
import { TextInput } from '#page/ui/controls/Field';
import { Icon } from '#page/ui/Icon';
import { Dialog } from '#page/ui/overlays/Dialog';
import { useTranslation } from '#page/ui/text/translation';

interface DeleteAllDataModalProps {
  readonly guideCount: number;
  onClose(): void;
  /**
   * The dialog stays busy until this settles.
   */
  onConfirm(): Promise<void>;
}

/** Asks for a typed phrase before all guides and folders are deleted. */
export function DeleteAllDataModal({ guideCount, onClose, onConfirm }: DeleteAllDataModalProps) {
  const { t } = useTranslation();
  const fieldId = useId();
  const [typed, setTyped] = useState('');
  const [isDeleting, setDeleting] = useState(false);
  // With no guides the phrase has a wording of its own, and the shown text and the comparison both
  // use it.
  const phrase = t(
    guideCount > 0
      ? 'modals.deleteAllData.confirmationText'
      : 'modals.deleteAllData.confirmationTextZero',
  );
  // For the phrase DELETE ALL, " Delete all " matches, while two spaces between the words do not.
  const isConfirmed = typed.trim().toLowerCase() === phrase.toLowerCase();

  async function submit() {
    // Repeats the conditions of the button, so that no other way of submitting can start an
    // unconfirmed or a second deletion.
    if (!isConfirmed || isDeleting) return;
    setDeleting(true);
    // A failure is logged and goes no further, so the next line always runs. The dialog is then
    // usable again, with the phrase still typed in.
    await onConfirm().catch((error) => console.error('Failed to delete all data:', error));
    setDeleting(false);
  }
  // Without an onClose handler, Escape does nothing during a deletion.
  return (
    <Dialog
      icon={<Icon name="delete" className="text-danger" />}
      title={t('modals.deleteAllData.title')}
      onClose={isDeleting ? undefined : onClose}
      onSubmit={() => void submit()}
      actions={
        <>
          <Button disabled={isDeleting} onClick={onClose}>
            {t('common.cancel')}
          </Button>
          <Button type="submit" kind="danger" disabled={!isConfirmed} busy={isDeleting}>
            {t('modals.deleteAllData.deleteButton')}
          </Button>
        </>
      }
    >
      <p>{t('modals.deleteAllData.message', guideCount)}</p>
      <div className="card tone-warning mt-4 grid gap-2 p-4">
        <label htmlFor={fieldId} className="text-sm">
          {t('modals.deleteAllData.confirmPhrase')}
        </label>
        <p className="font-mono font-semibold">{phrase}</p>
        <TextInput
          id={fieldId}
          required
          autoComplete="off"
          spellCheck={false}
          disabled={isDeleting}
          placeholder={t('modals.deleteAllData.placeholder')}
          value={typed}
          onChange={setTyped}
        />
      </div>
    </Dialog>
  );
}
