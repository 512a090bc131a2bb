/*
 * Works out the callback address and the entity id from the page's configuration, and shows them
 * in read-only fields with copy buttons. Both derive from one sign-in origin.
 */
import { serviceProviderAt, signInOrigin, SSO_PORT_TAKEN } from '#model/account/single-sign-on';
import { pageConfiguration } from '#page/outside/configuration';
import { Button } from '#page/ui/controls/Button';
import { Field, TextInput } from '#page/ui/controls/Field';
import { Notice } from '#page/ui/notices';
import { useTranslation } from '#page/ui/text/translation';

/** The values that the administrator copies into the identity provider. */
export function ServiceProviderData() {
  const { t } = useTranslation();
  const origin = signInOrigin(pageConfiguration());
  // Without an origin neither value can be formed, so the warning replaces the whole section.
  if (!origin) return <Notice tone="warning">{SSO_PORT_TAKEN}</Notice>;
  const { callbackUrl, spEntityId } = serviceProviderAt(origin);
  return (
    <section className="card grid gap-4 p-4">
      <h3 className="font-semibold">{t('sso.spMetadata.title')}</h3>
      <CopyRow label="ACS URL (Callback URL)" value={callbackUrl} />
      <CopyRow label="SP Entity ID" value={spEntityId} />
    </section>
  );
}

function CopyRow({ label, value }: { readonly label: string; readonly value: string }) {
  const { t } = useTranslation();
  // A refused clipboard write is caught and logged, so the promise can be dropped at the button.
  // The value can still be copied by hand, as a click on the field selects all of it.
  const copy = () =>
    navigator.clipboard
      .writeText(value)
      .catch((error: unknown) => console.warn(`${label} could not be copied:`, error));
  return (
    <div className="flex items-end gap-2">
      <Field label={label} className="min-w-0 flex-1">
        <TextInput
          readOnly
          className="font-mono"
          value={value}
          onChange={() => undefined}
          onClick={(event) => event.currentTarget.select()}
        />
      </Field>
      <Button icon="content_copy" onClick={() => void copy()}>
        {t('common.copy')}
      </Button>
    </div>
  );
}
