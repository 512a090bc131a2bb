/*
 * Shows a template's main colour and logo and turns each control into an edit of that template.
 * Edits go by id to editTemplate, which merges the changed field into the latest state and
 * schedules the save; the changed template then comes back as the prop. A logo file first passes
 * through uploadLogo, which checks its size and fits the picture.
 */
import { useId } from 'react';
import type { ExportTemplate } from '#model/account/template';
import { DEFAULT_PRIMARY_COLOR } from '#model/account/user';
import { Button } from '#page/ui/controls/Button';
import { FileChooser } from '#page/ui/controls/FileChooser';
import { ColorPalettePicker } from '#page/ui/pickers/ColorPalettePicker';
import { useTranslation } from '#page/ui/text/translation';
import { tutorialTargets } from '#page/ui/tutorial-targets';
import { editTemplate, uploadLogo } from '../designer';
import { SwitchRow } from './controls';

/**
 * A template without applyPrimaryColorToApp counts as switched on, since only false turns it off.
 * Removing the logo stores null, which brings back the placeholder and hides the link.
 */
export function ColorAndLogo({ template }: { readonly template: ExportTemplate }) {
  const { t } = useTranslation();
  const colorId = useId();
  // The upload keeps the id from this render, so a file that finishes loading after another
  // template was opened still goes to this one.
  const { id, logo, primaryColor } = template;
  // Serves the picker and the reset link alike: a reset is an ordinary edit that stores the
  // default colour as a value.
  const setColor = (color: string) => editTemplate(id, { primaryColor: color });
  return (
    <div id={tutorialTargets.colorAndLogo} className="grid grid-cols-2 items-start gap-6 text-sm">
      <div className="grid gap-2">
        <label htmlFor={colorId} className="font-semibold">
          {t('settings.primaryColorLabel')}
        </label>
        <div className="mb-2 flex flex-wrap items-center gap-2">
          <ColorPalettePicker id={colorId} value={primaryColor} onChange={setColor} />
          <span className="font-mono">{primaryColor}</span>
          <button
            type="button"
            className="link text-xs"
            onClick={() => setColor(DEFAULT_PRIMARY_COLOR)}
          >
            {t('settings.layout.templates.resetToDefault')}
          </button>
        </div>
        <SwitchRow
          checked={template.applyPrimaryColorToApp !== false}
          onChange={(applyPrimaryColorToApp) => editTemplate(id, { applyPrimaryColorToApp })}
        >
          {t('settings.templates.applyToApp')}
        </SwitchRow>
      </div>
      <div className="grid justify-items-start gap-2">
        <span className="font-semibold">{t('settings.logoLabel')}</span>
        <div className="flex size-32 items-center justify-center rounded-md border bg-subtle p-2 text-center text-muted">
          {logo ? (
            <img src={logo} alt={t('settings.logoAlt')} className="size-full object-contain" />
          ) : (
            t('settings.noLogo')
          )}
        </div>
        <FileChooser accept="image/*" onChoose={(file) => void uploadLogo(id, file)}>
          {(open) => (
            <Button small icon="upload" onClick={open}>
              {t('settings.uploadLogo')}
            </Button>
          )}
        </FileChooser>
        {logo && (
          <button
            type="button"
            className="link text-xs"
            onClick={() => editTemplate(id, { logo: null })}
          >
            {t('settings.removeLogo')}
          </button>
        )}
      </div>
    </div>
  );
}
