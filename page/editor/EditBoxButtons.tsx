import { useTransition } from 'react';
import { cancelByKey, discardEditBoxes, handleEditSave } from '#page/guides/edit-boxes';
import { useHub } from '#page/hub/store';
import { Button } from '#page/ui/controls/Button';
import { useTranslation } from '#page/ui/text/translation';

interface EditBoxButtonsProps {
  readonly saveId?: string;
  /** Called when Save is pressed. */
  onSave?(): void;
}

/** Cancel and Save, under the box of a step or of the guide's description. */
export function EditBoxButtons({ saveId, onSave }: EditBoxButtonsProps) {
  const { t } = useTranslation();
  const [isSaving, startSaving] = useTransition();
  const isDictating = useHub((hub) => hub.dictation !== undefined);
  function save() {
    startSaving(handleEditSave);
    onSave?.();
  }
  return (
    <div className="flex flex-wrap justify-end gap-2">
      <Button
        small
        data-discards
        // The click of a key has no `detail`.
        onClick={({ detail }) => (detail ? discardEditBoxes() : void cancelByKey())}
      >
        {t('common.cancel')}
      </Button>
      <Button
        id={saveId}
        small
        kind="primary"
        busy={isSaving}
        disabled={isDictating}
        onClick={save}
      >
        {t(isSaving ? 'common.saving' : 'common.save')}
      </Button>
    </div>
  );
}
