/*
 * Renders the bar at the top of a view, with `place` deciding which controls it has. The library
 * gets the button for a new guide and the search box, the viewer gets the way back, and other
 * places get neither. Language, appearance, the bell and the logout button show everywhere.
 * Choices are passed to the settings functions, and the selected values come back through the
 * session and translation hooks.
 */
import { isLanguage, languageNames, languages } from '#locales/languages';
import logo from '#assets/veldo-logo.svg';
import { NewGuideButton } from '#page/create/menu/NewGuideButton';
import { handleBackToLibrary } from '#page/guides/library';
import type { View } from '#page/hub/state';
import { setSearchQuery, useSearchQuery } from '#page/library/search-query';
import { useSession } from '#page/session/session';
import { setLang, updateUserSettings } from '#page/session/settings';
import { Button } from '#page/ui/Button';
import { Segment } from '#page/ui/choices';
import { SearchInput, Select } from '#page/ui/Field';
import { useTranslation } from '#page/ui/translation';
import { Bell } from './jobs/Bell';
import { handleLogout } from './sign-out';

/** The way back and out, and how the program looks and speaks. */
export function Header({ place }: { readonly place: View }) {
  // `lang` is the language in use and so the selected option. The select reports a code that
  // `isLanguage` must accept before `setLang` is called; any other code is ignored.
  const { t, lang } = useTranslation();
  const theme = useSession((session) => session.userSettings.theme);
  // The text is held outside this component, so the search box can go away in the viewer without
  // taking the query with it.
  const query = useSearchQuery();
  // The empty `flex-1` span takes up the free width and pushes what follows to the far end. The
  // logo is a mask over the current text colour, so it takes on the theme's primary colour.
  return (
    <header className="flex flex-wrap items-center gap-4 border-b bg-surface px-6 py-3">
      <div
        role="img"
        aria-label={t('app.header.logoAlt')}
        className="h-6 w-[92px] bg-current text-primary"
        style={{ mask: `url("${logo}") center / contain no-repeat` }}
      />
      {place === 'library' && <NewGuideButton />}
      {place === 'viewer' && (
        <Button kind="quiet" small icon="chevron_left" onClick={() => void handleBackToLibrary()}>
          {t('common.backToLibrary')}
        </Button>
      )}
      <span className="flex-1" />
      {place === 'library' && (
        <SearchInput
          className="w-64"
          placeholder={t('library.searchPlaceholder')}
          value={query}
          onChange={setSearchQuery}
        />
      )}
      <Select
        className="min-h-8 w-auto py-1 text-sm"
        aria-label={t('settings.languageLabel')}
        value={lang}
        onChange={(code) => isLanguage(code) && void setLang(code)}
      >
        {languages.map((code) => (
          <option key={code} value={code}>
            {languageNames[code]}
          </option>
        ))}
      </Select>
      <Segment
        label={t('settings.appearanceTitle')}
        choices={[
          { value: 'light', label: t('settings.lightMode'), icon: 'light_mode' },
          { value: 'dark', label: t('settings.darkMode'), icon: 'dark_mode' },
          { value: 'system', label: t('settings.systemMode'), icon: 'desktop_windows' },
        ]}
        value={theme}
        onChange={(next) => void updateUserSettings({ theme: next })}
      />
      <Bell />
      <Button small icon="logout" onClick={() => void handleLogout()}>
        {t('app.header.logout')}
      </Button>
    </header>
  );
}
