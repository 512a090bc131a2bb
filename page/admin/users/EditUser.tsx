/*
 * Edits an existing account on a draft of its own, which is lost when the view closes. Submitting
 * hands over both the account and the draft, so that the action can work out the changed fields.
 */
import { useState } from 'react';
import { type Account, type UserForm, userFormOf } from '#model/admin/accounts';
import { Field, TextInput } from '#page/ui/controls/Field';
import { useTranslation } from '#page/ui/text/translation';
import { useConsoleStore } from '../store';
import { FormView } from '../views';
import { handleResetPassword, handleSaveUser } from './actions';
import { RightsFields } from './RightsFields';

/**
 * The password reset stands apart from the draft: its button has the type "button", so it neither
 * submits the form nor needs valid fields.
 */
export function EditUser({ user }: { readonly user: Account }) {
  const { t } = useTranslation();
  const store = useConsoleStore();
  // The account is read on the first render only, so a newer copy of it would not overwrite typed
  // text.
  const [form, setForm] = useState(() => userFormOf(user));
  const change = (fields: Partial<UserForm>) => setForm({ ...form, ...fields });
  return (
    <FormView
      title={t('userManagement.editUser')}
      subtitle={user.email}
      submitLabel={t('common.save')}
      onSubmit={() => void handleSaveUser(store, user, form)}
    >
      <Field label={t('userManagement.name')}>
        <TextInput required value={form.name} onChange={(name) => change({ name })} />
      </Field>
      <RightsFields rights={form} onChange={change} />
      <div className="border-t pt-4">
        <button
          type="button"
          className="link text-sm"
          onClick={() => void handleResetPassword(store, user)}
        >
          {t('userManagement.actions.resetPassword')}
        </button>
      </div>
    </FormView>
  );
}
