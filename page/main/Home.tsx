/*
 * Renders a plain start page with a greeting, the choice of language and appearance, and a button
 * to sign out. The values come from the session and translation hooks, and changes go out through
 * the settings functions without being awaited.
 */
import { isLanguage, languageNames, languages } from '#locales/languages';
import { signOut } from '#page/session/sign-out';
import { useSession } from '#page/session/session';
import { setLang, updateUserSettings } from '#page/session/settings';
import { Button } from '#page/ui/Button';
import { Segment } from '#page/ui/choices';
import { Field, Select } from '#page/ui/Field';
import { useTranslation } from '#page/ui/translation';

/** What a signed-in person sees. */
export function Home() {
  // `lang` selects the option, and a chosen code reaches `setLang` only if `isLanguage` accepts
  // it.
  const { t, lang } = useTranslation();
  const name = useSession((session) => session.userSettings.name);
  const theme = useSession((session) => session.userSettings.theme);
  // The top padding adds the height of the title bar to 32px, so that the heading starts below it:
  // a bar of 40px gives 72px.
  return (
    <main className="mx-auto grid max-w-[480px] justify-items-start gap-6 px-6 pt-[calc(var(--titlebar-height)+32px)]">
      <h1 className="text-2xl font-semibold">{t('app.header.welcome', name)}</h1>
      <Field label={t('settings.languageLabel')}>
        <Select value={lang} onChange={(code) => isLanguage(code) && void setLang(code)}>
          {languages.map((code) => (
            <option key={code} value={code}>
              {languageNames[code]}
            </option>
          ))}
        </Select>
      </Field>
      <Segment
        label={t('settings.appearanceTitle')}
        choices={[
          { value: 'light', label: t('settings.lightMode') },
          { value: 'dark', label: t('settings.darkMode') },
          { value: 'system', label: t('settings.systemMode') },
        ]}
        value={theme}
        onChange={(next) => void updateUserSettings({ theme: next })}
      />
      <Button icon="logout" onClick={() => void signOut()}>
        {t('app.header.logout')}
      </Button>
    </main>
  );
}
