/** Creating, activating, sharing and deleting templates. Each action reports its own failure. */
import { DEFAULT_LAYOUT_SETTINGS } from '#model/account/layout';
import type { ExportTemplate } from '#model/account/template';
import { DEFAULT_PRIMARY_COLOR } from '#model/account/user';
import { pictureOf } from '#page/drawing/data-url';
import { fitLogo, MAX_LOGO_LENGTH } from '#page/drawing/template-images';
import { advanceTutorial } from '#page/hub/tutorial';
import {
  addTemplate,
  deleteTemplate,
  setTemplateAsGlobalDefault,
  updateTemplate,
} from '#page/outside/cloud/templates';
import { currentSession } from '#page/session/session';
import { updateUserSettings } from '#page/session/settings';
import { ask, showAlert } from '#page/ui/overlays/modals';
import { message } from '#page/ui/text/message';
import { currentTranslation } from '#page/ui/text/translation';
import { showSuccess } from '../success-banner';
import { cancelSave, recordOf } from './autosave';
import { showSaveError, succeeds } from './cloud-write';
import { chooseTemplate, deletedIds, setWorkingCopy } from './designer';
import { useDesigner } from './state';

export const MAX_TEMPLATES = 50;

/** Starts a template from the logo and colour in force, and activates it. */
export async function createTemplate(): Promise<void> {
  const { templates, userSettings } = currentSession();
  // At the limit nothing happens and no message appears. With 49 templates one more can still be
  // added, and its name ends in 50.
  if (templates.length >= MAX_TEMPLATES) return;
  const { t } = currentTranslation();
  // Only the logo is awaited before the call; `added` is the promise of the writes.
  // `addAndActivate` sets the working copy before its first wait, so the tutorial can move on
  // while the cloud is still busy.
  const added = addAndActivate({
    ...DEFAULT_LAYOUT_SETTINGS,
    ...newIdentity(`${t('settings.templates.newTemplateName')} ${templates.length + 1}`),
    logo: await fittedLogo(userSettings.logo),
    primaryColor: userSettings.primaryColor || DEFAULT_PRIMARY_COLOR,
  });
  // The designer shows the template before the cloud has it.
  advanceTutorial('CUSTOMIZE_TEMPLATE');
  // Keeps the returned promise open until the writes have ended. The result is not needed, since a
  // failure has already been shown.
  await added;
}

/** Makes a private copy, and activates it. */
export async function cloneTemplate(source: ExportTemplate): Promise<void> {
  const { t } = currentTranslation();
  // The order of the spreads matters: the new identity has to follow `source`, or the copy would
  // keep the id of the original. Clearing both flags makes it private. Success is shown only if
  // the copy was both stored and activated.
  const isAdded = await addAndActivate({
    ...source,
    ...newIdentity(`${t('settings.templates.copyPrefix')} ${source.name}`),
    isShared: false,
    isGlobalDefault: false,
  });
  if (isAdded) showSuccess(t('settings.templates.clonedSuccess'));
}

/**
 * Resolves to false after it has shown the error, so callers need no message of their own.
 */
export async function activateTemplate(id: string): Promise<boolean> {
  const isSaved = await updateUserSettings({ activeTemplateId: id });
  if (!isSaved) showSaveError();
  return isSaved;
}

export async function setShared(template: ExportTemplate, isShared: boolean): Promise<void> {
  await write((userId) => updateTemplate(userId, { ...recordOf(template), isShared }));
}

/** The default for new users is always shared, and stays shared when it ceases to be the default. */
export async function setGlobalDefault(template: ExportTemplate, isOn: boolean): Promise<void> {
  // Taken once before any write, so that both directions start from the same record.
  const record = recordOf(template);
  await write(async (userId) => {
    if (!isOn) return updateTemplate(userId, { ...record, isGlobalDefault: false });
    // Only the batch sets the flag, so that a failure cannot leave two defaults.
    await updateTemplate(userId, { ...record, isShared: true });
    // Runs only after the template has been shared. If this step fails, the template stays shared
    // without being the default, which keeps the rule that a default is shared.
    await setTemplateAsGlobalDefault(userId, template.id);
  });
}

export async function confirmAndDeleteTemplate(id: string): Promise<void> {
  const { t } = currentTranslation();
  const answer = await ask({
    type: 'warning',
    title: t('settings.templates.deleteTitle'),
    message: message(t, 'common.confirmDelete'),
    confirmText: t('common.delete'),
    isDestructive: true,
  });
  // Read after the dialog, because the session may have changed while it was open.
  const { user } = currentSession();
  if (answer !== 'confirmed' || !user) return;

  // Stops the pending save before the deletion begins. The function it returns is kept, because a
  // failed deletion has to resume that save.
  const saveAfterAll = cancelSave(id);
  deletedIds.add(id);
  if (useDesigner.getState().workingCopy?.id === id) setWorkingCopy(undefined);
  const isDeleted = await succeeds(deleteTemplate(user.uid, id));
  if (isDeleted) return;
  // From here on the deletion has failed and the preparations are undone: the id no longer counts
  // as deleted, the held-back save is taken up again, and the template is chosen once more before
  // the alert appears.
  deletedIds.delete(id);
  saveAfterAll();
  chooseTemplate(id);
  showAlert(t('common.errorDelete'));
}

/**
 * The designer gets the template before anything is stored. Activation follows only a successful
 * write, so the settings do not point at a template that could not be added.
 */
async function addAndActivate(template: ExportTemplate): Promise<boolean> {
  setWorkingCopy(template);
  return (await write((userId) => addTemplate(userId, template))) && activateTemplate(template.id);
}

/**
 * Runs a cloud operation for the signed-in user and turns its outcome into a boolean. Without a
 * user the operation is not started and the result is false, with no message.
 */
async function write(operation: (userId: string) => Promise<void>): Promise<boolean> {
  const { user } = currentSession();
  if (!user) return false;
  const isSaved = await succeeds(operation(user.uid));
  if (!isSaved) showSaveError();
  return isSaved;
}

/**
 * Both timestamps come from one reading of the clock, so a new template starts with equal creation
 * and modification times.
 */
function newIdentity(name: string) {
  const now = new Date().toISOString();
  return { id: crypto.randomUUID(), name, createdAt: now, modifiedAt: now };
}

/** The logo of an older account may exceed its share of a template. */
async function fittedLogo(logo: string | null): Promise<string | null> {
  // A missing logo, or one of exactly the permitted length, is returned unchanged. A longer one is
  // fitted; if that fails the result is null, so the template is still created, only without a
  // logo.
  if (!logo || logo.length <= MAX_LOGO_LENGTH) return logo;
  return fitLogo(pictureOf(logo)).catch((error: unknown) => {
    console.warn('The logo in force could not be read:', error);
    return null;
  });
}
