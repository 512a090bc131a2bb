/*
 * Collects the details of a new account and shows which entry was refused. Values live in the
 * shared form: the fields draw form.fields, report changes through edit, and submitting calls
 * form.register. A refusal comes back in form.problem under the name of the field. A password
 * mismatch is shown at its field and a missing consent in a notice, while a refused password only
 * marks its field, because the rule is already written below.
 */
import { useId, type ComponentProps } from 'react';
import type { TextKey } from '#locales/translate';
import { legalPages } from '#page/outside/configuration';
import { desktop } from '#page/outside/desktop';
import { Checkbox } from '#page/ui/controls/choices';
import { Field, TextInput } from '#page/ui/controls/Field';
import { PasswordMeter } from '#page/ui/controls/PasswordMeter';
import { Notice } from '#page/ui/notices';
import { useTranslation } from '#page/ui/text/translation';
import { EmailField, Form, Heading, Submit, Switch, type AuthViewProps } from './parts';
import { isPhoneNumber } from './registration';

export function RegisterView({ form }: AuthViewProps) {
  const { t } = useTranslation();
  // The telephone field passes a change to edit only if isPhoneNumber accepts the whole new value.
  // Typing a space after '+34' therefore changes nothing, as the input keeps showing
  // fields.phoneNumber. An empty value is accepted, so the field can be cleared.
  const { fields, edit, problem } = form;
  // Links the password field to the text below it, so that a screen reader announces the rule, or
  // the meter that replaces it once something is typed, together with the field.
  const rule = useId();
  return (
    <>
      <Form onSubmit={() => void form.register()}>
        <Heading title={t('auth.createAccountTitle')} />
        <div className="grid grid-cols-2 gap-4">
          <RequiredText
            label="auth.nameLabel"
            autoComplete="name"
            value={fields.name}
            onChange={(name) => edit({ name })}
          />
          <EmailField form={form} />
          <RequiredText
            label="auth.phoneLabel"
            type="tel"
            autoComplete="tel"
            value={fields.phoneNumber}
            onChange={(phoneNumber) => isPhoneNumber(phoneNumber) && edit({ phoneNumber })}
          />
          <RequiredText
            label="auth.companyLabel"
            autoComplete="organization"
            value={fields.company}
            onChange={(company) => edit({ company })}
          />
          <RequiredText
            label="auth.setPasswordLabel"
            type="password"
            autoComplete="new-password"
            value={fields.password}
            aria-describedby={rule}
            {...(problem?.password && { 'aria-invalid': true })}
            onChange={(password) => edit({ password })}
          />
          <RequiredText
            label="auth.confirmPasswordLabel"
            error={problem?.confirmPassword}
            type="password"
            autoComplete="new-password"
            value={fields.confirmPassword}
            onChange={(confirmPassword) => edit({ confirmPassword })}
          />
        </div>
        <div id={rule} className="text-xs text-muted">
          {fields.password ? (
            <PasswordMeter password={fields.password} />
          ) : (
            t('auth.errorWeakPassword')
          )}
        </div>
        <Checkbox
          checked={fields.legalConsent}
          invalid={Boolean(problem?.legalConsent)}
          onChange={(legalConsent) => edit({ legalConsent })}
        >
          <LegalConsent />
        </Checkbox>
        {problem?.legalConsent && <Notice tone="danger">{problem.legalConsent}</Notice>}
        <Submit form={form}>{t('auth.submitRegister')}</Submit>
      </Form>
      <Switch onClick={() => form.switchView('login')}>{t('auth.switchLogin')}</Switch>
    </>
  );
}

/**
 * Takes a translation key as its label and passes the other props on to the input. They are spread
 * after required, so a caller's own value would win.
 */
function RequiredText({
  label,
  error,
  ...input
}: ComponentProps<typeof TextInput> & { readonly label: TextKey; readonly error?: string }) {
  const { t } = useTranslation();
  return (
    <Field label={t(label)} error={error}>
      <TextInput required {...input} />
    </Field>
  );
}

/** The two page titles are not localized. */
function LegalConsent() {
  const { t } = useTranslation();
  // The translation marks its two links with numbered tags, and splitting at these leaves five
  // pieces: 'I accept ', 'A', ' and ', 'B' and '.'. The second and fourth are skipped, since fixed
  // titles replace them. The split ignores which number a tag has, so a translation has to name
  // the legal notice first and the privacy policy second, or the titles would change places.
  const [before, , between, , after] = t('auth.legalConsent').split(/<\/?[12]>/);
  const { legalNotice, privacyPolicy } = legalPages();
  return (
    <span>
      {before}
      <LegalPage address={legalNotice}>Aviso Legal</LegalPage>
      {between}
      <LegalPage address={privacyPolicy}>Política de Privacidad</LegalPage>
      {after}
    </span>
  );
}

/** A link, or plain text if the build has no URL for the page. */
function LegalPage(props: { readonly address: string | undefined; readonly children: string }) {
  const { address, children } = props;
  // An empty address counts as none, too.
  if (!address) return children;
  // The button sits inside the registration form, and without its type a click would submit that
  // form. The address goes to the desktop API, so this page is not navigated away.
  return (
    <button type="button" className="link" onClick={() => desktop.openExternal(address)}>
      {children}
    </button>
  );
}
