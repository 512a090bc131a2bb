/*
 * Shows the current language on a button that opens a menu of the available ones. The component
 * keeps no state of its own: a choice goes to the caller through onLanguageChange, and the label
 * and check mark change only when the caller passes a new currentLang.
 */
import { isLanguage, languageNames, languages, type Language } from '#locales/languages';
import { Button } from '#page/ui/controls/Button';
import { Icon } from '#page/ui/Icon';
import { Menu, MenuItem } from '#page/ui/overlays/Menu';

/**
 * The override must follow the spread, because the later key wins.
 */
const labels: Readonly<Record<Language, string>> = { ...languageNames, eu: 'Euskera' };

interface LanguageSelectorProps {
  /**
   * A plain string, since the value may be a code outside the list. Such a code is shown as it
   * stands, and no item is checked.
   */
  readonly currentLang: string;
  onLanguageChange(code: Language): void;
  /**
   * Set when the button itself sits inside another menu, where it needs the role of a menu item.
   */
  readonly inMenu?: boolean;
}

/** Picks the language of the user interface. */
export function LanguageSelector({ currentLang, onLanguageChange, inMenu }: LanguageSelectorProps) {
  return (
    <Menu
      end
      button={(props) => (
        <Button
          {...props}
          role={inMenu ? 'menuitem' : undefined}
          kind="quiet"
          small
          className="pr-1"
        >
          {isLanguage(currentLang) ? labels[currentLang] : currentLang}
          <Icon name={props['aria-expanded'] ? 'expand_less' : 'expand_more'} />
        </Button>
      )}
    >
      {languages.map((code) => (
        <MenuItem key={code} checked={code === currentLang} onSelect={() => onLanguageChange(code)}>
          <span lang={code}>{labels[code]}</span>
          {code === currentLang && <Icon name="check" className="absolute right-4 text-[20px]" />}
        </MenuItem>
      ))}
    </Menu>
  );
}
