import { languages, type Language } from '#locales/languages';
import { signOut } from '#page/session/sign-out';
import { useSession } from '#page/session/session';
import { setLang, updateUserSettings } from '#page/session/settings';
import { Button } from '#page/ui/Button';
import { Field, Select } from '#page/ui/Field';
import { useTranslation } from '#page/ui/translation';

const languageNames = new Intl.DisplayNames('en', { type: 'language' });
const themes = ['system', 'light', 'dark'] as const;

/** What a signed-in person sees. */
export function Home() {
  const { t, lang } = useTranslation();
  const name = useSession((session) => session.userSettings.name);
  const theme = useSession((session) => session.userSettings.theme);
  return (
    <main className="mx-auto grid max-w-[480px] gap-4 px-6 pt-[calc(var(--titlebar-height)+32px)]">
      <h1 className="text-2xl font-semibold">{t('app.header.welcome', name)}</h1>
      <Field label="Language">
        <Select value={lang} onChange={(code) => void setLang(code as Language)}>
          {languages.map((code) => (
            <option key={code} value={code}>
              {languageNames.of(code)}
            </option>
          ))}
        </Select>
      </Field>
      <Field label="Theme">
        <Select
          value={theme}
          onChange={(next) =>
            void updateUserSettings({ theme: themes.find((one) => one === next) })
          }
        >
          {themes.map((one) => (
            <option key={one}>{one}</option>
          ))}
        </Select>
      </Field>
      <Button icon="logout" onClick={() => void signOut()}>
        {t('app.header.logout')}
      </Button>
    </main>
  );
}
