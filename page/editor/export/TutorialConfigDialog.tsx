/*
 * Collects the options of an interactive tutorial and passes them to onExport when the dialog is
 * submitted. The form is controlled by local state that starts from a stored preference, and
 * change writes each edit to both. Stored data goes through readConfig, so the form always starts
 * from a complete config.
 */
import { useId, useState } from 'react';
import { membersOf } from '#model/json';
import type { TutorialConfig } from '#page/export/tutorial/config';
import { preference } from '#page/outside/preference';
import { Button } from '#page/ui/controls/Button';
import { Segment, ToggleSwitch } from '#page/ui/controls/choices';
import { Field, TextArea, TextInput } from '#page/ui/controls/Field';
import { Dialog } from '#page/ui/overlays/Dialog';
import { useTranslation } from '#page/ui/text/translation';

/**
 * readConfig({}) supplies the defaults: light theme, empty texts and the call to action off. The
 * same function parses saved data, so defaults and repairs cannot drift apart.
 */
const storedConfig = preference<TutorialConfig>('tutorialConfig', readConfig({}), {
  parse: readConfig,
});

/**
 * Checks field by field, so one bad value does not discard the others. A theme other than 'dark'
 * becomes 'light', a text that is not a string becomes empty, and ctaEnabled must be exactly true:
 * a stored 'true' reads as false.
 */
function readConfig(stored: unknown): TutorialConfig {
  const { defaultTheme, completionMessage, ctaEnabled, ctaText, ctaUrl } = membersOf(stored);
  const text = (value: unknown) => (typeof value === 'string' ? value : '');
  return {
    defaultTheme: defaultTheme === 'dark' ? 'dark' : 'light',
    completionMessage: text(completionMessage),
    ctaEnabled: ctaEnabled === true,
    ctaText: text(ctaText),
    ctaUrl: text(ctaUrl),
  };
}

interface Props {
  onExport(config: TutorialConfig): void;
  onClose(): void;
}

/** The settings of the interactive tutorial. Every edit is stored at once, so Cancel keeps it for the next time. */
export function TutorialConfigDialog({ onExport, onClose }: Props) {
  const { t } = useTranslation();
  // Read once, when the dialog mounts; from then on the local state is what the form shows.
  const [config, setConfig] = useState(() => storedConfig.get());
  const switchId = useId();

  // Merges into the config of the current render and stores the complete result. Fields that
  // change together belong in one call, since a second call from the same render would start from
  // the old config and undo the first.
  function change(changes: Partial<TutorialConfig>) {
    const changed = { ...config, ...changes };
    setConfig(changed);
    storedConfig.set(changed);
  }
  // Closes the dialog before the export starts. config is the value captured by this render, so
  // closing does not affect it. The texts of the call to action are passed on even while it is
  // switched off, because hiding the inputs does not clear them.
  function submit() {
    onClose();
    onExport(config);
  }
  return (
    <Dialog
      title={t('export.tutorialConfig')}
      onClose={onClose}
      onSubmit={submit}
      actions={
        <>
          <Button onClick={onClose}>{t('common.cancel')}</Button>
          <Button kind="primary" type="submit">
            {t('export.exportTutorial')}
          </Button>
        </>
      }
    >
      <div className="flex flex-col gap-4">
        <div className="flex items-center justify-between gap-4">
          <span className="text-sm font-semibold">{t('export.tutorialDefaultTheme')}</span>
          <Segment
            label={t('export.tutorialDefaultTheme')}
            choices={[
              { value: 'light', label: t('export.tutorialThemeLight') },
              { value: 'dark', label: t('export.tutorialThemeDark') },
            ]}
            value={config.defaultTheme}
            onChange={(defaultTheme) => change({ defaultTheme })}
          />
        </div>
        <Field label={t('export.tutorialCompletionMsg')}>
          <TextArea
            rows={3}
            placeholder={t('export.tutorialCompletionPlaceholder')}
            value={config.completionMessage}
            onChange={(completionMessage) => change({ completionMessage })}
          />
        </Field>
        <div className="flex items-center justify-between gap-4">
          <label htmlFor={switchId} className="text-sm font-semibold">
            {t('export.tutorialCtaButton')}
          </label>
          <ToggleSwitch
            id={switchId}
            checked={config.ctaEnabled}
            onChange={(ctaEnabled) => change({ ctaEnabled })}
          />
        </div>
        {config.ctaEnabled && (
          <div className="flex flex-col gap-2">
            <TextInput
              aria-label={t('export.tutorialCtaTextPlaceholder')}
              placeholder={t('export.tutorialCtaTextPlaceholder')}
              value={config.ctaText}
              onChange={(ctaText) => change({ ctaText })}
            />
            <TextInput
              inputMode="url"
              spellCheck={false}
              aria-label={t('export.tutorialCtaUrlPlaceholder')}
              placeholder={t('export.tutorialCtaUrlPlaceholder')}
              value={config.ctaUrl}
              onChange={(ctaUrl) => change({ ctaUrl })}
            />
          </div>
        )}
      </div>
    </Dialog>
  );
}
