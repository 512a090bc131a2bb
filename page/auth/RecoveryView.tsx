/*
 * Asks for an email and requests a reset link through form.recover. Once form.isLinkSent is set, a
 * success notice takes the place of the input and the button.
 */
import { Notice } from '#page/ui/notices';
import { useTranslation } from '#page/ui/text/translation';
import { EmailField, Form, Heading, Submit, Switch, type AuthViewProps } from './parts';

export function RecoveryView({ form }: AuthViewProps) {
  const { t } = useTranslation();
  // Both branches show it, inside the form in one and in a plain block in the other.
  const heading = (
    <Heading title={t('auth.forgotPasswordTitle')} subtitle={t('auth.forgotPasswordSubtitle')} />
  );
  return (
    <>
      {form.isLinkSent ? (
        <div className="grid gap-4">
          {heading}
          <Notice tone="success">{t('auth.resetSuccess')}</Notice>
        </div>
      ) : (
        <Form onSubmit={() => void form.recover()}>
          {heading}
          <EmailField form={form} />
          <Submit form={form}>{t('auth.submitReset')}</Submit>
        </Form>
      )}
      <Switch onClick={() => form.switchView('login')}>{t('common.backToLogin')}</Switch>
    </>
  );
}
