/*
 * Shows the store's `isMassCropOn` as a labelled switch and writes each change straight back.
 * Switching it crops nothing by itself; the flag counts when a crop is performed.
 */
import { ToggleSwitch } from '#page/ui/controls/choices';
import { useTranslation } from '#page/ui/text/translation';
import { useEditor, useEditorStore } from '../screen/context';

export function MassCropSwitch() {
  const { t } = useTranslation();
  const store = useEditorStore();
  const isOn = useEditor((state) => state.isMassCropOn);
  return (
    <label className="flex items-center justify-between gap-2 text-sm">
      {t('imageEditor.massCrop')}
      <ToggleSwitch checked={isOn} onChange={(isMassCropOn) => store.update({ isMassCropOn })} />
    </label>
  );
}
