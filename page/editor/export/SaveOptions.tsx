/*
 * Shows the switches for the default export folder and for opening a finished export, with a row
 * for the folder while the first is on. The components read the shared export choices store and
 * write through setExportChoice, so they hold no state of their own. A change to the folder or its
 * switch is also passed on to the desktop process there.
 */
import { IconButton } from '#page/ui/controls/Button';
import { ToggleSwitch } from '#page/ui/controls/choices';
import { Icon } from '#page/ui/Icon';
import { useTranslation } from '#page/ui/text/translation';
import { ChoiceCaption } from './ChoiceCaption';
import { chooseExportDirectory, setExportChoice, useExportChoices } from './choices';

const BOX = 'rounded-md border border-line';

export function SaveOptions() {
  const { t } = useTranslation();
  const usesDirectory = useExportChoices((choices) => choices.useDefaultExportDirectory);
  return (
    <div className="mt-auto grid grid-cols-1 gap-2">
      <ChoiceCaption>{t('export.saveOptions')}</ChoiceCaption>
      <div className={BOX}>
        <ChoiceSwitch name="useDefaultExportDirectory" label={t('export.defaultDirectory')} />
        {usesDirectory && <DirectoryRow />}
      </div>
      <div className={BOX}>
        <ChoiceSwitch name="autoOpenExport" label={t('export.autoOpen')} />
      </div>
    </div>
  );
}

interface SwitchProps {
  /**
   * Restricted to the two boolean choices, so that choices[name] fits the switch and isOn fits
   * setExportChoice.
   */
  readonly name: 'useDefaultExportDirectory' | 'autoOpenExport';
  readonly label: string;
}

function ChoiceSwitch({ name, label }: SwitchProps) {
  const checked = useExportChoices((choices) => choices[name]);
  return (
    <label className="flex items-center justify-between gap-2 px-3 py-2 text-sm">
      {label}
      <ToggleSwitch checked={checked} onChange={(isOn) => setExportChoice(name, isOn)} />
    </label>
  );
}

function DirectoryRow() {
  const { t } = useTranslation();
  // Empty means that no folder is set. The row shows the last path segment: '/srv/manuals' gives
  // 'manuals', while '/srv/manuals/' ends in an empty segment and so shows the whole path. The
  // clear button stores '' again, which removes the saved preference.
  const directory = useExportChoices((choices) => choices.defaultExportDirectory);
  const choose = () => void chooseExportDirectory();
  return (
    <div className="flex items-center border-t border-line p-1">
      <button
        type="button"
        className="menu-item gap-2 px-2"
        title={directory || t('export.notConfigured')}
        onClick={choose}
      >
        {directory ? (
          <>
            <Icon name="folder" />
            <span className="truncate">{directory.split('/').at(-1) || directory}</span>
          </>
        ) : (
          <span className="text-xs text-muted italic">{t('export.notConfigured')}</span>
        )}
      </button>
      <IconButton small icon="search" title={t('export.selectDirectory')} onClick={choose} />
      {directory && (
        <IconButton
          small
          icon="close"
          title={t('export.clearDirectory')}
          onClick={() => setExportChoice('defaultExportDirectory', '')}
        />
      )}
    </div>
  );
}
