import { languageOptions } from '#model/guide/languages';
import { setSelectedLanguage } from '#page/hub/new-guide-defaults';
import { useHub } from '#page/hub/store';
import { Button } from '#page/ui/controls/Button';
import { Icon } from '#page/ui/Icon';
import { Menu, MenuItem } from '#page/ui/overlays/Menu';
import { useTranslation } from '#page/ui/text/translation';

/** Chooses the language that new guides are written in. */
export function GuideLanguageMenu() {
  const { t } = useTranslation();
  const selected = useHub((hub) => hub.selectedLanguage);
  const current = languageOptions.find(({ value }) => value === selected);
  return (
    <div role="group" aria-label={t('creator.languageLabel')} className="grid gap-2 border-b p-4">
      <span className="flex items-center gap-2 text-sm font-semibold text-muted">
        <Icon name="language" className="text-[18px]" />
        {t('creator.languageLabel')}
      </span>
      <Menu
        className="max-h-80 w-[anchor-size(width)]"
        button={(props) => (
          <Button {...props} className="justify-between font-normal">
            {current?.label ?? selected}
            <Icon name="expand_more" />
          </Button>
        )}
      >
        {languageOptions.map(({ value, label }) => (
          <MenuItem
            key={value}
            checked={value === selected}
            onSelect={() => setSelectedLanguage(value)}
          >
            {label}
          </MenuItem>
        ))}
      </Menu>
    </div>
  );
}
