import { useState } from 'react';
import type { TextKey, Translate } from '#locales/translate';
import { loginUser, sendPasswordReset } from '#page/outside/cloud/accounts';
import { registerUser } from '#page/outside/cloud/registration';
import { loginWithSSO, lookupSSOProvider } from '#page/outside/cloud/single-sign-on';
import {
  preferSso,
  prefersSso,
  rememberedEmail,
  rememberEmail,
} from '#page/outside/sign-in-choices';
import { useSession, type Session } from '#page/session/session';
import { useTranslation } from '#page/ui/translation';
import { authErrorText } from './error-text';
import { registrationProblem, type RegistrationFields } from './registration';

export type AuthView = 'login' | 'sso' | 'register' | 'forgotPassword';

export interface AuthFields extends RegistrationFields {
  readonly name: string;
  readonly phoneNumber: string;
  readonly company: string;
  readonly rememberMe: boolean;
}

/** What the views of the sign-in screen share: fields, their one message, and what a person can do. */
export type AuthForm = ReturnType<typeof useAuthForm>;

export function useAuthForm() {
  const { t } = useTranslation();
  const [view, setView] = useState<AuthView>(() => (prefersSso() ? 'sso' : 'login'));
  const [fields, setFields] = useState<AuthFields>(firstFields);
  // In words only where it is shown: a refused sign-in ends with another language on the screen.
  const [failure, setFailure] = useState<{ readonly cause: unknown }>();
  const [isLinkSent, setLinkSent] = useState(false);
  // Once a registration was refused, what is wrong with it follows what is typed.
  const [isChecked, setChecked] = useState(false);
  const [isBusy, setBusy] = useState(false);
  const refusal = useSession(refusalOf);
  // Somebody is signed in, and the screen about to give way.
  const isEntering = useSession(({ user }) => Boolean(user)) && !refusal;

  function edit(change: Partial<AuthFields>) {
    setFields((before) => ({ ...before, ...change }));
  }

  function switchView(next: AuthView) {
    setView(next);
    setFailure(undefined);
    setLinkSent(false);
    setChecked(false);
    edit({ password: '', confirmPassword: '', legalConsent: false });
  }

  async function run(work: (fields: AuthFields, t: Translate) => Promise<unknown>) {
    setFailure(undefined);
    setLinkSent(false);
    setBusy(true);
    try {
      await work(fields, t);
    } catch (cause) {
      setFailure({ cause });
    } finally {
      setBusy(false);
    }
  }

  return {
    view,
    fields,
    error: failure ? authErrorText(failure.cause, t) : refusal && t(refusal),
    isLinkSent,
    isBusy: isBusy || isEntering,
    edit,
    switchView,
    signIn: () => run(signIn),
    signInWithSso: () => run(signInWithSso),
    problem: isChecked ? registrationProblem(fields, t) : undefined,
    async register() {
      const problem = registrationProblem(fields, t);
      setChecked(problem !== undefined);
      if (problem) setFailure(undefined);
      else await run(register);
    },
    recover: () =>
      run(async ({ email }) => {
        await sendPasswordReset(email);
        setLinkSent(true);
      }),
    /** The next start begins with the way that was chosen last. */
    chooseSso(chosen: boolean) {
      preferSso(chosen);
      switchView(chosen ? 'sso' : 'login');
    },
  };
}

/** Why somebody who is signed in stands before this screen all the same. */
function refusalOf({ userDocument }: Session): TextKey | undefined {
  if (userDocument?.isDisabled) return 'auth.errorDisabledAccount';
  return userDocument?.isApproved === false ? 'auth.errorNotApproved' : undefined;
}

function firstFields(): AuthFields {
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

/* A sign-in changes no view: the main window follows the session. */

async function signIn({ email, password, rememberMe }: AuthFields) {
  rememberEmail(rememberMe ? email : undefined);
  await loginUser(email, password);
}

async function signInWithSso({ email }: AuthFields, t: Translate) {
  if (!email.trim()) throw new Error(t('sso.error.enterEmail'));
  const provider = await lookupSSOProvider(email);
  if (!provider) throw new Error(t('sso.error.noDomain'));
  await loginWithSSO(provider);
}

async function register({ name, email, password, phoneNumber, company }: AuthFields) {
  await registerUser({ name, email, password, phoneNumber, company });
}
