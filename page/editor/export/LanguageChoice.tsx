/*
 * Lets the user pick the language of an export, apart from the language of the guide itself. The
 * current value comes from the export choices store and a pick goes back through setExportChoice,
 * which also persists it, so the button's label and the checked row follow from the store. The
 * caption offers a reset only while the choice differs from the guide's language.
 */
import { languageOptions } from '#model/guide/languages';
import { languageLabel, UNSET_LANGUAGE } from '#page/export/translate';
import { Menu, MenuItem } from '#page/ui/overlays/Menu';
import { useTranslation } from '#page/ui/text/translation';
import { useGuide } from '../open-guide';
import { ChoiceCaption } from './ChoiceCaption';
import { setExportChoice, useExportChoices } from './choices';

export function LanguageChoice() {
  const { t } = useTranslation();
  const language = useExportChoices((choices) => choices.exportLanguage);
  const guideLanguage = useGuide((guide) => guide.language);
  const choose = (code: string) => setExportChoice('exportLanguage', code);
  // A guide without a language falls back to UNSET_LANGUAGE, so that a reset never stores an empty
  // code.
  const reset = () => choose(guideLanguage || UNSET_LANGUAGE);
  return (
    <div role="group" aria-label={t('export.exportLanguage')} className="grid gap-2">
      <ChoiceCaption onReset={language === guideLanguage ? undefined : reset}>
        {t('export.exportLanguage')}
      </ChoiceCaption>
      <Menu
        className="max-h-96 w-[anchor-size(width)]"
        button={(props) => (
          <button {...props} type="button" data-autofocus className="select truncate text-left">
            {languageLabel(language)}
          </button>
        )}
      >
        {languageOptions.map(({ value, label }) => (
          <MenuItem key={value} checked={value === language} onSelect={() => choose(value)}>
            {label}
          </MenuItem>
        ))}
      </Menu>
    </div>
  );
}
