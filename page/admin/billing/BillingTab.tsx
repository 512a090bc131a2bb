/*
 * Edits the signed-in administrator's own billing data. Typed values go straight into the console
 * store, so they outlast a switch to another tab, while the progress of a save is local to the
 * tab. A save moves the status from idle to saving, then to saved for three seconds, or back to
 * idle with an error in the store.
 */
import { type FormEvent, useEffect, useState } from 'react';
import type { Translate } from '#locales/translate';
import type { BillingData } from '#model/account/user';
import { updateUserSettings } from '#page/session/settings';
import { Button } from '#page/ui/controls/Button';
import { Field, TextInput } from '#page/ui/controls/Field';
import { Icon } from '#page/ui/Icon';
import { useTranslation } from '#page/ui/text/translation';
import { useConsole, useConsoleStore } from '../store';

interface BillingField {
  /**
   * Serves as the key into the billing data and as the last part of the label's translation key,
   * so a new field needs both.
   */
  readonly name: keyof BillingData;
  readonly placeholder: string;
  readonly type?: 'email' | 'tel';
  /**
   * Taken out before the remaining properties are spread onto the input. Another property meant
   * for the layout would have to be taken out there too.
   */
  readonly isWide?: boolean;
}

const CONFIRMATION_MS = 3000;

function billingFields(t: Translate): BillingField[] {
  return [
    { name: 'companyName', placeholder: t('userManagement.billing.companyNamePlaceholder') },
    { name: 'legalName', placeholder: t('userManagement.billing.legalNamePlaceholder') },
    { name: 'vatId', placeholder: 'B12345678' },
    { name: 'billingEmail', placeholder: 'billing@example.com', type: 'email' },
    { name: 'address', placeholder: t('userManagement.billing.addressPlaceholder'), isWide: true },
    { name: 'postalCode', placeholder: '28001' },
    { name: 'phone', placeholder: '+34 91 123 4567', type: 'tel' },
  ];
}

export function BillingTab() {
  const { t } = useTranslation();
  const store = useConsoleStore();
  const billing = useConsole((state) => state.billing);
  const [status, setStatus] = useState<'idle' | 'saving' | 'saved'>('idle');

  // Only the saved state starts a timer. Saving again within the three seconds changes the status
  // and so cancels it; otherwise it could set a running save back to idle.
  useEffect(() => {
    if (status !== 'saved') return undefined;
    const timer = setTimeout(() => setStatus('idle'), CONFIRMATION_MS);
    return () => clearTimeout(timer);
  }, [status]);

  async function handleSaveBillingData(event: FormEvent) {
    // Without this the browser would submit the form itself and reload the page.
    event.preventDefault();
    setStatus('saving');
    // Removes the error of an earlier attempt, so that it does not stand beside the new one's
    // progress.
    store.setState({ error: undefined });
    // Sends the billing data as it was when the form was submitted. Edits made while this waits
    // reach the store but not this save.
    const isSaved = await updateUserSettings({ billingData: billing });
    // Going back to idle frees the button for another try; the typed values are still in the
    // store.
    setStatus(isSaved ? 'saved' : 'idle');
    if (!isSaved) store.setState({ error: t('common.errorSave') });
  }
  return (
    <form noValidate className="@container grid gap-6" onSubmit={handleSaveBillingData}>
      <header className="flex items-center justify-between gap-4">
        <div>
          <h2 className="text-lg font-semibold">{t('userManagement.tabs.billing')}</h2>
          <p className="text-sm text-muted">{t('userManagement.billing.description')}</p>
        </div>
        <Icon name="business" className="text-muted" />
      </header>
      <div className="grid gap-4 @xl:grid-cols-2">
        {billingFields(t).map(({ name, isWide, ...input }) => (
          <Field
            key={name}
            label={t(`userManagement.billing.${name}`)}
            className={isWide ? 'col-span-full' : ''}
          >
            <TextInput
              {...input}
              value={billing[name]}
              onChange={(value) => store.setState({ billing: { ...billing, [name]: value } })}
            />
          </Field>
        ))}
      </div>
      <div className="flex flex-row-reverse items-center gap-4">
        <Button type="submit" kind="primary" icon="check" busy={status === 'saving'}>
          {t(status === 'saving' ? 'common.saving' : 'common.save')}
        </Button>
        <span role="status" className="text-sm text-success">
          {status === 'saved' && `✓ ${t('common.saved')}`}
        </span>
      </div>
    </form>
  );
}
