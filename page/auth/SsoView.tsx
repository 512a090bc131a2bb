/*
 * Asks for an email and starts single sign-on through form.signInWithSso, or returns to the
 * general login.
 */
import { useTranslation } from '#page/ui/text/translation';
import { EmailField, Heading, Submit, Switch, type AuthViewProps } from './parts';

/** Not a `<form>`: the address is looked up without browser validation. */
export function SsoView({ form }: AuthViewProps) {
  // Without a form element there is no submit event, so Submit gets a click handler here, which
  // the other views do not need.
  const { t } = useTranslation();
  return (
    <>
      <div className="grid gap-4">
        <Heading title={t('auth.ssoTitle')} subtitle={t('auth.ssoSubtitle')} />
        <EmailField form={form} />
        <Submit form={form} icon="verified_user" onClick={() => void form.signInWithSso()}>
          {t('auth.ssoSubmit')}
        </Submit>
      </div>
      <Switch onClick={() => form.chooseSso(false)}>{t('auth.backToGeneralLogin')}</Switch>
    </>
  );
}
