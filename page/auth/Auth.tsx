/*
 * Shows the sign-in screen: a card that holds one of four views, a language menu above it and the
 * version below. Auth calls useAuthForm once and passes the same form object to the view that
 * form.view names, so values typed in one view can still be there in the next. A view asks for
 * another one through that form; Auth then draws again and builds a new card.
 */
import { useEffect, useState } from 'react';
import logo from '#assets/veldo-logo.svg';
import { languageNames, languages } from '#locales/languages';
import { desktop } from '#page/outside/desktop';
import { setLang } from '#page/session/settings';
import { animateByTimer } from '#page/ui/animate-by-timer';
import { Button } from '#page/ui/controls/Button';
import { Icon } from '#page/ui/Icon';
import { Menu, MenuItem } from '#page/ui/overlays/Menu';
import { useTranslation } from '#page/ui/text/translation';
import { LoginView } from './LoginView';
import { RecoveryView } from './RecoveryView';
import { RegisterView } from './RegisterView';
import { SsoView } from './SsoView';
import { useAuthForm } from './useAuthForm';

/**
 * The keys are the values of form.view, and Auth looks up the component here. A further view needs
 * an entry, or there would be nothing to draw for it.
 */
const views = {
  login: LoginView,
  sso: SsoView,
  register: RegisterView,
  forgotPassword: RecoveryView,
};

/** The glow is so soft and slow that two frames a second look continuous. */
const driftGlow = animateByTimer(500);

/** The sign-in screen. It is dark in both themes. */
export function Auth() {
  const { t } = useTranslation();
  const form = useAuthForm();
  const View = views[form.view];
  return (
    <div ref={driftGlow} className="dark animate-gradient-bg h-full text-ink">
      <LanguageMenu />
      {/* The top is fixed where the sign-in card is centred, so that an error only makes it longer. */}
      <main className="grid h-full content-start justify-items-center overflow-y-auto px-4 pt-[max(1.5rem,50vh-23rem)] pb-6 [scrollbar-gutter:stable_both-edges]">
        <div className={`w-full ${form.view === 'register' ? 'max-w-[640px]' : 'max-w-[400px]'}`}>
          <div
            key={form.view}
            ref={focusFirstField}
            className="rounded-xl border border-white/10 bg-surface/70 p-8 shadow-lg"
          >
            <div
              role="img"
              aria-label={t('auth.logoAlt')}
              className="mx-auto h-8 w-[122px] bg-white hover:inset-shadow-[0_0_8px_8px_rgb(0_0_0/0.5)]"
              style={{ mask: `url("${logo}") center / contain no-repeat` }}
            />
            <p className="mt-3 mb-8 text-center text-sm text-muted">{t('app.header.tagline')}</p>
            <View form={form} />
          </div>
          <Version />
        </div>
      </main>
    </div>
  );
}

/** Focuses the first empty field, since values carry over between views. */
function focusFirstField(card: HTMLElement | null) {
  // Runs as a ref callback, with the card when it appears and with null when it goes; null gives
  // an empty list and no focus. The card's key makes a new element for each view, and this
  // function keeps its identity between renders, so typing does not move the focus. With an email
  // carried over to the login view, the empty password field is chosen. If every field has a
  // value, the first one is.
  const fields = [...(card?.querySelectorAll('input') ?? [])];
  (fields.find((field) => !field.value) ?? fields[0])?.focus();
}

function Version() {
  const [version, setVersion] = useState('');
  // Asks once per mount. Until the version arrives, or if the call fails, the badge shows a bare
  // 'v'.
  useEffect(() => {
    desktop
      .getVersion()
      .then(setVersion)
      .catch((error) => console.error('Error fetching version', error));
  }, []);
  return (
    <p className="mx-auto mt-4 w-fit rounded-full bg-white/10 px-3 py-1 text-xs">v{version}</p>
  );
}

/** Picks the language until sign-in, after which the user's own setting applies. */
function LanguageMenu() {
  const { lang } = useTranslation();
  // The arrow reads aria-expanded from the props that Menu hands to its button, so the open state
  // is not kept a second time here.
  return (
    <div className="absolute top-3 right-4 z-header">
      <Menu
        end
        button={(props) => (
          <Button {...props} kind="quiet" small>
            {languageNames[lang]}
            <Icon name={props['aria-expanded'] ? 'expand_less' : 'expand_more'} />
          </Button>
        )}
      >
        {languages.map((code) => (
          <MenuItem key={code} checked={code === lang} onSelect={() => void setLang(code)}>
            {languageNames[code]}
          </MenuItem>
        ))}
      </Menu>
    </div>
  );
}
