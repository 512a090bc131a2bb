/*
 * Shows the form for a new user, whose draft lives in the console's store and not in the
 * component. Going back to the list therefore keeps what was typed, and `handleCreateUser` empties
 * the draft once the user exists. That action reads the draft from the store itself, and puts the
 * reason for a refusal there, which comes back here as an error at the email or password field.
 */
import type { NewUserForm } from '#model/admin/accounts';
import { Field, TextInput } from '#page/ui/controls/Field';
import { useTranslation } from '#page/ui/text/translation';
import { useConsole, useConsoleStore } from '../store';
import { FormView } from '../views';
import { handleCreateUser } from './actions';
import { RightsFields } from './RightsFields';

export function CreateUser() {
  const { t } = useTranslation();
  const store = useConsoleStore();
  const form = useConsole((state) => state.newUser);
  // Holds text keys, not texts, so they are translated on rendering.
  const problem = useConsole((state) => state.newUserProblem);
  // Replaces the whole draft with a merged copy. The rights lie beside name, email and password in
  // the same object, so the rights fields can use this function as it is.
  const change = (fields: Partial<NewUserForm>) =>
    store.setState({ newUser: { ...form, ...fields } });
  return (
    <FormView
      title={t('userManagement.createUser')}
      submitLabel={t('common.create')}
      onSubmit={() => void handleCreateUser(store)}
    >
      <Field label={t('userManagement.name')}>
        <TextInput required value={form.name} onChange={(name) => change({ name })} />
      </Field>
      <div className="grid grid-cols-2 gap-4">
        <Field label={t('userManagement.email')} error={problem.email && t(problem.email)}>
          <TextInput
            required
            type="email"
            autoComplete="off"
            value={form.email}
            onChange={(email) => change({ email })}
          />
        </Field>
        <Field label={t('userManagement.password')} error={problem.password && t(problem.password)}>
          <TextInput
            required
            type="password"
            autoComplete="new-password"
            value={form.password}
            onChange={(password) => change({ password })}
          />
        </Field>
      </div>
      <RightsFields rights={form} onChange={change} />
    </FormView>
  );
}
