/*
 * Renders the form for the portal's title, favicon, template, layout, theme and switches, with a
 * button to save them. It holds no state of its own: the values come from the form it is given,
 * and each control passes just its own field to change. The edits wait there until the button is
 * pressed, while a chosen favicon file goes straight to its upload handler. The same form feeds
 * the preview links, so these include edits that are not saved.
 */
import { homeLink, type PortalAppearance } from '#model/knowledge/portal-links';
import { usePortal } from '#page/knowledge/portal';
import { SwitchRow } from '#page/knowledge/SwitchRow';
import { Button } from '#page/ui/controls/Button';
import { Field, TextInput } from '#page/ui/controls/Field';
import { FileChooser } from '#page/ui/controls/FileChooser';
import { useTranslation } from '#page/ui/text/translation';
import { RadioCards } from './RadioCards';
import { TemplatePicker } from './TemplatePicker';
import type { PortalFormControls } from './use-portal-form';

export function CustomizationPanel(controls: PortalFormControls) {
  // The controls are also kept whole, since Favicon takes the same props.
  const { form, change, isSaving, handleSaveConfiguration } = controls;
  const { t } = useTranslation();
  const portal = usePortal();
  // The other value is spread last so that it wins over the form. With layoutMode 'portal' in the
  // form, the card for 'manual' gets a link with 'manual' and the remaining fields unchanged.
  // Without a portal there is no link, and RadioCards disables its preview buttons.
  const preview = (other: PortalAppearance) => portal && homeLink(portal, { ...form, ...other });
  return (
    <div className="grid max-w-3xl grid-cols-1 gap-6">
      <Field label={t('settings.kb.config.portalTitle')}>
        <TextInput
          placeholder={t('settings.kb.config.portalTitlePlaceholder')}
          value={form.kbTitle}
          onChange={(kbTitle) => change({ kbTitle })}
        />
      </Field>
      <Favicon {...controls} />
      <TemplatePicker
        value={form.kbTemplateId}
        onChange={(kbTemplateId) => change({ kbTemplateId })}
      />
      <RadioCards
        label={t('settings.kb.config.layout')}
        cards={[
          {
            value: 'portal',
            title: t('settings.kb.config.layoutPortalTitle'),
            description: t('settings.kb.config.layoutPortalDescription'),
          },
          {
            value: 'manual',
            title: t('settings.kb.config.layoutManualTitle'),
            description: t('settings.kb.config.layoutManualDescription'),
          },
        ]}
        value={form.layoutMode}
        onChange={(layoutMode) => change({ layoutMode })}
        previewUrl={(layoutMode) => preview({ layoutMode })}
      />
      <RadioCards
        label={t('settings.kb.config.defaultTheme')}
        cards={[
          { value: 'light', title: t('settings.kb.config.themeLight') },
          { value: 'dark', title: t('settings.kb.config.themeDark') },
        ]}
        value={form.defaultTheme}
        onChange={(defaultTheme) => change({ defaultTheme })}
        previewUrl={(defaultTheme) => preview({ defaultTheme })}
      />
      <SwitchRow
        label={t('settings.kb.config.hideAiAssistant')}
        help={t('settings.kb.config.hideAiAssistantDescription')}
        checked={form.hideAiAssistant}
        onChange={(hideAiAssistant) => change({ hideAiAssistant })}
      />
      <SwitchRow
        label={t('settings.kb.config.privateKB')}
        help={t('settings.kb.config.privateKBDescription')}
        checked={form.isPrivate}
        onChange={(isPrivate) => change({ isPrivate })}
      />
      <Button
        kind="primary"
        className="justify-self-end"
        busy={isSaving}
        onClick={() => void handleSaveConfiguration()}
      >
        {t('common.save')}
      </Button>
    </div>
  );
}

/**
 * Shows the picture at form.kbFavicon, or the text '.png' when there is none. A new file appears
 * only after handleFaviconUpload has uploaded it and put its URL in the form. The remove button
 * merely sets the field to null, an edit that is stored with the next save.
 */
function Favicon({ form, change, handleFaviconUpload }: PortalFormControls) {
  const { t } = useTranslation();
  const label = t('settings.kb.config.portalFavicon');
  return (
    <fieldset>
      <legend className="mb-2 text-sm font-semibold">{label}</legend>
      <div className="flex items-center gap-4">
        <div className="card grid size-12 place-items-center text-xs text-muted">
          {form.kbFavicon ? (
            <img src={form.kbFavicon} alt={label} className="size-8 object-contain" />
          ) : (
            '.png'
          )}
        </div>
        <FileChooser accept="image/png" onChoose={(file) => void handleFaviconUpload(file)}>
          {(open) => (
            <Button icon="upload" onClick={open}>
              {t('settings.kb.config.uploadFavicon')}
            </Button>
          )}
        </FileChooser>
        {form.kbFavicon && (
          <Button kind="quiet" onClick={() => change({ kbFavicon: null })}>
            {t('settings.kb.config.removeFavicon')}
          </Button>
        )}
      </div>
    </fieldset>
  );
}
