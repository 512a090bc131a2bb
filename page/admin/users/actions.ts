/*
 * Carries out what the user forms and the rows of the users table ask for. Creating and saving go
 * through `submitForm`, which handles the busy flag, the messages and the return to the list.
 * Toggling and deleting happen in the list itself, so they fetch the data again on their own. A
 * failed cloud call is logged and ends as the store's error text, so components need not wait for
 * the promise.
 */
import {
  type Account,
  changedFields,
  emptyNewUser,
  type UserForm,
  userUpdateOf,
} from '#model/admin/accounts';
import { codeOf } from '#page/outside/cloud/accounts/account-error';
import { sendPasswordReset } from '#page/outside/cloud/accounts/accounts';
import { adminCreateUserAndAuth } from '#page/outside/cloud/accounts/registration';
import { adminDeleteUser, adminUpdateUser } from '#page/outside/cloud/administration';
import { ask } from '#page/ui/overlays/modals';
import { message } from '#page/ui/text/message';
import { currentTranslation } from '#page/ui/text/translation';
import { fetchData } from '../load';
import { type ConsoleStore, type NewUserProblem, showSuccess } from '../store';
import { submitForm } from '../submit';

/**
 * Maps the error codes that one field can explain to a text key for that field.
 */
const problemsByCode: Readonly<Record<string, NewUserProblem>> = {
  'auth/email-already-in-use': { email: 'auth.errorEmailInUse' },
  'auth/weak-password': { password: 'auth.errorWeakPassword' },
};

export function handleCreateUser(store: ConsoleStore): Promise<void> {
  const { t } = currentTranslation();
  const { currentUser, newUser } = store.getState();
  // Whatever is not one of the three named fields counts as a right, so a field added to the form
  // would be sent along with the rights.
  const { name, email, password, ...rights } = newUser;
  // Removes the marks of the last attempt, since `submitForm` resets only the general error.
  store.setState({ newUserProblem: {} });
  return submitForm(store, {
    async save() {
      await adminCreateUserAndAuth(currentUser.id, { name, email, password }, rights);
      // Runs only after the account was created, so a refused form keeps its entries for another
      // try.
      store.setState({ newUser: emptyNewUser });
    },
    successText: t('userManagement.success.userCreated'),
    onFailure(cause) {
      console.error('Failed to create user', cause);
      // A cause without a code, or with one not listed, marks no field, and just the general error
      // line appears.
      store.setState({ newUserProblem: problemsByCode[codeOf(cause) ?? ''] ?? {} });
      return t('userManagement.error.createFailed');
    },
  });
}

export function handleSaveUser(store: ConsoleStore, user: Account, form: UserForm): Promise<void> {
  const { t } = currentTranslation();
  return submitForm(store, {
    save: () => adminUpdateUser(user.id, changedFields(user, userUpdateOf(user, form))),
    successText: t('userManagement.success.userUpdated'),
    onFailure(cause) {
      console.error('Failed to save user', cause);
      return t('common.errorSave');
    },
  });
}

export async function handleToggleUserStatus(store: ConsoleStore, user: Account): Promise<void> {
  try {
    // Sends the opposite of the status in the row that was clicked: an active user is sent
    // `isDisabled: true`.
    await adminUpdateUser(user.id, { isDisabled: !user.isDisabled });
    await fetchData(store);
  } catch (error) {
    console.error('Failed to toggle user status', error);
    store.setState({ error: currentTranslation().t('common.errorSave') });
  }
}

export async function handleDeleteUser(store: ConsoleStore, user: Account): Promise<void> {
  const { t } = currentTranslation();
  const answer = await ask({
    type: 'warning',
    title: t('userManagement.confirmDelete.title'),
    message: message(t, 'userManagement.confirmDelete.message', user.email ?? ''),
    confirmText: t('common.delete'),
    isDestructive: true,
  });
  // Any other answer ends here, before anything is deleted.
  if (answer !== 'confirmed') return;
  try {
    await adminDeleteUser(user.id);
    await fetchData(store);
  } catch (error) {
    console.error('Failed to delete user', error);
    store.setState({ error: t('common.errorDelete') });
  }
}

export async function handleResetPassword(store: ConsoleStore, user: Account): Promise<void> {
  const { t } = currentTranslation();
  const { email = '' } = user;
  try {
    await sendPasswordReset(email);
    // Names the address in the message and clears an earlier error. Nothing is fetched again, as
    // the action changes no field shown in the list.
    showSuccess(store, t('userManagement.success.passwordResetSent', email));
  } catch (error) {
    console.error('Failed to send password reset email', error);
    store.setState({ error: t('userManagement.error.resetFailed') });
  }
}
