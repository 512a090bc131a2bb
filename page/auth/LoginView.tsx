/*
 * Collects an email and a password and offers the ways around them: single sign-on, registration
 * and password recovery. The view keeps no state of its own: its inputs show form.fields, changes
 * go back through form.edit, and submitting calls form.signIn. The remaining buttons call
 * switchView or chooseSso on the same form.
 */
import { Button } from '#page/ui/controls/Button';
import { Checkbox } from '#page/ui/controls/choices';
import { Field, TextInput } from '#page/ui/controls/Field';
import { useTranslation } from '#page/ui/text/translation';
import { EmailField, Form, Heading, Submit, type AuthViewProps } from './parts';

export function LoginView({ form }: AuthViewProps) {
  const { t } = useTranslation();
  // The translation holds a question and a link text in one string, and only the question is used:
  // 'New here? Register' gives 'New here'. The split removes the question mark, so the markup
  // below adds it again; the button takes its text from another key.
  const [question] = t('auth.switchRegister').split('?');
  return (
    <>
      <Form onSubmit={() => void form.signIn()}>
        <Heading title={t('auth.loginTitle')} />
        <EmailField form={form} />
        <PasswordField form={form} />
        <Checkbox
          checked={form.fields.rememberMe}
          onChange={(rememberMe) => form.edit({ rememberMe })}
        >
          {t('auth.rememberMe')}
        </Checkbox>
        <Submit form={form}>{t('auth.submitLogin')}</Submit>
      </Form>
      <div className="my-6 flex items-center gap-3 text-center text-xs text-muted uppercase">
        <hr className="flex-1" />
        {t('auth.orSso')}
        <hr className="flex-1" />
      </div>
      <Button icon="verified_user" className="w-full" onClick={() => form.chooseSso(true)}>
        {t('auth.ssoLogin')}
      </Button>
      <div className="mt-6 grid gap-1 border-t pt-6 text-center text-sm text-muted">
        {question}?
        <Button
          kind="quiet"
          className="-mb-3 text-primary"
          onClick={() => form.switchView('register')}
        >
          {t('auth.submitRegister')}
        </Button>
      </div>
    </>
  );
}

/** The link is shown next to the label, but follows the field in tab order. */
function PasswordField({ form }: AuthViewProps) {
  // The button comes after the field in the markup and is moved to the top right by absolute
  // positioning, which relies on the relative wrapper. Its type keeps a click from submitting the
  // form around it.
  const { t } = useTranslation();
  return (
    <div className="relative">
      <Field label={t('auth.passwordLabel')}>
        <TextInput
          type="password"
          autoComplete="current-password"
          required
          value={form.fields.password}
          onChange={(password) => form.edit({ password })}
        />
      </Field>
      <button
        type="button"
        className="link absolute top-0 right-0 text-sm"
        onClick={() => form.switchView('forgotPassword')}
      >
        {t('auth.forgotPasswordLink')}
      </button>
    </div>
  );
}
