/*
 * Builds a card from the description of a form: the collapsible frame, the input fields with their
 * buttons, and a tutorial that opens over the page. Typed text goes through useFormValues and
 * comes back as strings in values, which feed the inputs, the completeness check and both actions.
 * Saving keeps the button busy until the action has settled, while deploying first asks for
 * confirmation in its own action.
 */
import { type FormEvent, type ReactNode, useState } from 'react';
import { useSession } from '#page/session/session';
import { Button } from '#page/ui/controls/Button';
import { Field, TextInput } from '#page/ui/controls/Field';
import { useTranslation } from '#page/ui/text/translation';
import { handleDeployIntegration, handleSaveIntegration } from './form-actions';
import { type IntegrationForm, isComplete } from './forms';
import { IntegrationAccordionItem, type SectionProps } from './IntegrationAccordionItem';
import { TutorialModal } from './TutorialModal';
import { useFormValues } from './use-form-values';

/**
 * What FormSection hands on unchanged to the form in its body.
 */
interface FormProps {
  readonly form: IntegrationForm;
  /** Further controls beside the buttons. */
  readonly renderAccount?: (isFormComplete: boolean) => ReactNode;
}

/** The card of a service that is set up with a form. */
export function FormSection({
  form,
  renderAccount,
  ...card
}: SectionProps & FormProps & { readonly isConfigured: boolean }) {
  const { t } = useTranslation();
  // Kept beside the card and not in its body, so the tutorial can be opened while the card is
  // closed.
  const [isTutorialOpen, setTutorialOpen] = useState(false);
  return (
    <>
      <IntegrationAccordionItem
        {...card}
        icon={form.icon}
        title={t(`settings.${form.id}Integration`)}
        subtitle={t(`settings.${form.id}Subtitle`)}
        onHelp={() => setTutorialOpen(true)}
      >
        <Form form={form} renderAccount={renderAccount} />
      </IntegrationAccordionItem>
      {isTutorialOpen && (
        <TutorialModal
          title={t(`settings.${form.id}TutorialTitle`)}
          steps={form.tutorialSteps.map((step) => t(step))}
          onClose={() => setTutorialOpen(false)}
        />
      )}
    </>
  );
}

/**
 * Mounted only while the card is open, so what must outlive a closed card cannot be kept in its
 * state.
 */
function Form({ form, renderAccount }: FormProps) {
  const { t } = useTranslation();
  const isAdmin = useSession((session) => session.userSettings.role === 'admin');
  const { values, passwordError, setValue } = useFormValues(form);
  const [isSaving, setSaving] = useState(false);
  // Decides on saving, deploying and, through renderAccount, signing in. It looks at the typed
  // values, so a form can be complete before it is saved.
  const isFormComplete = isComplete(form, values);

  async function save(event: FormEvent) {
    // Without this the browser would submit the form itself and load the page anew.
    event.preventDefault();
    setSaving(true);
    // A refused save is reported in there and returns normally, so the busy state ends after it as
    // well.
    await handleSaveIntegration(form, values);
    setSaving(false);
  }
  // With an odd number of fields the first one takes both columns, so no gap is left: of
  // Confluence's three, the URL gets a full row and the other two share the next. The six of FTP
  // fill three rows.
  return (
    <form noValidate className="grid grid-cols-2 gap-4" onSubmit={(event) => void save(event)}>
      {form.fields.map(({ name, label, placeholder, type }, index) => (
        <Field
          key={name}
          label={t(label)}
          error={type === 'password' && passwordError}
          className={`content-start ${index === 0 && form.fields.length % 2 === 1 ? 'col-span-2' : ''}`}
        >
          <TextInput
            name={name}
            type={type}
            autoComplete="off"
            spellCheck={false}
            placeholder={placeholder && t(placeholder)}
            value={values[name] ?? ''}
            onChange={(text) => setValue(name, text)}
          />
        </Field>
      ))}
      <div className="col-span-2 flex flex-wrap items-center gap-2">
        <Button type="submit" kind="primary" icon="save" busy={isSaving} disabled={!isFormComplete}>
          {t(`settings.${form.id}SaveSettings`)}
        </Button>
        {isAdmin && (
          <Button
            icon="publish"
            title={t('deployConfig.tooltip')}
            disabled={!isFormComplete}
            onClick={() => void handleDeployIntegration(form, values)}
          >
            {t('deployConfig.button')}
          </Button>
        )}
        {renderAccount?.(isFormComplete)}
      </div>
    </form>
  );
}
