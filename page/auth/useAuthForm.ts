/*
 * Holds the state of the sign-in screen in one hook and hands it to the views together with its
 * actions. Sign-in, registration and password recovery go through one runner, which clears the
 * last result, marks the form busy and keeps a thrown error as the failure. The error text and the
 * validation messages are derived anew on each render. A successful sign-in changes no view here,
 * because the session decides what follows.
 */
import { useState } from 'react';
import type { TextKey, Translate } from '#locales/translate';
import { loginUser, sendPasswordReset } from '#page/outside/cloud/accounts/accounts';
import { registerUser } from '#page/outside/cloud/accounts/registration';
import { loginWithSSO, lookupSSOProvider } from '#page/outside/cloud/accounts/single-sign-on';
import {
  preferSso,
  prefersSso,
  rememberedEmail,
  rememberEmail,
} from '#page/outside/sign-in-choices';
import { useSession, type Session } from '#page/session/session';
import { useTranslation } from '#page/ui/text/translation';
import { authErrorText } from './error-text';
import { registrationProblem, type RegistrationFields } from './registration';

export type AuthView = 'login' | 'sso' | 'register' | 'forgotPassword';

export interface AuthFields extends RegistrationFields {
  readonly name: string;
  readonly phoneNumber: string;
  readonly company: string;
  readonly rememberMe: boolean;
}

/** The state shared by the sign-in views: fields, error message and actions. */
export type AuthForm = ReturnType<typeof useAuthForm>;

export function useAuthForm() {
  const { t } = useTranslation();
  // The initialiser runs on the first render only, so a later change of the stored preference does
  // not move the user to another view.
  const [view, setView] = useState<AuthView>(() => (prefersSso() ? 'sso' : 'login'));
  const [fields, setFields] = useState<AuthFields>(initialFields);
  // Translated at render time, because a failed sign-in can change the UI language.
  const [failure, setFailure] = useState<{ readonly cause: unknown }>();
  const [isLinkSent, setLinkSent] = useState(false);
  // After a failed submit, validation updates as the user types.
  const [showsValidation, setShowsValidation] = useState(false);
  const [isBusy, setBusy] = useState(false);
  const blockedReason = useSession(blockedReasonOf);
  // Signed in, and this screen is about to be replaced.
  const isEntering = useSession(({ user }) => Boolean(user)) && !blockedReason;

  // Merges into the latest state rather than the rendered one, so two edits before the next render
  // both survive.
  function edit(change: Partial<AuthFields>) {
    setFields((before) => ({ ...before, ...change }));
  }

  // Email, name, phone number, company and the "remember me" choice carry over to the next view.
  // Passwords and the consent have to be given again.
  function switchView(next: AuthView) {
    setView(next);
    setFailure(undefined);
    setLinkSent(false);
    setShowsValidation(false);
    edit({ password: '', confirmPassword: '', legalConsent: false });
  }

  // Works on the fields and the translation of the render that created it, so edits made during
  // the run do not reach the request. Errors from the work end up in the failure state instead of
  // rejecting, which lets the views call the actions without a catch.
  async function run(work: (fields: AuthFields, t: Translate) => Promise<unknown>) {
    setFailure(undefined);
    setLinkSent(false);
    setBusy(true);
    try {
      await work(fields, t);
    } catch (cause) {
      setFailure({ cause });
    } finally {
      // After a successful sign-in the form can still count as busy through isEntering, so the
      // button does not become usable again just before the screen goes away.
      setBusy(false);
    }
  }

  return {
    view,
    fields,
    error: failure ? authErrorText(failure.cause, t) : blockedReason && t(blockedReason),
    isLinkSent,
    isBusy: isBusy || isEntering,
    edit,
    switchView,
    // Inside the arrow function, signIn is the module's function further down, not this property.
    signIn: () => run(signIn),
    signInWithSso: () => run(signInWithSso),
    problem: showsValidation ? registrationProblem(fields, t) : undefined,
    async register() {
      const problem = registrationProblem(fields, t);
      // Live validation starts with a failed submit and ends with a passing one. When validation
      // fails, the error of an earlier request is cleared too, so it does not stand beside the new
      // field message.
      setShowsValidation(problem !== undefined);
      if (problem) setFailure(undefined);
      else await run(register);
    },
    recover: () =>
      run(async ({ email }) => {
        // The link counts as sent only once this has resolved. On failure the flag stays false, as
        // reset at the start of the run.
        await sendPasswordReset(email);
        setLinkSent(true);
      }),
    /** The choice is remembered for the next launch. */
    chooseSso(chosen: boolean) {
      preferSso(chosen);
      switchView(chosen ? 'sso' : 'login');
    },
  };
}

/** Returns why a signed-in user is kept on the sign-in screen, if they are. */
function blockedReasonOf({ userDocument }: Session): TextKey | undefined {
  if (userDocument?.isDisabled) return 'auth.errorDisabledAccount';
  // Compared with false, so a document that is still absent, or has no approval field, does not
  // block the user.
  return userDocument?.isApproved === false ? 'auth.errorNotApproved' : undefined;
}

function initialFields(): AuthFields {
  const email = rememberedEmail();
  return {
    email,
    rememberMe: email !== '',
    password: '',
    confirmPassword: '',
    name: '',
    phoneNumber: '',
    company: '',
    legalConsent: false,
  };
}

/* These do not navigate: the main window reacts to the session. */

async function signIn({ email, password, rememberMe }: AuthFields) {
  // Stored before the login, so the choice is kept even when the password is wrong.
  rememberEmail(rememberMe ? email : undefined);
  await loginUser(email, password);
}

async function signInWithSso({ email }: AuthFields, t: Translate) {
  // An address of blanks alone stops here, before the lookup. The error becomes the failure of the
  // run, like one from the request.
  if (!email.trim()) throw new Error(t('sso.error.enterEmail'));
  const provider = await lookupSSOProvider(email);
  if (!provider) throw new Error(t('sso.error.noDomain'));
  await loginWithSSO(provider);
}

/**
 * The repeated password and the consent have done their work in the validation and are not passed
 * on.
 */
async function register({ name, email, password, phoneNumber, company }: AuthFields) {
  await registerUser({ name, email, password, phoneNumber, company });
}
