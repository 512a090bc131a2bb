/*
 * Renders the form for a SAML connection: its status, the values for the identity provider, the
 * fields to fill in and the outcome of saving. The stored configuration decides whether the
 * connection counts as set up, while the fields and the switch show the form's working values.
 * Editing, saving and switching go through the form hook, which also receives the callback for
 * updated settings.
 */
import type { UserDocument } from '#model/account/user';
import { Button } from '#page/ui/controls/Button';
import { ToggleSwitch } from '#page/ui/controls/choices';
import { Field, TextArea, TextInput } from '#page/ui/controls/Field';
import { Notice } from '#page/ui/notices';
import { useTranslation } from '#page/ui/text/translation';
import { ServiceProviderData } from './ServiceProviderData';
import { useSsoForm } from './use-sso-form';

interface Props {
  readonly adminSettings: Pick<UserDocument, 'samlConfig'>;
  onSettingsUpdated(): void;
}

/**
 * Serves as the placeholder of the certificate field and shows the expected shape, header and
 * footer lines included.
 */
const CERTIFICATE_OUTLINE =
  '-----BEGIN CERTIFICATE-----\nMIIC8DCCAdig...\n-----END CERTIFICATE-----';

/**
 * The keys are the possible statuses, which also complete the translation key under sso.status, so
 * a new status needs both a colour and a text.
 */
const dotColors = { active: 'text-success', disabled: 'text-warning', notConfigured: 'text-muted' };

/** Where an administrator connects the organisation's SAML identity provider. */
export function SSOConfigPanel({ adminSettings: { samlConfig }, onSettingsUpdated }: Props) {
  const { t } = useTranslation();
  const form = useSsoForm(samlConfig, onSettingsUpdated);
  const { values, edit } = form;
  // Taken from the stored configuration and not from the fields, so typing doesn't change it. It
  // turns true once the parent passes in settings that have a provider id.
  const isConfigured = Boolean(samlConfig?.providerId);
  // Has a meaning just for a stored connection. Without a provider id the status is
  // 'notConfigured', even if the switch for enabling after saving is on.
  const configuredStatus = values.enabled ? 'active' : 'disabled';
  const status = isConfigured ? configuredStatus : 'notConfigured';
  // Ties a text field to the form value of the same name. The union admits the four text values
  // and keeps out enabled, which is a boolean and has its own switches.
  const bind = (name: 'emailDomain' | 'entityId' | 'ssoUrl' | 'certificate') => ({
    value: values[name],
    spellCheck: false,
    // The computed key sends a change of one field, for instance { ssoUrl: value }, and leaves it
    // to edit to combine it with the others.
    onChange: (value: string) => edit({ [name]: value }),
  });

  return (
    <form
      noValidate
      className="grid gap-6"
      onSubmit={(event) => {
        // Without this the browser would submit the form itself and reload the page.
        event.preventDefault();
        void form.handleSave();
      }}
    >
      <header>
        <h2 className="text-lg font-semibold">{t('sso.title')}</h2>
        <p className="text-sm text-muted">{t('sso.description')}</p>
      </header>

      <div className="card flex items-center gap-3 p-4">
        <span className={`size-3 shrink-0 rounded-full bg-current ${dotColors[status]}`} />
        <div className="min-w-0 flex-1">
          <p className="font-semibold">{t(`sso.status.${status}`)}</p>
          {isConfigured && (
            <p className="text-xs text-muted">
              Provider ID: <code className="font-mono">{samlConfig?.providerId}</code>
            </p>
          )}
        </div>
        {isConfigured && (
          <LabelledSwitch
            id="sso-enabled-toggle"
            label={t('sso.enabled')}
            checked={values.enabled}
            onChange={(enabled) => void form.handleToggleEnabled(enabled)}
          />
        )}
      </div>

      <ServiceProviderData />

      <section className="grid gap-4">
        <h3 className="font-semibold">{t('sso.idpConfig.title')}</h3>
        <Field label={t('sso.field.emailDomain')} hint={t('sso.field.emailDomainHelp')}>
          <TextInput {...bind('emailDomain')} placeholder="example.com" />
        </Field>
        <Field label={t('sso.field.entityId')}>
          <TextInput {...bind('entityId')} placeholder="https://idp.example.com/.../" />
        </Field>
        <Field label={t('sso.field.ssoUrl')}>
          <TextInput {...bind('ssoUrl')} placeholder="https://login.example.com/.../saml2" />
        </Field>
        <Field label={t('sso.field.certificate')} hint={t('sso.field.certificateHelp')}>
          <TextArea
            {...bind('certificate')}
            rows={5}
            className="font-mono"
            placeholder={CERTIFICATE_OUTLINE}
          />
        </Field>
        {!isConfigured && (
          <LabelledSwitch
            id="sso-enable-new-toggle"
            label={t('sso.enableAfterSave')}
            checked={values.enabled}
            onChange={(enabled) => edit({ enabled })}
          />
        )}
      </section>

      {form.error && (
        // The status switch can fail while this is scrolled out of view.
        <div key={form.error} ref={scrollIntoView}>
          <Notice tone="danger">{form.error}</Notice>
        </div>
      )}
      {form.isSaved && <Notice tone="success">{t('sso.success.saved')}</Notice>}
      <Button type="submit" kind="primary" className="justify-self-end" busy={form.isSaving}>
        {t(isConfigured ? 'sso.button.update' : 'sso.button.save')}
      </Button>
    </form>
  );
}

/**
 * Used as a ref, so React calls it with the element when it appears and with null when it goes.
 * Being defined at module level, it keeps its identity; an inline function would run, and scroll,
 * at each render. The error text is the element's key, so a different error creates a new element
 * and scrolls again. With 'nearest', a notice already in view doesn't move.
 */
function scrollIntoView(element: HTMLElement | null): void {
  element?.scrollIntoView({ block: 'nearest' });
}

/**
 * The panel shows one of two such switches. Before the first save it edits the form value, to be
 * stored on submit. Afterwards it calls the hook's own handler at once, without waiting for the
 * form to be submitted.
 */
interface SwitchProps {
  readonly id: string;
  readonly label: string;
  readonly checked: boolean;
  onChange(checked: boolean): void;
}

/**
 * The id goes to the label and, with the remaining props, to the switch, which is what connects
 * the two. It must therefore be unique in the page.
 */
function LabelledSwitch({ label, ...toggle }: SwitchProps) {
  return (
    <div className="flex items-center gap-3 text-sm">
      <label htmlFor={toggle.id}>{label}</label>
      <ToggleSwitch {...toggle} />
    </div>
  );
}
