/*
 * Carries out the two buttons of an integration form: saving for the user and deploying to others.
 * Both turn the typed values into a record with recordOf and report the outcome themselves, so the
 * form need not handle a result.
 */
import { deployIntegrationSettings } from '#page/outside/cloud/deploy-integration';
import { currentSession } from '#page/session/session';
import { updateUserSettings } from '#page/session/settings';
import { ask, showAlert } from '#page/ui/overlays/modals';
import { message } from '#page/ui/text/message';
import { currentTranslation } from '#page/ui/text/translation';
import { showSuccess } from '../success-banner';
import { type IntegrationForm, recordOf } from './forms';
import { type FormValues, setDraft, useIntegrationsView } from './view-state';

/** After a failure the form keeps what was typed. */
export async function handleSaveIntegration(
  form: IntegrationForm,
  values: FormValues,
): Promise<void> {
  const { t } = currentTranslation();
  const draftOf = () => useIntegrationsView.getState()[form.key];
  // Remembered before the wait, to notice typing during the save.
  const savedDraft = draftOf();
  if (!(await updateUserSettings({ [form.key]: recordOf(form, values) })))
    return showAlert(t('common.errorSave'));
  // A draft replaced in the meantime holds newer text and must stay. Otherwise it is dropped, and
  // the form shows the stored record again.
  if (draftOf() === savedDraft) setDraft(form.key, undefined);
  showSuccess(t(`settings.${form.id}Saved`));
}

/** Gives the form's values, saved or not, to all of the administrator's users, and not to the administrator. */
export async function handleDeployIntegration(
  form: IntegrationForm,
  values: FormValues,
): Promise<void> {
  const { t } = currentTranslation();
  const { user } = currentSession();
  if (!user) return;
  const answer = await ask({
    type: 'warning',
    title: t('deployConfig.confirmTitle', form.name),
    message: message(t, 'deployConfig.confirmMessage', form.name),
    confirmText: t('deployConfig.button'),
  });
  // Any answer but a confirmation ends here, before something is sent.
  if (answer !== 'confirmed') return;
  try {
    // The draft is left alone, as deploying does not save the administrator's own settings.
    await deployIntegrationSettings(user.uid, form.key, recordOf(form, values));
    showSuccess(t('deployConfig.success'));
  } catch (error) {
    console.error(`The ${form.name} settings could not be deployed:`, error);
    showAlert(t('common.errorSave'));
  }
}
